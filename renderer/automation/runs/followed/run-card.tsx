/*
 * Draws one run as a card, from its status and verdict down to the evidence of a single attempt.
 * The run's status decides the notice, the worker warnings and what is read out; the attempt that
 * matches attemptId decides the progress, evidence and analysis below. The card keeps no choice of
 * its own: picking another attempt goes out through onAttemptChange and comes back as a new
 * attemptId. Failure analysis is for ended runs whose shown attempt has events and did not pass,
 * while reflection needs a completed attempt that passed or failed.
 */
import { Alert, Badge, Text, Title } from '@mantine/core';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { isDeviceReleased } from '../../../core/data/mobile-runs/is-device-released.ts';
import { mobileAutomationApi } from '../../../core/data/mobile-runs/mobile-automation-api.ts';
import { type MobileRun, TERMINAL_RUN_STATUSES } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import type { ProjectMember } from '../../../core/data/projects/project-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { isWorkerActive } from '../../devices/connection/is-worker-active.ts';
import { workerHindrance } from '../../devices/connection/worker-hindrance.ts';
import { AttemptEvidenceList } from '../../evidence/attempt-evidence-list.tsx';
import { ExecutionFailureNotice } from '../../evidence/execution-failure-notice.tsx';
import { FailureAnalysisPanelHost } from '../../failure-analysis/failure-analysis-panel-host.tsx';
import { ReflectionPanel } from '../../reflection/reflection-panel.tsx';
import { outcomeKey, terminationKey } from '../../words/code-words.ts';
import { AttemptChoice } from './attempt-choice.tsx';
import { AttemptProgress } from './attempt-progress.tsx';
import { isFlaky } from './followed-steps.ts';
import { RunActions, type RunOrders } from './run-actions.tsx';
import { useRunFocus } from './use-run-focus.ts';
import { useRunNews } from './use-run-news.ts';
import { outcomeColor, VerdictBadge } from './verdict-badge.tsx';

type Props = {
  /** The user has just asked for this run, so it is scrolled into view. */
  isSought: boolean;
  run: MobileRun;
  /** The test case's title and the scenario's version. */
  title: string;
  /**
   * Undefined when the device has no name here; the line under the head then shows the run's id
   * alone, and the cut-off warning stays away.
   */
  device: string | undefined;
  members: ProjectMember[] | null | undefined;
  /**
   * May match no attempt of this run; the last attempt is shown then.
   */
  attemptId: string;
  onAttemptChange: (attemptId: string) => void;
  orders: RunOrders;
  /**
   * While this is undefined, the run is not reported as cut off.
   */
  worker: WorkerState | undefined;
  /**
   * Only enables the failure analysis; whether its panel is there at all depends on the run and
   * the attempt.
   */
  canAnalyse: boolean;
  /** Whether the page with the run can be seen. */
  isActive: boolean;
};

