/*
 * Holds the values offered for a test case's type, priority, status and platforms, each with the
 * key of its label. It is fixed data with a single lookup, `findOption`, which goes from a stored
 * value back to its option. Whoever shows an option translates the label key, so the lists don't
 * depend on the user's language.
 */
import {
  IconArrowDown,
  IconBolt,
  IconCategory,
  IconChevronsUp,
  IconChevronUp,
  IconEqual,
  IconGauge,
  IconHistory,
  IconListCheck,
  IconRoute,
  IconShieldLock,
  IconUserCheck,
  type TablerIcon,
} from '@tabler/icons-react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';

/** One value of a field whose values the service only stores; old records may hold others. */
export type TestCaseOption = {
  /**
   * Compared exactly, including case. Renaming one would cut the records that hold it off from
   * their label.
   */
  value: string;
  labelKey: MessageKey;
  /** Only for fields whose value is told by a picture too. */
  icon?: TablerIcon;
  /**
   * Goes together with `icon`: the options for type and priority have both, those for status and
   * platform neither.
   */
  color?: string;
};

/**
 * `OTHER` occurs here and among the platforms with different labels, so a value has to be looked
 * up in the list of its own field.
 */
export const TEST_CASE_TYPE_OPTIONS: readonly TestCaseOption[] = [
  {
    value: 'FUNCTIONAL',
    labelKey: 'testcases.metadata.typeOptions.functional',
    icon: IconListCheck,
    color: 'blue',
  },
  {
    value: 'REGRESSION',
    labelKey: 'testcases.metadata.typeOptions.regression',
    icon: IconHistory,
    color: 'violet',
  },
  { value: 'SMOKE', labelKey: 'testcases.metadata.typeOptions.smoke', icon: IconBolt, color: 'orange' },
  { value: 'E2E', labelKey: 'testcases.metadata.typeOptions.e2e', icon: IconRoute, color: 'teal' },
  {
    value: 'PERFORMANCE',
    labelKey: 'testcases.metadata.typeOptions.performance',
    icon: IconGauge,
    color: 'cyan',
  },
  {
    value: 'SECURITY',
    labelKey: 'testcases.metadata.typeOptions.security',
    icon: IconShieldLock,
    color: 'red',
  },
  {
    value: 'USABILITY',
    labelKey: 'testcases.metadata.typeOptions.usability',
    icon: IconUserCheck,
    color: 'pink',
  },
  { value: 'OTHER', labelKey: 'testcases.metadata.typeOptions.other', icon: IconCategory, color: 'gray' },
];

/**
 * Runs from the highest priority down to the lowest, an order that is kept by whatever maps over
 * the list.
 */
export const TEST_CASE_PRIORITY_OPTIONS: readonly TestCaseOption[] = [
  {
    value: 'CRITICAL',
    labelKey: 'testcases.metadata.priorityOptions.critical',
    icon: IconChevronsUp,
    color: 'red',
  },
  {
    value: 'HIGH',
    labelKey: 'testcases.metadata.priorityOptions.high',
    icon: IconChevronUp,
    color: 'orange',
  },
  {
    value: 'MEDIUM',
    labelKey: 'testcases.metadata.priorityOptions.medium',
    icon: IconEqual,
    color: 'yellow',
  },
  { value: 'LOW', labelKey: 'testcases.metadata.priorityOptions.low', icon: IconArrowDown, color: 'gray' },
];

/**
 * Code that draws options of more than one field has to cope with the absent icon and colour here.
 */
export const TEST_CASE_STATUS_OPTIONS: readonly TestCaseOption[] = [
  { value: 'DRAFT', labelKey: 'testcases.metadata.statusOptions.draft' },
  { value: 'READY', labelKey: 'testcases.metadata.statusOptions.ready' },
  { value: 'DEPRECATED', labelKey: 'testcases.metadata.statusOptions.deprecated' },
];

/** Their number is also the most platforms that one test case can have. */
export const TEST_CASE_PLATFORM_OPTIONS: readonly TestCaseOption[] = [
  { value: 'WEB', labelKey: 'testcases.metadata.platformOptions.web' },
  { value: 'IOS', labelKey: 'testcases.metadata.platformOptions.ios' },
  { value: 'ANDROID', labelKey: 'testcases.metadata.platformOptions.android' },
  { value: 'API', labelKey: 'testcases.metadata.platformOptions.api' },
  { value: 'DESKTOP', labelKey: 'testcases.metadata.platformOptions.desktop' },
  { value: 'OTHER', labelKey: 'testcases.metadata.platformOptions.other' },
];

/**
 * Answers undefined for null, undefined and any value outside the list, so callers need a fallback
 * such as the raw value. Among the priorities, `HIGH` is found but `high` isn't.
 */
export const findOption = (options: readonly TestCaseOption[], value: string | null | undefined) =>
  options.find((option) => option.value === value);
