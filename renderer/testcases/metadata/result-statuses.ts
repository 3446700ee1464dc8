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

type StatusLook = { labelKey: MessageKey; color: string; icon: TablerIcon };
/** The words to choose a step's status by are others than those of its badge. */
type StepStatusLook = StatusLook & { choiceKey: MessageKey };

/** What a step can have come to, in the order in which it is offered. */
export const STEP_STATUS_META = {
  READY: {
    choiceKey: 'caseScreens.stepStatus.READY',
    labelKey: 'status.ready',
    color: 'blue',
    icon: IconCircleDashed,
  },
  PASSED: {
    choiceKey: 'caseScreens.stepStatus.PASSED',
    labelKey: 'status.passed',
    color: 'green',
    icon: IconCircleCheck,
  },
  FAILED: {
    choiceKey: 'caseScreens.stepStatus.FAILED',
    labelKey: 'status.failed',
    color: 'red',
    icon: IconCircleX,
  },
  BLOCKED: {
    choiceKey: 'caseScreens.stepStatus.BLOCKED',
    labelKey: 'status.blocked',
    color: 'orange',
    icon: IconBan,
  },
  RETEST: {
    choiceKey: 'caseScreens.stepStatus.RETEST',
    labelKey: 'status.retest',
    color: 'violet',
    icon: IconRepeat,
  },
  SKIP: {
    choiceKey: 'caseScreens.stepStatus.SKIP',
    labelKey: 'status.skip',
    color: 'gray',
    icon: IconPlayerSkipForward,
  },
} as const satisfies Record<string, StepStatusLook>;
export type StepStatus = keyof typeof STEP_STATUS_META;

export const STEP_STATUSES = Object.keys(STEP_STATUS_META) as StepStatus[];

const recordStatuses: Partial<Record<string, Omit<StatusLook, 'icon'>>> = {
  SUCCESS: { labelKey: 'status.success', color: 'green' },
  FAIL: { labelKey: 'status.fail', color: 'red' },
};

/** How the whole of a test went; whatever is neither success nor failure is pending. */
export const recordStatusColor = (status: string | null | undefined) =>
  recordStatuses[status ?? '']?.color ?? 'gray';

export const recordStatusLabelKey = (status: string | null | undefined): MessageKey =>
  recordStatuses[status ?? '']?.labelKey ?? 'status.pending';
