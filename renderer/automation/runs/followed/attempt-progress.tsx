/*
 * Turns a run and one of its attempts into a percentage, a line on the present and next step, and
 * the list of all steps. All three come from the same followSteps result, so they can't disagree.
 */
import { Progress, Text } from '@mantine/core';
import { useMemo } from 'react';
import type { MobileAttempt, MobileRun } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { actionKey } from '../../words/code-words.ts';
import { FollowedStepList } from './followed-step-list.tsx';
import { currentSteps, type FollowedStep, followSteps, progressOf } from './followed-steps.ts';

/** How far an attempt is: what the phone does now, what comes next, and what came of the rest. */
export function AttemptProgress({ run, attempt }: { run: MobileRun; attempt: MobileAttempt | undefined }) {
  const { t } = useTranslation();
  const nameOf = ({ position, action }: FollowedStep) => `#${position} ${t(actionKey(action))}`;
  // Matches every step with the events and the snapshot, so it is repeated only when the run or
  // attempt object is replaced.
  const steps = useMemo(() => followSteps(run, attempt), [run, attempt]);
  // Any reported event counts a step as done, a failed one too: 3 of 8 steps give 37.5, rounded to
  // 38.
  const percent = progressOf(steps);
  // Both are undefined unless the attempt is running and has a step without events. On the last
  // step there is a now but no next.
  const { now, next } = currentSteps(steps, attempt);
  return (
    <section className="vostrel-desktop-exec__progress">
      <div className="vostrel-desktop-exec__progress-line">
        <Text size="sm" fw={600}>
          {t('desktopRun.progress')}: {percent}%
        </Text>
        <Text size="sm">
          {now && `${t('runnerBatch.status.RUNNING')}: ${nameOf(now)}`}
          {next && ` · ${t('runnerBatch.status.WAITING')}: ${nameOf(next)}`}
        </Text>
      </div>
      <Progress.Root>
        <Progress.Section value={percent} aria-label={t('desktopRun.progress')} />
      </Progress.Root>
      <FollowedStepList projectId={run.projectId} steps={steps} now={now} />
    </section>
  );
}
