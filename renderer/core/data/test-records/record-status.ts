import { z } from 'zod';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { refusalOf, statusOf } from '../../transport/request-failure.ts';
import type { RecordStatus, StepResultStatus } from '../milestones/milestone-records.ts';

export const RECORD_STATUSES = ['SUCCESS', 'FAIL', 'PENDING'] as const satisfies readonly RecordStatus[];

/** Names of the results of records and of their steps. */
export const STATUS_MESSAGE_KEYS = {
  SUCCESS: 'status.success',
  FAIL: 'status.fail',
  PENDING: 'milestones.breakdown.untested',
  READY: 'milestones.breakdown.untested',
  PASSED: 'status.passed',
  FAILED: 'status.failed',
  BLOCKED: 'status.blocked',
  RETEST: 'status.retest',
  SKIP: 'status.skip',
} as const satisfies Record<RecordStatus | StepResultStatus, MessageKey>;

/** Whatever is neither success nor failure is pending. */
const known = (status: string | null | undefined): RecordStatus =>
  RECORD_STATUSES.find((value) => value === status) ?? 'PENDING';

/** Of drawn shapes: rings, legends and their dots. Buttons and badges take `recordStatusColor`. */
export const drawnStatusColor = (status: string) =>
  ({ SUCCESS: 'green.6', FAIL: 'red.6', PENDING: 'gray.5' })[known(status)];

export const recordStatusColor = (status: string | null | undefined) =>
  ({ SUCCESS: 'green', FAIL: 'red', PENDING: 'gray' })[known(status)];

export const recordStatusLabelKey = (status: string | null | undefined) => STATUS_MESSAGE_KEYS[known(status)];

/** The status that the service derives from a record's steps. */
export function aggregateRecordStatus(steps: readonly StepResultStatus[]): RecordStatus {
  if (steps.includes('FAILED')) return 'FAIL';
  const isDone =
    steps.includes('PASSED') && steps.every((status) => status === 'PASSED' || status === 'SKIP');
  return isDone ? 'SUCCESS' : 'PENDING';
}

/** The service's message; only its text distinguishes this refusal from other conflicts. */
const STEP_DERIVED_STATUS_MESSAGE = '단계별 결과가 있는 테스트 기록의 전체 상태는 단계에서 자동 집계됩니다.';

/** Whether a status was refused because it follows from the steps; a comment with the reason overrides that. */
export function isRecordStatusAutoAggregated(error: unknown): boolean {
  return statusOf(error) === 409 && refusalOf(error).message === STEP_DERIVED_STATUS_MESSAGE;
}

export const RECORD_COMMENT_LIMIT = 5000;

export const RecordStatusFormSchema = (tooLong: string) =>
  z.object({ status: z.enum(RECORD_STATUSES), comment: z.string().max(RECORD_COMMENT_LIMIT, tooLong) });
export type RecordStatusFormValues = z.infer<ReturnType<typeof RecordStatusFormSchema>>;
