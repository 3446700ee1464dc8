/*
 * Reads a plan for a runner's records, and then drives their batch from a single mutation. An
 * order given to start first passes through prepareWorker, which may ask for the engine's
 * installation, and then through runRunnerBatch, whose news fill the progress map. Refs hold what
 * must be read at once, such as whether a stop was asked for, and state holds what is rendered.
 * The plan's query rests while the batch counts as started, and the test results are refreshed
 * when the mutation settles.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { useAbortOnUnmount } from '../../core/data/ai-cases/use-abort-on-unmount.ts';
import { desktopWorkerClient } from '../../core/data/computer/worker-client.ts';
import type { TestPlatform } from '../../core/data/milestones/milestone-records.ts';
import { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import { desktopQueryKeys } from '../../core/data/query-keys.ts';
import { refreshTestResults } from '../../core/data/test-records/refresh-test-results.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../core/transport/desktop-scope.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { prepareWorker } from '../devices/connection/prepare-worker.ts';
import { useEngineInstallation } from '../devices/engine/use-engine-installation.tsx';
import { type BatchItem, type BatchItemProgress, runRunnerBatch } from './run-runner-batch.ts';
import { RunnerBatchPlanner } from './runner-batch-planner.ts';

type Execution = {
  items: BatchItem[];
  /** The device's id at the service. */
  deviceId: string;
  /**
   * Goes to prepareWorker, whereas deviceId goes to runRunnerBatch.
   */
  device: DeviceInfo;
};

const pollMs = 1000;

/** Plans the execution of a runner's records, and carries it out once. */
export function useRunnerBatch(projectId: string, runnerId: string, platform: TestPlatform) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const client = useQueryClient();
  const [progress, setProgress] = useState<ReadonlyMap<string, BatchItemProgress>>(new Map());
  const [isServiceSilent, setIsServiceSilent] = useState(false);
  const [stopRequested, setStopRequested] = useState(false);
  const withSignal = useAbortOnUnmount();
  const { installEngine, installationDialog } = useEngineInstallation('run');
  // A ref changes at once, so a second click before the next render already finds it set; state
  // would still show the old value.
  const isRunning = useRef(false);
  // Set by stop and on unmount, cleared by start, and read by the batch through its stopped
  // callback.
  const isStopped = useRef(false);
  // Nobody could stop the batch any more once its dialog is gone.
  useEffect(
    () => () => {
      isStopped.current = true;
    },
    [],
  );

  const execution = useMutation({
    mutationFn: async ({ items, deviceId, device }: Execution) => {
      // Tied to the unmount signal, unlike the batch after it. The request may be null, in which
      // case startWorker has nothing to send.
      let start = await withSignal((signal) => prepareWorker(projectId, device, { installEngine, signal }));
      await runRunnerBatch(
        {
          projectId,
          runnerId,
          deviceId,
          items: items.map((item) => ({ ...item, idempotencyKey: crypto.randomUUID() })),
          // Read through a function, as a plain boolean would keep the value it had when the batch
          // began.
          stopped: () => isStopped.current,
          // A new map each time, since React skips a state update that hands back the same object.
          // Later news of a record replaces its earlier news.
          progress: (news) => setProgress((known) => new Map(known).set(news.recordId, news)),
          onSilence: setIsServiceSilent,
        },
        {
          ...mobileAutomationApi,
          // Sends the prepared request at most once. It is cleared before the await, so a further
          // call does nothing, even while the first is pending or after it has failed.
          startWorker: async () => {
            const request = start;
            start = null;
            if (request) await desktopWorkerClient.start(request);
          },
          wait: () => new Promise((resolve) => setTimeout(resolve, pollMs)),
        },
      );
    },
    // Runs after success and failure alike: it lets start work again, and reads the results anew
    // because runs may have been recorded before a failure.
    onSettled: () => {
      isRunning.current = false;
      setIsServiceSilent(false);
      void refreshTestResults(client, scope);
    },
  });

  const goesOn = execution.isPending;
  // Reports to the desktop bridge for as long as the mutation is pending. The cleanup reports the
  // end, also when the component unmounts midway, and a rejected report is ignored so that it
  // can't disturb the batch.
  useEffect(() => {
    if (!goesOn) return;
    const tell = (isRunning: boolean) =>
      void getDesktopBridge()
        .setBatchRunning(isRunning)
        .catch(() => {});
    tell(true);
    return () => tell(false);
  }, [goesOn]);

  // A failure before the first run was queued has changed nothing, so the batch can be started again.
  const isStarted = execution.isPending || execution.isSuccess || (execution.isError && progress.size > 0);

  // Disabled once the batch has started, so the plan isn't fetched again under it. It is enabled
  // again if the start failed with an empty progress map.
  const prepared = useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    refetchOnWindowFocus: false,
    queryKey: [...desktopQueryKeys.project(scope, projectId), 'runner-batch', runnerId, platform],
    queryFn: ({ signal }) => RunnerBatchPlanner.prepare(projectId, runnerId, platform, signal),
    enabled: isOnline && !isStarted,
    // Versions chosen from an earlier plan would lack those that were saved since.
    gcTime: 0,
  });

  return {
    prepared,
    execution,
    installationDialog,
    isStarted,
    progress,
    /** It gives no answer for the moment, and is asked again until it does. */
    isServiceSilent,
    stopRequested,
    // Clears what the last try left behind before it mutates. The progress map must be empty here,
    // as isStarted takes any entry in it as a sign that a failed batch had already got under way.
    start: (order: Execution) => {
      if (isRunning.current) return;
      isRunning.current = true;
      isStopped.current = false;
      setStopRequested(false);
      setProgress(new Map());
      execution.mutate(order);
    },
    // The ref reaches the batch, the state reaches the screen. Neither aborts a preparation that
    // is still going on, as the batch is what asks for the ref.
    stop: () => {
      isStopped.current = true;
      setStopRequested(true);
    },
  };
}
