import { WorkspaceStateView } from '../../core/controls/workspace-state-view.tsx';
import { AutomationConsentCancelledError } from '../../core/native-ports/devices/automation-consent.ts';
import { serviceLikeError } from '../../core/native-ports/service-like-error.ts';
import type { useBatchDevices } from './use-batch-devices.ts';
import type { useRunnerBatch } from './use-runner-batch.ts';

type Props = {
  batch: ReturnType<typeof useRunnerBatch>;
  computer: ReturnType<typeof useBatchDevices>;
  linkFailure: unknown;
};

/** Says what the dialog waits for, or what went wrong with it. */
export function BatchState({ batch, computer, linkFailure }: Props) {
  const { prepared, execution, isStarted } = batch;
  const { known, agentState } = computer;
  const reading = prepared.error ?? known.error ?? agentState.error;
  const failure = reading ?? explain(execution.error) ?? linkFailure;
  return (
    <WorkspaceStateView
      loading={prepared.isLoading || known.isLoading}
      error={failure}
      message={isStarted && execution.isError && !reading ? 'runnerBatch.halted' : undefined}
      retry={
        isStarted || !reading
          ? undefined
          : () => void Promise.all([prepared.refetch(), known.refetch(), agentState.refetch()])
      }
      isRetrying={prepared.isFetching || known.isFetching}
      centered={false}
    />
  );
}

const explanations: Partial<Record<string, string>> = {
  WORKER_BUSY: 'desktopRun.workerBusy',
  DEVICE_CLEANUP_UNCONFIRMED: 'desktopWorker.blocked.cleanup',
};

/** What the page itself found wrong, in words; a user who said no needs none. */
function explain(error: Error | null): unknown {
  if (!error || error instanceof AutomationConsentCancelledError) return undefined;
  const messageKey = explanations[error.message];
  return messageKey ? serviceLikeError(error.message, 409, { messageKey }) : error;
}
