import { z } from 'zod';
import { IosSessionFailureCode } from '../../../../shared/contracts/devices/ios-session-failure.ts';
import type { FailureClassification } from '../../../../shared/contracts/mobile-runs/failure-analysis.ts';
import { ASSERTION_ACTIONS } from '../../../../shared/contracts/mobile-runs/scenario-actions.ts';
import {
  endOfAttempt,
  StepErrorCode,
  StepVerdict,
} from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { isDistinct } from '../../../../shared/contracts/record-rule.ts';
import { FAILURE_CATEGORY_BY_CODE } from './failure-categories.ts';
import { findFirstFailure } from './find-first-failure.ts';
import { TERMINAL_RUN_STATUSES } from './mobile-run-records.ts';

/** What an attempt must tell before anything is concluded from it. */
export const AttemptEvidenceSummary = z.object({
  sessionCleanupConfirmedAt: z.string().nullish(),
  status: z.string().max(30),
  /** There is none before the end. */
  verdict: z.string().max(30).nullish(),
  events: z
    .array(
      z.object({
        sequence: z.int().min(0),
        action: z.string().min(1).max(100),
        verdict: StepVerdict,
        errorCode: z.string().max(80).nullish(),
      }),
    )
    .max(1000),
});
type Summary = z.infer<typeof AttemptEvidenceSummary>;

export type AttemptClassification = {
  category: FailureClassification;
  firstFailureSequence: number | null;
  /** Only where no automation session could start on an iOS device. */
  iosSessionFailureCode?: IosSessionFailureCode;
  sessionCleanupUnconfirmed?: boolean;
};

const assertions = new Set<string>(ASSERTION_ACTIONS);

const withoutStep = (category: FailureClassification): AttemptClassification => ({
  category,
  firstFailureSequence: null,
});

/** Says why an ended attempt failed, from its recorded codes alone; null for one that passed or still runs. */
export function classifyExecutionFailure(attempt: unknown): AttemptClassification | null {
  const { data: summary } = AttemptEvidenceSummary.safeParse(attempt);
  if (!summary) return withoutStep('INCOMPLETE_EVIDENCE');
  const { status, verdict, events } = summary;
  if (!TERMINAL_RUN_STATUSES.includes(status)) return null;
  if (!isDistinct(events.map(({ sequence }) => sequence))) return withoutStep('INCONSISTENT_EVIDENCE');

  const first = findFirstFailure(events);
  if (status === 'COMPLETED' && verdict === 'PASSED') {
    return first || events.some(({ errorCode }) => errorCode) ? withoutStep('INCONSISTENT_EVIDENCE') : null;
  }
  // The event that ends a cancelled run counts as failing, though no step has failed.
  const isCancelled = status === 'CANCELLED' || verdict === 'NOT_EVALUATED';
  if (isCancelled && (!first || isBareEnd(first))) return withoutStep('CANCELLED');
  if (first) return classifyStep(first, summary);
  return withoutStep(status === 'TIMED_OUT' ? 'TIMEOUT' : 'INCOMPLETE_EVIDENCE');
}

const isBareEnd = ({ action, errorCode }: Summary['events'][number]) => action === endOfAttempt && !errorCode;

function classifyStep(
  { sequence, action, errorCode }: Summary['events'][number],
  { sessionCleanupConfirmedAt }: Summary,
): AttemptClassification {
  const { data: code } = StepErrorCode.safeParse(errorCode);
  const category = code ? FAILURE_CATEGORY_BY_CODE[code] : 'UNKNOWN';
  const { data: iosSessionFailureCode } = IosSessionFailureCode.safeParse(code);
  return {
    // Only an assertion can miss its expectation.
    category:
      category === 'EXPECTATION_MISMATCH' && !assertions.has(action) ? 'INCONSISTENT_EVIDENCE' : category,
    firstFailureSequence: sequence,
    ...(iosSessionFailureCode && {
      iosSessionFailureCode,
      sessionCleanupUnconfirmed: sessionCleanupConfirmedAt === null,
    }),
  };
}
