import { Alert, Badge, Button, Text } from '@mantine/core';
import type { WebRunContext, WebRunView } from '../../../../shared/contracts/web-runs/web-run.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useRunFocus } from '../../runs/followed/use-run-focus.ts';
import { useRunNews } from '../../runs/followed/use-run-news.ts';
import { outcomeColor } from '../../runs/followed/verdict-badge.tsx';
import { failureKey } from '../failure-words.ts';
import { StepError } from '../step-error.tsx';
import { WebVerdictBadge } from '../web-verdict-badge.tsx';
import { useElapsedSeconds } from './use-elapsed-seconds.ts';
import type { WebRunMonitorState } from './use-web-run-monitor.ts';

type Props = { monitor: WebRunMonitorState; view: WebRunView; enabled: boolean };

/** A run's status, target and duration, and the button that stops it. */
export function RunSummary({ monitor, view, enabled }: Props) {
  const { t, language } = useTranslation();
  const { isTerminal, isUnconfirmed, context, native } = monitor;
  const { run, cleanupConfirmed, errorCode } = view;
  const card = useRunFocus(run.status, false);
  const state = t(`webExecution.state.${run.status}`);
  useRunNews(isTerminal ? `${state}, ${t(`webExecution.verdict.${run.verdict}`)}` : state);
  const seconds = useElapsedSeconds(run, !isTerminal && monitor.isVisible);
  const readAt = new Date(monitor.detail.dataUpdatedAt).toISOString();
  const isStillHere = monitor.isHere && !(isTerminal && cleanupConfirmed);
  const hasWords = errorCode !== null && failureKey(errorCode) !== undefined;
  const refusedOrigin = monitor.isHere && native.data?.refusedOrigin;
  return (
    <article ref={card} tabIndex={-1} aria-label={run.id} className="vostrel-web-run-monitor__summary">
      <div className="vostrel-web-run-monitor__line">
        <Badge variant="dot" color={outcomeColor(run.status)}>
          {state}
        </Badge>
        <WebVerdictBadge verdict={run.verdict} />
        <StopButton monitor={monitor} view={view} enabled={enabled} />
      </div>
      <Text size="xs" c="dimmed" className="vostrel-web-run-monitor__text">
        {run.id}
      </Text>
      {context.data && !context.isError && (
        <Text size="sm" className="vostrel-web-run-monitor__text">
          {describeTarget(
            context.data,
            t('webExecution.scriptVersion', { version: context.data.scriptVersion }),
          )}
        </Text>
      )}
      <div className="vostrel-web-run-monitor__line">
        <Text size="sm">{t('webExecution.elapsed', { seconds })}</Text>
        <Text size="sm" c="dimmed">
          {t('webExecution.updated', { time: formatMoment(language, readAt) })}
        </Text>
      </div>
      {isTerminal && !cleanupConfirmed && <Alert color="yellow">{t('webExecution.cleanupPending')}</Alert>}
      {(isUnconfirmed || errorCode) && (
        <Alert
          color="red"
          role={isUnconfirmed ? 'alert' : undefined}
          className="vostrel-web-run-monitor__text"
        >
          {isUnconfirmed && `${t('webExecution.stopUnconfirmed')} `}
          {!isUnconfirmed && !hasWords && `${t('webExecution.executionError')} `}
          <StepError code={errorCode} />
          {refusedOrigin && <div>{t('webExecution.refusedOrigin', { origin: refusedOrigin })}</div>}
        </Alert>
      )}
      {isStillHere && native.data && <Text size="sm">{t(`webExecution.native.${native.data.status}`)}</Text>}
      {isTerminal && <Alert color="blue">{t('webExecution.reviewNotice')}</Alert>}
    </article>
  );
}

const describeTarget = ({ environment: { name, baseUrl } }: WebRunContext, script: string) =>
  [name, baseUrl, script].join(' · ');

function StopButton({ monitor, view, enabled }: Props) {
  const { t } = useTranslation();
  const { isTerminal, isLocal, context } = monitor;
  if (isTerminal || !(isLocal || context.data?.canCancel)) return null;
  const isOff = view.run.status === 'CANCEL_REQUESTED' || (!isLocal && (!enabled || context.isError));
  return (
    <Button
      color="red"
      variant="light"
      size="xs"
      className="vostrel-web-run-monitor__stop"
      disabled={isOff}
      loading={monitor.isStopping}
      onClick={() => void monitor.stop()}
    >
      {t('webExecution.stop')}
    </Button>
  );
}
