/*
 * Shows why a batch can't begin yet: no connection, or one of three readings that is loading or
 * has failed. Being offline comes first and is told even after the start; the readings matter only
 * before it.
 */
import { Alert } from '@mantine/core';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading, useStandingFailure } from '../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import type { useBatchDevices } from './use-batch-devices.ts';
import type { useRunnerBatch } from './use-runner-batch.ts';

type Props = {
  batch: ReturnType<typeof useRunnerBatch>;
  computer: ReturnType<typeof useBatchDevices>;
};

/** Says what the dialog waits for before a batch can begin. */
export function BatchState({ batch, computer }: Props) {
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  // Loading, failure and retry all go by this one list, so a further reading has to be added only
  // here.
  const readings = [batch.prepared, computer.known, computer.agentState];
  const failure = useStandingFailure(...readings);
  const readAgain = () => {
    // Only failed readings are sent again, so one that succeeded isn't read anew because another
    // failed.
    for (const reading of readings) if (reading.isError) void reading.refetch();
  };
  if (!isOnline) return <Alert color="yellow">{t('desktopRun.offline')}</Alert>;
  if (batch.isStarted) return null;
  return (
    <WorkspaceStateView
      loading={readings.some(isFirstLoading)}
      error={failure}
      retry={readAgain}
      isRetrying={readings.some(({ isFetching }) => isFetching)}
      centered={false}
    />
  );
}
