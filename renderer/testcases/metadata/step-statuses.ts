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
export const STEP_STATUS_META = {
  READY: { color: 'blue', icon: IconCircleDashed },
  PASSED: { color: 'green', icon: IconCircleCheck },
  FAILED: { color: 'red', icon: IconCircleX },
  BLOCKED: { color: 'orange', icon: IconBan },
  RETEST: { color: 'violet', icon: IconRepeat },
  SKIP: { color: 'gray', icon: IconPlayerSkipForward },
} as const satisfies Record<StepResultStatus, { color: string; icon: TablerIcon }>;

export const STEP_STATUSES = Object.keys(STEP_STATUS_META) as StepResultStatus[];