/** One run: how far it is, what came of it, and why. */
export function RunCard({ run, title, device, members, orders, ...props }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const isOnline = useOnlineStatus();
  const { id: runId, projectId, status, attempts } = run;
  // The hook scrolls and focuses through this ref, so it has to stay on the article, whose
  // tabIndex of -1 lets code focus it without making it a tab stop.
  const card = useRunFocus(status, props.isSought);
  // Only a queued run still waits for the worker to take it, so no other status raises this alert.
  const hindrance = status === 'QUEUED' ? workerHindrance(props.worker) : undefined;
  // Falls back to the last attempt when the id is unknown. A run without attempts leaves this
  // undefined, and the parts that need an attempt are left out.
  const attempt = attempts.find(({ id }) => id === props.attemptId) ?? attempts.at(-1);
  const hasEnded = TERMINAL_RUN_STATUSES.includes(status);
  // A run under way yields just its status, as in ['RUNNING']. An ended one adds its verdict, or
  // NOT_EVALUATED when it has none; the filter drops the false that stands for "not ended yet".
  const news = [status, hasEnded && (run.overallVerdict ?? 'NOT_EVALUATED')].filter((code) => code !== false);
  // Joined to one string because useRunNews compares with !== while rendering: equal codes give an
  // equal string, whereas an array would differ on every render and never settle.
  useRunNews(news.map((code) => t(outcomeKey(code))).join(', '), props.isActive);
  // Where no key is found for a reason, the raw code is shown below.
  const termination = terminationKey(attempt?.terminationReason ?? '');
  // A crash leaves a run as it was, until the worker takes its device again. Others' devices have no name here.
  const isUnderWay = !hasEnded && status !== 'QUEUED';
  // An unknown worker doesn't count as inactive, so no warning shows up before its state has been
  // read.
  const isLeft = isUnderWay && device !== undefined && props.worker && !isWorkerActive(props.worker);
  // Judges the shown attempt, not the run's overall verdict: an attempt that ended in ERROR has
  // nothing to reflect on, nor has a run with a trialStepId.
  const canReflect =
    attempt?.status === 'COMPLETED' &&
    (attempt.verdict === 'PASSED' || attempt.verdict === 'FAILED') &&
    !run.trialStepId;
  // Splits the attempts that canReflect lets through: a validation run gets a notice where others
  // get the reflection panel.
  const isValidation = run.purpose === 'VALIDATION';
  return (
    <article ref={card} tabIndex={-1} className="vostrel-desktop-exec__run" aria-label={title}>
      <header className="vostrel-desktop-exec__run-head">
        <Title order={3} size="h4">
          {title}
        </Title>
        <div className="vostrel-desktop-exec__badges">
          <Badge variant="dot" color={outcomeColor(status)}>
            {t(outcomeKey(status))}
          </Badge>
          <VerdictBadge verdict={run.overallVerdict} />
          {isFlaky(run) && <Badge color="orange">{t('desktopRun.retrySucceeded')}</Badge>}
        </div>
      </header>
      <Text size="xs" c="dimmed" className="vostrel-desktop-exec__run-id">
        {[device, runId].filter(Boolean).join(' · ')}
      </Text>
      <RunActions run={run} {...orders} />
      <RunNotice messageKey={noticeOf(run, hasEnded)} />
      {hindrance && (
        <Alert color="yellow" role="alert">
          {t(hindrance)}
        </Alert>
      )}
      {isLeft && <Alert color="yellow">{t('desktopRun.cutOff')}</Alert>}

      {attempt && (
        <AttemptChoice
          attempts={attempts}
          shown={attempt}
          onChange={props.onAttemptChange}
          members={members}
        />
      )}
      {attempt?.terminationReason && (
        <Text size="sm" className="vostrel-desktop-exec__termination">
          {termination ? t(termination) : attempt.terminationReason}
        </Text>
      )}
      {attempt && <ExecutionFailureNotice attempt={attempt} />}
      <AttemptProgress run={run} attempt={attempt} />
      {attempt && (
        <AttemptEvidenceList
          api={mobileAutomationApi}
          scopeKey={['desktop', scope.serverUrl, scope.userId, projectId, runId]}
          attemptId={attempt.id}
          isOver={TERMINAL_RUN_STATUSES.includes(attempt.status)}
          enabled={isOnline}
        />
      )}
      {attempt && attempt.events.length > 0 && hasEnded && attempt.verdict !== 'PASSED' && (
        <FailureAnalysisPanelHost
          projectId={projectId}
          runId={runId}
          attemptId={attempt.id}
          enabled={props.canAnalyse}
        />
      )}
      {canReflect && isValidation && <Alert color="blue">{t('scenarioValidation.validationNotice')}</Alert>}
      {canReflect && !isValidation && (
        <ReflectionPanel key={attempt.id} run={run} attemptId={attempt.id} enabled={isOnline} />
      )}
    </article>
  );
}

/**
 * A run under way gets no notice. Once it has ended, the message about a retry depends on whether
 * its device has been released.
 */
function noticeOf(run: MobileRun, hasEnded: boolean): MessageKey | undefined {
  if (run.status === 'QUEUED') return 'desktopRun.queuedNotice';
  if (!hasEnded) return undefined;
  return isDeviceReleased(run) ? 'desktopRun.retryNotice' : 'desktopRun.retryCleanupRequired';
}

function RunNotice({ messageKey }: { messageKey: MessageKey | undefined }) {
  const { t } = useTranslation();
  if (!messageKey) return null;
  // The key alone decides the look, so another message that is meant as a warning has to be added
  // here, or it appears as small dimmed text.
  const isWarning = messageKey === 'desktopRun.retryCleanupRequired';
  return isWarning ? (
    <Alert color="yellow">{t(messageKey)}</Alert>
  ) : (
    <Text size="xs" c="dimmed">
      {t(messageKey)}
    </Text>
  );
}
