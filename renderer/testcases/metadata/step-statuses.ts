import {
  IconBan,
  IconCircleCheck,
  IconCircleDashed,
  IconCircleX,
  IconPlayerSkipForward,
  IconRepeat,
  type TablerIcon,
} from '@tabler/icons-react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { StepResultStatus } from '../../core/data/milestones/milestone-records.ts';

/** The field that sets a status names it by other words than its badge, which uses `STATUS_MESSAGE_KEYS`. */
type StepStatusLook = { choiceKey: MessageKey; color: string; icon: TablerIcon };

/** What a step can have come to, in the order in which it is offered. */
export const STEP_STATUS_META = {
  READY: { choiceKey: 'caseScreens.stepStatus.READY', color: 'blue', icon: IconCircleDashed },
  PASSED: { choiceKey: 'caseScreens.stepStatus.PASSED', color: 'green', icon: IconCircleCheck },
  FAILED: { choiceKey: 'caseScreens.stepStatus.FAILED', color: 'red', icon: IconCircleX },
  BLOCKED: { choiceKey: 'caseScreens.stepStatus.BLOCKED', color: 'orange', icon: IconBan },
  RETEST: { choiceKey: 'caseScreens.stepStatus.RETEST', color: 'violet', icon: IconRepeat },
  SKIP: { choiceKey: 'caseScreens.stepStatus.SKIP', color: 'gray', icon: IconPlayerSkipForward },
} as const satisfies Record<StepResultStatus, StepStatusLook>;

export const STEP_STATUSES = Object.keys(STEP_STATUS_META) as StepResultStatus[];
