import { Button, Group, Text } from '@mantine/core';
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { QueryStateView } from '../../../core/controls/states/query-state-view.tsx';
import { invalidate } from '../../../core/data/cached-views.ts';
import { attemptReason } from '../../../core/data/mobile-runs/attempt-reason.ts';
import { automationQueryKeys } from '../../../core/data/mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi } from '../../../core/data/mobile-runs/mobile-automation-api.ts';
import { TERMINAL_RUN_STATUSES } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useMobileRun } from '../../../core/data/mobile-runs/use-automation-runs.ts';
import { showApiErrorModal } from '../../../core/errors/show-api-error-modal.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { StepFailure } from '../../runs/followed/step-failure.tsx';
import { useRunNews } from '../../runs/followed/use-run-news.ts';
import { VerdictBadge } from '../../runs/followed/verdict-badge.tsx';
import { outcomeKey } from '../../words/code-words.ts';
import { element } from './steps/editor-classes.ts';
import type { TrialDevice } from './use-trial-device.ts';

type Props = {
  projectId: string;
  runId: string;
  trial: TrialDevice;
  isBusy: boolean;
  onStartWorker: () => void;
};

/** Follows the trial of a step. */
export function TrialRun({ projectId, runId, trial, isBusy, onStartWorker }: Props) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const client = useQueryClient();
  const refresh = () => invalidate(client, automationQueryKeys.root(scope, projectId));
  const query = useMobileRun(projectId, runId, isOnline);
  const cancel = useMutation({
    mutationFn: mobileAutomationApi.cancel,
    onError: showApiErrorModal,
    onSettled: refresh,
  });
  const run = query.isError ? undefined : query.data;
  const attempt = run?.attempts.at(-1);
  const event = attempt?.events.findLast(({ stepId }) => stepId === run?.trialStepId);
  const step = run?.scenarioSnapshot.steps.find(({ id }) => id === run.trialStepId);
  const reason = attempt && attemptReason(attempt);
  const isOver = !run || run.status === 'CANCEL_REQUESTED' || TERMINAL_RUN_STATUSES.includes(run.status);
  const verdict = event?.verdict ?? run?.overallVerdict;
  const hasEnded = run && TERMINAL_RUN_STATUSES.includes(run.status);
  const news = run && t(outcomeKey(run.status));
  useRunNews(hasEnded ? `${news}, ${t(outcomeKey(verdict))}` : news);
  const canStart =
    !trial.refusal && trial.canStartWorker && run?.targetDeviceId === trial.device?.value && !isBusy;
  return (
    <div className={element('trial-run')}>
      <QueryStateView query={query} enabled={isOnline} centered={false} />
      {run && (
        <>
          <Group gap="xs">
            <Text size="sm">{run.id}</Text>
            <VerdictBadge verdict={run.status} />
            <VerdictBadge verdict={verdict} />
            {event && <Text size="sm">{event.durationMs} ms</Text>}
          </Group>
          {(event?.errorMessage || reason) && (
            <Text size="sm" c="red" component="div">
              {event?.errorMessage ? (
                <StepFailure projectId={projectId} event={event} step={step} />
              ) : (
                reason && t(reason)
              )}
            </Text>
          )}
        </>
      )}
      <Group gap="xs">
        <Button
          size="xs"
          variant="default"
          disabled={!isOnline || isOver}
          loading={cancel.isPending}
          onClick={() => cancel.mutate(runId)}
        >
          {t('desktopRun.cancel')}
        </Button>
        {run?.status === 'QUEUED' && (
          <Button size="xs" variant="default" disabled={!canStart} onClick={onStartWorker}>
            {t('desktopRun.startWorker')}
          </Button>
        )}
        <Button size="xs" variant="default" disabled={!isOnline} onClick={() => void refresh()}>
          {t('desktopRun.refresh')}
        </Button>
      </Group>
    </div>
  );
}
