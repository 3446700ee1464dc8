/*
 * Pins down how the results of steps add up to the status of a record, and when a memo keeps its
 * idempotency key.
 */
import { expect, test } from 'vitest';
import type { StepResultStatus } from '../milestones/milestone-records.ts';
import { memoIdempotency } from './record-memos.ts';
import { aggregateRecordStatus } from './record-status.ts';

// Skipped steps don't stand in the way of SUCCESS but don't earn it alone, and a FAILED step
// outweighs a BLOCKED one.
test.for<[string, StepResultStatus[]]>([
  ['PENDING', []],
  ['PENDING', ['SKIP', 'SKIP']],
  ['SUCCESS', ['PASSED', 'SKIP']],
  ['PENDING', ['PASSED', 'BLOCKED']],
  ['PENDING', ['PASSED', 'READY']],
  ['FAIL', ['BLOCKED', 'FAILED']],
])('a record is %s after the steps %j', ([status, steps]) => {
  expect(aggregateRecordStatus(steps)).toBe(status);
});

test('a memo that is sent again has the key of its first attempt, any other one its own', () => {
  const first = memoIdempotency({ pending: undefined, recordId: 'rec_1', contentHTML: '<p>Slow</p>' });
  const next = (recordId: string, contentHTML: string) =>
    memoIdempotency({ pending: first, recordId, contentHTML }).idempotencyKey;
  expect(next('rec_1', '<p>Slow</p>')).toBe(first.idempotencyKey);
  // One full stop more is enough for a new key.
  expect(next('rec_1', '<p>Slow.</p>')).not.toBe(first.idempotencyKey);
  expect(next('rec_2', '<p>Slow</p>')).not.toBe(first.idempotencyKey);
});
