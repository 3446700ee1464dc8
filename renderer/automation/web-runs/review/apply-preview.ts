/*
 * Works out, without changing anything, what a test record says now and would say after the
 * selected proposals were applied. Proposals and record steps are matched by the id of the test
 * case step.
 */
import type { StepResultStatus } from '../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import { aggregateRecordStatus } from '../../../core/data/test-records/record-status.ts';
import type { WebReviewProposal, WebRunReviewView } from '../../../core/data/web-runs/web-review-records.ts';

type Preview = Pick<WebRunReviewView, 'record' | 'proposals'>;

/** What the test record says of a step now. */
export const currentStatus = ({ record }: Preview, { sourceStepId }: WebReviewProposal): StepResultStatus =>
  record?.snapshot.steps.find(({ testCaseStepId }) => testCaseStepId === sourceStepId)?.status ?? 'READY';

/** What the record as a whole would say once these steps were applied. */
export function statusAfterApplying({ record, proposals }: Preview, selected: readonly string[]) {
  const applied = new Map(
    proposals
      .filter(({ sourceStepId }) => selected.includes(sourceStepId))
      .map(({ sourceStepId, status }) => [sourceStepId, status]),
  );
  const steps = record?.snapshot.steps ?? [];
  // A step without a selected proposal, or whose proposal has a null status, keeps its own: READY
  // and PASSED with s0 passed become PASSED and PASSED.
  const after =
    steps.length > 0
      ? steps.map(({ testCaseStepId, status }) => applied.get(testCaseStepId ?? '') ?? status)
      : proposals.map(({ sourceStepId }) => applied.get(sourceStepId) ?? 'READY');
  return aggregateRecordStatus(after);
}
