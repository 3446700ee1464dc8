/*
 * Checks the foreseen record status for records with and without steps of their own.
 */
import { expect, test } from 'vitest';
import type { StepResultStatus } from '../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import { statusAfterApplying } from './apply-preview.ts';

const proposal = (sourceStepId: string, status: 'PASSED' | 'FAILED' | null) => {
  return { sourceStepId, title: null, expectedResultHTML: null, status };
};
/**
 * The step at index 0 gets testCaseStepId s0, which is how it meets the proposal for s0.
 */
const recordOf = (statuses: StepResultStatus[]) => {
  const steps = statuses.map((status, index) => ({
    id: `r${index}`,
    testCaseStepId: `s${index}`,
    status,
    statusVersion: 0,
  }));
  return { id: 'rec', snapshot: { status: 'PENDING' as const, statusVersion: 0, steps } };
};
const proposals = [proposal('s0', 'PASSED'), proposal('s1', 'FAILED')];

// An empty list means a record without steps, so the two proposals stand in for them: s0 alone
// gives PASSED and READY, hence PENDING. PASSED and SKIP with s1 selected become PASSED and
// FAILED, hence FAIL.
test.for<[string, StepResultStatus[], string[], string]>([
  ['one step of an untouched record', [], ['s0'], 'PENDING'],
  ['all steps of an untouched record', [], ['s0', 's1'], 'FAIL'],
  ['a failure in place of a skipped step', ['PASSED', 'SKIP'], ['s1'], 'FAIL'],
  ['the last open step', ['READY', 'PASSED'], ['s0'], 'SUCCESS'],
  ['nothing', ['PASSED', 'SKIP'], [], 'SUCCESS'],
])('foresees the record after applying %s', ([, statuses, selected, expected]) => {
  expect(statusAfterApplying({ record: recordOf(statuses), proposals }, selected)).toBe(expected);
});
