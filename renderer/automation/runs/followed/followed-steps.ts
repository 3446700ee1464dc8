import { htmlToTextLines } from '../../../core/data/html-to-text-lines.ts';
import { findFirstFailure } from '../../../core/data/mobile-runs/find-first-failure.ts';
import type {
  MobileAttempt,
  MobileRun,
  MobileRunEvent,
} from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { readSnapshot } from '../../../core/data/mobile-runs/test-case-snapshot.ts';

export type FollowedStep = MobileRun['scenarioSnapshot']['steps'][number] & {
  /** From 1. */
  position: number;
  /** The title of the test case's step. */
  title: string | undefined;
  /** What the attempt has reported of it so far. */
  events: MobileRunEvent[];
  /** Later failures are only consequences of this one. */
  isFirstFailure: boolean;
};

export function followSteps(run: MobileRun, attempt: MobileAttempt | undefined): FollowedStep[] {
  const written = readSnapshot(run.scenarioVersion.sourceTestCaseSnapshot)?.steps;
  const events = attempt?.events ?? [];
  const failure = findFirstFailure(events);
  return run.scenarioSnapshot.steps.map((step, index) => {
    const source = written?.find(({ id }) => id === step.tcStepId);
    return {
      ...step,
      position: index + 1,
      title: source?.title || htmlToTextLines(source?.descriptionHTML ?? '')[0],
      events: events.filter(({ stepId }) => stepId === step.id),
      isFirstFailure: step.id === failure?.stepId,
    };
  });
}

/** How many of the steps are done, in whole percent. */
export function progressOf(steps: FollowedStep[]): number {
  if (steps.length === 0) return 0;
  const done = steps.filter(({ events }) => events.length > 0).length;
  return Math.round((100 * done) / steps.length);
}

/** The step that the phone is at, and the one after it. */
export function currentSteps(steps: FollowedStep[], attempt: MobileAttempt | undefined) {
  const index = steps.findIndex(({ events }) => events.length === 0);
  return attempt?.status === 'RUNNING' && index !== -1
    ? { now: steps[index], next: steps[index + 1] }
    : { now: undefined, next: undefined };
}

/** Whether the run passed only after a failed attempt, so that the fault may come back. */
export function isFlaky({ attempts }: MobileRun): boolean {
  const last = attempts.at(-1);
  return (
    last?.status === 'COMPLETED' &&
    last.verdict === 'PASSED' &&
    attempts.some(({ attemptNumber, verdict }) => attemptNumber < last.attemptNumber && verdict === 'FAILED')
  );
}
