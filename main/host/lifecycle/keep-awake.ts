import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { JobWorkerLoop } from '../../devices/runs/worker/job-worker-loop.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';

const lookMs = 1_000;
/** Queued runs follow one another with pauses, in which a computer that nobody uses would fall asleep at once. */
const pauseMs = 30_000;
/** What a batch waits for may pass, as when its phone restarts, or last until somebody comes in the morning. */
const batchPauseMs = 20 * 60_000;

type Work = {
  activity: Pick<HostActivity, 'isBatchRunning'>;
  jobWorker: Pick<JobWorkerLoop, 'getState'>;
  discoveryController: Pick<DiscoveryController, 'isBusy'>;
  webRunService: Pick<WebRunService, 'isRunning'>;
};

/**
 * Keeps the computer awake while something runs that needs nobody. It looks for what runs, so that nothing has to tell
 * of its end. `keepAwake` returns how to let the computer sleep again.
 */
export function keepAwakeForWork(work: Work, keepAwake: () => () => void): () => void {
  let letSleep: (() => void) | undefined;
  let lastWorkAt = 0;
  let isInBatch = false;
  const end = () => {
    letSleep?.();
    letSleep = undefined;
  };
  const look = setInterval(() => {
    const now = performance.now();
    const { isBatchRunning } = work.activity;
    const hasBatchBegun = isBatchRunning && !isInBatch;
    isInBatch = isBatchRunning;
    if (hasBatchBegun || isUnderWay(work)) {
      lastWorkAt = now;
      letSleep ??= keepAwake();
    } else if (now - lastWorkAt > (isInBatch ? batchPauseMs : pauseMs)) end();
  }, lookMs).unref();
  return () => {
    clearInterval(look);
    end();
  };
}

/** A worker that only looks for runs may sleep. */
const isUnderWay = ({ jobWorker, discoveryController, webRunService }: Work) =>
  ['running', 'stopping'].includes(jobWorker.getState().status) ||
  discoveryController.isBusy() ||
  webRunService.isRunning();
