/*
 * Lists an attempt's steps, each with its title, its events and a state that the styles can pick
 * up. The parent works out the steps and the present one, and each row derives its state from them
 * alone. A row can hold several events, each with its own verdict, duration and error.
 */
import { Loader, Text } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import { actionKey } from '../../words/code-words.ts';
import type { FollowedStep } from './followed-steps.ts';
import { StepFailure } from './step-failure.tsx';
import { VerdictBadge } from './verdict-badge.tsx';

/**
 * Without a now, no row is marked as running, since no step's id equals undefined.
 */
type Props = { projectId: string; steps: FollowedStep[]; now: FollowedStep | undefined };

/** Every step with what came of it. A row keeps its height when its outcome arrives. */
export function FollowedStepList({ projectId, steps, now }: Props) {
  return (
    <ol className="vostrel-desktop-exec__steps">
      {steps.map((step) => (
        <StepRow key={step.id} projectId={projectId} step={step} isRunning={step.id === now?.id} />
      ))}
    </ol>
  );
}

/**
 * One row of the list, which keeps no state of its own.
 */
function StepRow({
  projectId,
  step,
  isRunning,
}: {
  projectId: string;
  step: FollowedStep;
  isRunning: boolean;
}) {
  const { t } = useTranslation();
  const { position, action, title, events } = step;
  // One passed event is enough, and a step without events is not done.
  const isDone = events.some(({ verdict }) => verdict === 'PASSED');
  // The order decides: the first failure wins even if the step also has a passed event. With
  // events PASSED and then FAILED, a step that is the first failure is 'failed', not 'done'. A
  // later failure doesn't get that state, but its badge still shows its verdict.
  const state = step.isFirstFailure ? 'failed' : isRunning ? 'running' : isDone ? 'done' : 'waiting';
  return (
    <li className="vostrel-desktop-exec__step" data-state={state}>
      <Text size="sm" fw={600}>
        #{position} {t(actionKey(action))}
      </Text>
      {title && (
        <Text size="sm" lang={writtenLanguage(title)} className="vostrel-desktop-exec__step-title">
          {title}
        </Text>
      )}
      {isRunning && <Loader size="xs" aria-label={t('runnerBatch.status.RUNNING')} />}
      {events.map((event) => (
        <div key={event.id} className="vostrel-desktop-exec__event">
          <VerdictBadge verdict={event.verdict} />
          {/* Grey on the red of the failed step can't be read. */}
          <Text size="xs" c={step.isFirstFailure ? undefined : 'dimmed'}>
            {event.durationMs}ms
          </Text>
          {event.errorMessage && (
            <Text size="sm" component="div" className="vostrel-desktop-exec__event-error">
              <StepFailure projectId={projectId} event={event} step={step} />
            </Text>
          )}
        </div>
      ))}
    </li>
  );
}
