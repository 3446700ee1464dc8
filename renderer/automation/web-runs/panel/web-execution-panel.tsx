/*
 * Brings together the local state of this computer and the run history of one record. The local
 * state decides whether a start is possible and which alerts and notices appear, while the history
 * only feeds the list below. The start dialog is opened here and told through canStart whether it
 * may go ahead; a started run closes it and leads to that run's page.
 */
import { Alert, Button, Paper, Text, Title } from '@mantine/core';
import { useDocumentVisibility } from '@mantine/hooks';
import { useIsMutating } from '@tanstack/react-query';
import { useNativeWebRunState } from '../../../core/data/web-runs/use-native-web-run-state.ts';
import { useWebRunHistory } from '../../../core/data/web-runs/use-web-run-history.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useKeptPlace } from '../../../core/session/kept-work.ts';
import { WebRunStartFailureNotice } from '../start/web-run-start-failure-notice.tsx';
import { WebRunStartModal } from '../start/web-run-start-modal.tsx';
import { LostRecordsNotice } from './lost-records-notice.tsx';
import { WEB_RUN_RECOVERY_MUTATION_KEY } from './use-web-run-recovery.ts';
import './web-execution-panel.css';
import { WebRunHistory } from './web-run-history.tsx';
import { WebRunRecoveryNotice } from './web-run-recovery-notice.tsx';

type Props = {
  projectId: string;
  recordId: string;
  readOnly?: boolean;
  enabled?: boolean;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

/**
 * Undelivered events are not among these faults, so they don't block a new run by themselves,
 * although the recovery notice still asks to deliver them.
 */
const faultsAgainstStart = ['CLEANUP_UNCONFIRMED', 'SECURE_STORAGE_UNAVAILABLE'];

/** Starts web tests of a runner's record, and shows what this computer is doing and which tests ran. */
export function WebExecutionPanel({
  projectId,
  recordId,
  readOnly = false,
  enabled = true,
  navigate,
}: Props) {
  const { t } = useTranslation();
  const isVisible = useDocumentVisibility() === 'visible';
  const local = useNativeWebRunState(projectId, enabled, isVisible);
  const history = useWebRunHistory(projectId, recordId, enabled, isVisible);
  const state = local.data;
  // For a run of another project this is null, and the busy alert then appears without a button to
  // open it.
  const ownRunId = state?.projectId === projectId ? state.runId : null;
  // A projectId of null belongs to no project and is shown here too. A state that is not read yet
  // gives undefined, which matches neither case.
  const isOurs = state?.projectId === projectId || state?.projectId === null;

  // The name contains the record id, so one record's open dialog is not taken for another's.
  const [isStartOpen, setIsStartOpen] = useKeptPlace(`web test of ${recordId}`, false);
  // Counts pending recoveries by their shared key, so one begun in another notice blocks the start
  // here as well.
  const isRecovering = useIsMutating({ mutationKey: WEB_RUN_RECOVERY_MUTATION_KEY }) > 0;
  // This alone governs the start button. The readiness of the computer goes only into the dialog's
  // canStart, so the dialog can be opened while an earlier run is still being cleaned up.
  const mayStart = !readOnly && enabled && !isRecovering;
  // False until the state has been read, since an undefined status is not IDLE.
  const isComputerReady =
    !local.isError &&
    state?.status === 'IDLE' &&
    state.cleanupConfirmed &&
    !faultsAgainstStart.includes(state.errorCode ?? '');

  const openRun = (runId: string) =>
    navigate(`/projects/${encodeURIComponent(projectId)}/automation-runs/${encodeURIComponent(runId)}`);
  // The promises can be dropped, because a failed refetch shows up in isError of its query.
  const refresh = () => {
    void history.refetch();
    void local.refetch();
  };

  // The recovery notice is keyed by project, so changing the project drops its memory of an
  // attempt and the result of the last recovery.
  return (
    <Paper withBorder p="md" component="section" className="vostrel-web-execution-panel">
      <div className="vostrel-web-execution-panel__header">
        <Title order={3} size="h4">
          {t('webExecution.title')}
        </Title>
        <Button size="xs" disabled={!mayStart} onClick={() => setIsStartOpen(true)}>
          {t('webExecution.start')}
        </Button>
      </div>
      {readOnly && <Text size="sm">{t('webExecution.readOnly')}</Text>}
      {state && !state.cleanupConfirmed && (
        <Alert color="yellow">
          <Text size="sm">{t('webExecution.localBusy')}</Text>
          {ownRunId && (
            <Button variant="default" size="xs" mt="xs" onClick={() => openRun(ownRunId)}>
              {t('webExecution.monitor')}
            </Button>
          )}
        </Alert>
      )}
      {local.isError && (
        <Alert color="red" role="alert">
          {t('webExecution.localError')}
        </Alert>
      )}
      {state?.status === 'IDLE' && state.errorCode && isOurs && (
        <WebRunStartFailureNotice code={state.errorCode} className="vostrel-web-execution-panel__failure" />
      )}
      <LostRecordsNotice runIds={state?.lostRunIds ?? []} />
      <WebRunRecoveryNotice
        key={projectId}
        projectId={projectId}
        state={state}
        stateError={local.isError}
        enabled={enabled}
      />
      <div className="vostrel-web-execution-panel__header">
        <Title order={4} size="h5">
          {t('webExecution.history')}
        </Title>
        <Button variant="subtle" size="xs" onClick={refresh}>
          {t('webExecution.refresh')}
        </Button>
      </div>
      <WebRunHistory history={history} openRun={openRun} />
      {isStartOpen && (
        <WebRunStartModal
          opened
          projectId={projectId}
          recordId={recordId}
          canStart={mayStart && isComputerReady}
          close={() => setIsStartOpen(false)}
          started={(runId) => {
            // The open flag is a kept place, so it is cleared before navigation leaves this page.
            setIsStartOpen(false);
            openRun(runId);
          }}
        />
      )}
    </Paper>
  );
}
