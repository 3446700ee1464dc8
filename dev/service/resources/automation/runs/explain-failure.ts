/*
 * Turns the evidence of a failed attempt into a summary and one or two findings, using fixed texts
 * and no model. The classification picks both the summary and the checks to suggest. The first
 * failure is then followed through its command to the source step, whose expected result becomes
 * the second finding if there is one.
 */
import failureTexts from '../../../../../shared/catalogs/execution-failure.json' with { type: 'json' };
import type {
  FailureAnalysisCheck,
  FailureAnalysisResult,
  FailureClassification,
} from '../../../../../shared/contracts/mobile-runs/failure-analysis.ts';
import type { Language } from '../../../../../shared/contracts/primitives.ts';
import { plainText } from '../../../../common/markup.ts';
import type { Evidence } from './failure-evidence.ts';

const checks: Record<FailureClassification, FailureAnalysisCheck[]> = {
  TARGET_NOT_FOUND: ['RECAPTURE_TARGET', 'CHECK_APP_BUILD'],
  TARGET_AMBIGUOUS: ['RECAPTURE_TARGET'],
  EXPECTATION_MISMATCH: ['CHECK_ORIGINAL_EXPECTATION', 'CHECK_APP_BUILD'],
  DEVICE: ['CHECK_DEVICE'],
  PRECONDITION: ['CHECK_PRECONDITION'],
  TIMEOUT: ['CHECK_DEVICE', 'RECAPTURE_TARGET'],
  APP_CRASH: ['INSPECT_APP_CRASH', 'CHECK_APP_BUILD'],
  CANCELLED: ['COLLECT_EVIDENCE'],
  UNKNOWN: ['COLLECT_EVIDENCE'],
  INCONSISTENT_EVIDENCE: ['COLLECT_EVIDENCE'],
  INCOMPLETE_EVIDENCE: ['COLLECT_EVIDENCE'],
};

/** What a careful reader sees in the records: the first event that failed, and the step that it belongs to. */
export function explainFailure(
  { classification, events, failures, commands, sources }: Evidence,
  locale: Language,
): Pick<FailureAnalysisResult, 'classification' | 'summary' | 'findings'> {
  const summary = failureTexts[`executionFailure.${classification}`][locale];
  const [first] = failures;
  const command = commands.find(({ id }) => id === first?.stepId);
  // Gives -1 when the command or its source step is missing. The expected text is then empty, and
  // only the event's finding is returned.
  const source = sources.findIndex(({ id }) => id === command?.tcStepId);
  const expected = plainText(sources[source]?.expectedResultHTML ?? '');
  // With "Paid" expected and "Open" seen this reads "Paid ≠ Open". Only an undefined expectation
  // leaves the part out; an empty one is still compared.
  const found = first?.expected === undefined ? [] : [`${first.expected} ≠ ${first.actual ?? ''}`];
  // References count from one over all events, not just the failed ones: a failure at index 2
  // becomes event_3.
  const event = {
    eventRef: `event_${events.findIndex(({ id }) => id === first?.id) + 1}`,
    // Not what the computer has reported, which is Korean in every language.
    explanation: [first?.action, summary, ...found].join(': ').slice(0, 1200),
    checks: checks[classification],
  };
  if (!expected) return { classification, summary, findings: [event] };
  const step = { eventRef: `source_${source + 1}`, explanation: expected.slice(0, 1200) };
  return {
    classification,
    summary,
    findings: [event, { ...step, checks: ['CHECK_ORIGINAL_EXPECTATION'] }],
  };
}
