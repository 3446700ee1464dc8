/*
 * Draws a followed run from the single object that useWebRunMonitor returns: summary, recovery
 * notice, evidence, review, steps and events. Parts appear as the data allows: the summary needs a
 * view, the review needs a finished run. A lost connection leaves the last known view in place,
 * but turns off evidence and review until reconnecting has read detail and context again.
 */
import { Text } from '@mantine/core';
import type { WebRunEventRecord, WebRunView } from '../../../../shared/contracts/web-runs/web-run.ts';
import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { isFirstLoading } from '../../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { WebRunEvidence } from '../evidence/web-run-evidence.tsx';
import { WebRunRecoveryNotice } from '../panel/web-run-recovery-notice.tsx';
import { WebRunReviewPanel } from '../review/web-run-review-panel.tsx';
import { RunEvents } from './run-events.tsx';
import { RunSteps } from './run-steps.tsx';
import { RunSummary } from './run-summary.tsx';
import { useWebRunMonitor } from './use-web-run-monitor.ts';
import './web-run-monitor.css';

type Props = { projectId: string; runId: string; enabled?: boolean };

/** Follows one run as the service records it. Leaving or reloading the page doesn't stop the run. */
export function WebRunMonitor({ projectId, runId, enabled = true }: Props) {
  const { t } = useTranslation();
  const monitor = useWebRunMonitor(projectId, runId, enabled);
  const { view, detail, native, recentEvents, isTerminal, isDisconnected } = monitor;
  const { isReloading, reload } = useReload(monitor.reconnect);
  // Evidence is polled past the end of the run: a terminal run stays unsettled until its cleanup
  // is confirmed and the view has no more to come.
  const isSettled = isTerminal && view?.cleanupConfirmed === true && !view.hasMore;
  // The recovery notice is left out when this computer holds a different run. A state that is not
  // read yet doesn't count as holding none, because only a runId of null matches.
  return (
    <div className="vostrel-web-run-monitor">
      <Text size="sm" c="dimmed">
        {t('webExecution.viewerNotice')}
      </Text>
      {isDisconnected && (
        <FailureAlert
          color="yellow"
          action={t('webExecution.reconnect')}
          onAction={reload}
          isBusy={isReloading}
        >
          {t('webExecution.connectionError')}
        </FailureAlert>
      )}
      <WorkspaceStateView loading={isFirstLoading(detail)} />
      {view && <RunSummary monitor={monitor} view={view} enabled={enabled} />}
      {(monitor.isHere || native.isError || native.data?.runId === null) && (
        <WebRunRecoveryNotice
          projectId={projectId}
          state={native.data}
          stateError={native.isError}
          enabled={enabled}
        />
      )}
      <WebRunEvidence
        projectId={projectId}
        runId={runId}
        anchorId="evidence"
        enabled={enabled && view !== undefined && !isDisconnected}
        polling={!isSettled}
        visible={monitor.isVisible}
        revision={evidenceRevision(recentEvents, isTerminal, view)}
      />
      {isTerminal && (
        <WebRunReviewPanel
          projectId={projectId}
          runId={runId}
          enabled={enabled && !isDisconnected}
          isCleanedUp={view?.cleanupConfirmed === true}
        />
      )}
      {view && view.steps.length > 0 && <RunSteps steps={view.steps} />}
      <RunEvents events={recentEvents} />
    </div>
  );
}

/** Changes whenever there may be another picture. */
function evidenceRevision(events: WebRunEventRecord[], isTerminal: boolean, view: WebRunView | undefined) {
  const last = events.findLast(({ event }) => event.type === 'EVIDENCE_STATE');
  // With a last sequence of 12, the value goes from 12:false:false to 12:true:false when the run
  // ends, and to 12:true:true once cleanup is confirmed. Both moments therefore give a new
  // revision even without a new event. With no such event the first part is 0.
  return [last?.event.sequence ?? 0, isTerminal, view?.cleanupConfirmed].join(':');
}
