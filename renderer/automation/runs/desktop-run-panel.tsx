/*
 * Lays out the run panel: notices on top, the form that queues a run on one side and the followed
 * run on the other. Its state comes from one useRunPanel call, and the form and the followed run
 * both work on that object, so a choice made in one shows in the other. Orders share a single work
 * record, whose failure appears here above both columns, and whose submission blocks the buttons
 * that would leave the panel.
 */
import { Alert, Button, Group } from '@mantine/core';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { LocalOutboxStatus } from '../outbox-status/local-outbox-status.tsx';
import { FollowedRun } from './followed/followed-run.tsx';
import { PreparationForm } from './preparation/preparation-form.tsx';
import './run-panel.css';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import type { RunPanelProps } from './run-panel-props.ts';
import { useRunPanel } from './use-run-panel.ts';

/** Queues scenarios on a device of this computer and follows their runs; the worker executes them. */
export function DesktopRunPanel(props: RunPanelProps) {
  const isOnline = useOnlineStatus();
  const { isActive, selectedRun, initialTarget } = props;
  const { t, language } = useTranslation();
  const panel = useRunPanel(props);
  const { preparation, runId, work } = panel;
  const { projectId } = preparation.choice;
  // Whether the run on show is still the one that was asked for from outside. After the user picks
  // another run or project, a refusal of the old request no longer concerns them.
  const isAsked = selectedRun?.projectId === projectId && selectedRun.runId === runId;
  // Needs a failed read and no run at all: if an earlier read has brought the run, it stays on
  // show and FollowedRun tells of the failure beside it.
  const isRefused = isAsked && preparation.runs.run.isError && !panel.run;
  return (
    <div className="vostrel-desktop-exec__root">
      <PageHeading title={t('desktopRun.title')} description={t('desktopRun.description')} />
      <LocalOutboxStatus projectId={projectId} runId={runId} enabled={isActive} />
      {!isOnline && <Alert color="yellow">{t('desktopRun.offline')}</Alert>}
      {isRefused && (
        <Alert color="red" role="alert">
          {t('desktopWorker.task.accessDenied')}
        </Alert>
      )}
      {Boolean(work.failure) && (
        <div className="vostrel-desktop-exec__failure">
          <Alert color="red" role="alert">
            {describeApiError(work.failure, language).message}
          </Alert>
        </div>
      )}
      {initialTarget && (
        <>
          <Alert color="blue">
            {t('desktopRun.selectedDeviceExecution', { device: props.preferredDeviceKey ?? '' })}
          </Alert>
          <Group gap="sm">
            <Button size="xs" variant="default" disabled={work.isSubmitting} onClick={props.onBackToTestCase}>
              {t('desktopRun.backToTestCase')}
            </Button>
            <Button size="xs" variant="default" disabled={work.isSubmitting} onClick={props.onNewExecution}>
              {t('desktopRun.newPreparation')}
            </Button>
          </Group>
        </>
      )}
      <div className="vostrel-desktop-exec__columns">
        <PreparationForm
          preparation={preparation}
          isForRunner={initialTarget !== undefined}
          onChange={panel.change}
          onTargetChange={panel.setTarget}
          refusal={panel.queueRefusal}
          submitted={work.submitted}
          onOpenScenario={props.onOpenScenario}
          onQueue={() => void panel.orders.queue()}
        />
        <FollowedRun isActive={isActive} panel={panel} />
      </div>
      {panel.orders.installationDialog}
    </div>
  );
}
