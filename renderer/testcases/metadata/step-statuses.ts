import {
  IconBan,
  IconCircleCheck,
  IconCircleDashed,
  IconCircleX,
  IconPlayerSkipForward,
  IconRepeat,
  type TablerIcon,
} from '@tabler/icons-react';
import type { StepResultStatus } from '../../core/data/milestones/milestone-records.ts';

/** What a step can have come to, in the order in which it is offered. */
const meta = {
  READY: { color: 'blue', icon: IconCircleDashed },
  PASSED: { color: 'green', icon: IconCircleCheck },
  FAILED: { color: 'red', icon: IconCircleX },
  BLOCKED: { color: 'orange', icon: IconBan },
  RETEST: { color: 'violet', icon: IconRepeat },
  SKIP: { color: 'gray', icon: IconPlayerSkipForward },
} as const satisfies Record<StepResultStatus, { color: string; icon: TablerIcon }>;

export const STEP_STATUSES = Object.keys(meta) as StepResultStatus[];

/** A newer service may know more of them. */
export const stepStatusMeta = (status: StepResultStatus): { color: string; icon: TablerIcon } =>
  Object.hasOwn(meta, status) ? meta[status] : { color: 'gray', icon: IconCircleDashed };
