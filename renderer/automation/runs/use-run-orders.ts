/*
 * Turns the prepared choice into requests to queue a run, retry one, or only start the worker.
 * Each order goes through `submit`, which supplies the abort signal. Queue and retry take the same
 * path: prepare the worker, send the request, report the new id to the panel, then start the
 * worker. The signal is checked between these steps, so an aborted order doesn't go on to the next
 * one.
 */
import { desktopExecutionRequestSchema } from '../../core/data/mobile-runs/execution-request.ts';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useRepeatableCreate } from '../../core/data/repeatable-create.ts';
import { prepareWorker } from '../devices/connection/prepare-worker.ts';
import { useEngineInstallation } from '../devices/engine/use-engine-installation.tsx';
import type { RunnerTarget } from '../runner-batch/runner-target-select.tsx';
import type { RunPreparation } from './preparation/use-run-preparation.ts';
import type { useTrackedActions } from './use-tracked-actions.ts';

type Options = {
  preparation: RunPreparation;
  target: RunnerTarget | null | undefined;
  submit: ReturnType<typeof useTrackedActions>['submit'];
  onQueued: (runId: string) => void;
  onRetried: (attemptId: string) => void;
};

/**
 * Queues the chosen run and starts this computer's worker for it. The user is asked to allow the worker before anything
 * is queued.
 */
export function useRunOrders({ preparation, target, submit, onQueued, onRetried }: Options) {
  // New runs and retries each have their own sender, so `forgetKey` affects new runs only.
  const newRuns = useRepeatableCreate();
  const newAttempts = useRepeatableCreate();
  const { choice, purpose, device, phone, worker, runs } = preparation;
  const { installEngine, installationDialog } = useEngineInstallation('run');

  return {
    installationDialog,

    /** After this, the next press queues another run instead of repeating the last request. */
    forgetKey: () => newRuns.forget(),

    queue: () =>
      submit('queue', async (signal) => {
        // A choice that the schema doesn't accept ends the order here, with no request and no
        // failure to show.
        const { data: chosen } = desktopExecutionRequestSchema.safeParse({ ...choice, purpose });
        if (!chosen || !phone) return;
        const start = await prepareWorker(chosen.projectId, phone, { installEngine, signal });
        if (signal.aborted) return;
        // Spreading a null or undefined target adds nothing, so a run outside a runner carries
        // neither of the two record ids.
        const order = {
          projectId: chosen.projectId,
          scenarioVersionId: chosen.versionId,
          purpose: chosen.purpose,
          targetDeviceId: chosen.deviceId,
          ...(target && { testRunnerId: target.testRunnerId, testCaseRecordId: target.testCaseRecordId }),
        };
        const run = await newRuns.send(order, (body) => runs.queue.mutateAsync(body));
        // The run has been queued by now. Aborting here only leaves out the report to the panel
        // and the start of the worker.
        if (signal.aborted) return;
        // Comes before the worker's start, so that the panel already follows the run if starting
        // fails. `startWorker` can then be used for it.
        onQueued(run.id);
        if (start) await worker.start.mutateAsync(start);
      }),

    retry: (run: MobileRun) =>
      submit('retry', async (signal) => {
        if (!device || !phone) return;
        const start = await prepareWorker(choice.projectId, phone, { installEngine, signal });
        if (signal.aborted) return;
        // The expected values describe the run as the panel knows it: its last attempt, or null if
        // it has none, and the time of its last update.
        const order = {
          runId: run.id,
          expectedAttemptId: run.attempts.at(-1)?.id ?? null,
          expectedUpdatedAt: run.updatedAt,
          targetDeviceId: device.value,
        };
        // The run's id is part of the order that is sent, but the mutation takes it beside the
        // body, not in it.
        const { run: retried, attempt } = await newAttempts.send(order, ({ runId, ...body }) =>
          runs.retryRun.mutateAsync({ runId, body }),
        );
        if (signal.aborted) return;
        onRetried(attempt.id);
        // The worker is started only if both the run and its new attempt still wait in the queue
        // when the answer arrives.
        const isQueued = retried.status === 'QUEUED' && attempt.status === 'QUEUED';
        if (start && isQueued) await worker.start.mutateAsync(start);
      }),

    /** Starts the worker for a run that is already queued. */
    startWorker: () =>
      submit('worker', async (signal) => {
        // Without a phone, or when `prepareWorker` gives nothing to start, the order ends without
        // starting a worker.
        const start = phone && (await prepareWorker(choice.projectId, phone, { installEngine, signal }));
        if (start && !signal.aborted) await worker.start.mutateAsync(start);
      }),
  };
}
