/*
 * Draws one test record as a row of div cells and passes what the tester does there on to the
 * handlers in RecordActions. The row keeps no selection or status of its own: it shows what the
 * record and the flags say, and waits for new props after a click. Code and title both open the
 * test case's page, the last cell opens its panel, and arrow keys on that last button are left to
 * moveAmongRows.
 */
import { ActionIcon, Badge, Button, Checkbox, UnstyledButton } from '@mantine/core';
import { IconLayoutSidebarRightExpand, IconUser } from '@tabler/icons-react';
import { memo } from 'react';
import { useReturnFocus } from '../../core/controls/focus/remembered-screens.tsx';
import { recordStatusColor, recordStatusLabelKey } from '../../core/data/test-records/record-status.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { formatTestCaseCode } from '../../testcases/format-test-case-code.ts';
import { findOption, TEST_CASE_PRIORITY_OPTIONS } from '../../testcases/metadata/test-case-options.ts';
import { RecordTesterSelect } from '../records/record-tester-select.tsx';
import type { ListedRecord, RecordTestCase } from './found-records.ts';
import { Cell, Row } from './list-parts.tsx';
import { moveAmongRows } from './move-among-rows.ts';
import { StatusDot } from './status-dot.tsx';

/** Keep their identity, so that a row is only drawn anew when something of it has changed. */
export type RecordActions = {
  /**
   * Takes the record's id, while the page and the panel are opened by test case; a record and its
   * test case have different ids.
   */
  onToggle: (recordId: string) => void;
  onOpenPage: (testCase: RecordTestCase) => void;
  onOpenPanel: (testCase: RecordTestCase) => void;
  onChangeStatus: (record: ListedRecord) => void;
};

type Props = RecordActions & {
  record: ListedRecord;
  /**
   * Counts from 1 over the whole list, section titles and heads included: the first record of the
   * first section has index 3, after a title row and a head row.
   */
  rowIndex: number;
  isSelected: boolean;
  /**
   * False is turned into undefined for the attributes, so that React leaves them out. A data
   * attribute given false would be written as "false" and still match a selector that only asks
   * whether it is there.
   */
  isActive: boolean;
  readOnly: boolean;
};

/**
 * The class names built here are also relied on outside the styles: moveAmongRows finds the
 * buttons by the quick-view-cell class, so renaming that part would stop the arrow keys.
 */
const part = (name: string) => `vostrel-runner-overview__${name}`;

/**
 * The memo compares props one by one. Since the row gets isSelected and isActive as plain
 * booleans, ticking one record leaves the other rows undrawn, provided that record and the
 * handlers are still the same objects.
 */
export const RecordRow = memo(function RecordRow(props: Props) {
  // What remains after the row's own props are the handlers, hence calls such as on.onToggle.
  const { record, rowIndex, isSelected, isActive, readOnly, ...on } = props;
  const { t } = useTranslation();
  // Where formatTestCaseCode yields null or undefined, the code cell falls back on the test case's
  // id without its prefix, cut to eight characters: testcase_a1b2c3d4e5 is shown as a1b2c3d4.
  const { status, testCase } = record;
  const { title } = testCase;
  // Registered by the test case's id, which is also what RecordList looks for when it brings the
  // row that was left back into sight. The ref sits on the title button, not on the code button
  // that leads to the same page.
  const titleButton = useReturnFocus<HTMLButtonElement>(testCase.id);
  return (
    <Row
      aria-rowindex={rowIndex}
      className={part('row')}
      data-record={record.id}
      data-active={isActive || undefined}
      aria-current={isActive || undefined}
      data-selected={isSelected || undefined}
    >
      <Cell className={part('select-cell')}>
        <Checkbox
          size="xs"
          checked={isSelected}
          onChange={() => on.onToggle(record.id)}
          aria-label={t('testRunners.selectTestcase', { title })}
        />
      </Cell>
      <Cell className={part('code-cell')}>
        <UnstyledButton
          className={part('code')}
          data-tooltip={t('testRunners.goToOriginalTestcase')}
          aria-label={t('testRunners.openDetailPage', { title })}
          onClick={() => on.onOpenPage(testCase)}
        >
          {formatTestCaseCode(testCase.caseNumber) ?? testCase.id.replace('testcase_', '').slice(0, 8)}
        </UnstyledButton>
      </Cell>
      <Cell className={part('title-cell')}>
        <UnstyledButton
          ref={titleButton}
          className={part('title')}
          lang={writtenLanguage(title)}
          data-cut
          onClick={() => on.onOpenPage(testCase)}
        >
          {title}
        </UnstyledButton>
      </Cell>
      <Cell className={part('labels-cell')}>
        <Labels labels={testCase.labels} />
      </Cell>
      <Cell className={part('priority-cell')}>
        <Priority value={testCase.priority} />
      </Cell>
      <Cell className={part('tester-cell')}>
        <RecordTesterSelect
          size="xs"
          place={record}
          record={record}
          testCaseTitle={title}
          aria-label={`${t('milestones.tester')}: ${title}`}
          placeholder={t('testRunners.noTester')}
          leftSection={<IconUser size={14} aria-hidden />}
          comboboxProps={{ keepMounted: false }}
          disabled={readOnly}
        />
      </Cell>
      <Cell className={part('status-cell')}>
        <Button
          fullWidth
          size="xs"
          variant="light"
          justify="flex-start"
          color={recordStatusColor(status)}
          leftSection={<StatusDot status={status} />}
          disabled={readOnly}
          aria-label={`${t(recordStatusLabelKey(status))}: ${title}`}
          onClick={() => on.onChangeStatus(record)}
        >
          {t(recordStatusLabelKey(status))}
        </Button>
      </Cell>
      <Cell className={part('quick-view-cell')}>
        <ActionIcon
          variant="subtle"
          color="gray"
          data-tooltip={t('testRunners.openQuickView')}
          aria-label={t('testRunners.openQuickViewFor', { title })}
          onClick={() => on.onOpenPanel(testCase)}
          onKeyDown={moveAmongRows}
        >
          <IconLayoutSidebarRightExpand size={18} aria-hidden />
        </ActionIcon>
      </Cell>
    </Row>
  );
});

/**
 * Shows two labels at most and folds the others into a badge whose tooltip names them. Five labels
 * give two badges and +3; exactly two give no extra badge.
 */
function Labels({ labels }: { labels: readonly string[] }) {
  // Below zero for a single label (1 - 2 = -1), so the badge has to be tied to more > 0 and not
  // merely to more being set.
  const more = labels.length - 2;
  if (labels.length === 0) return '-';
  return (
    <div className={part('labels')}>
      {labels.slice(0, 2).map((label) => (
        <Badge key={label} variant="light" color="gray" size="sm" fw={500} data-cut>
          {label}
        </Badge>
      ))}
      {more > 0 && (
        <Badge variant="light" color="gray" size="sm" fw={500} data-tooltip={labels.slice(2).join(', ')}>
          +{more}
        </Badge>
      )}
    </div>
  );
}

/**
 * Looks the priority up in upper case, so that high and HIGH find the same option. A value without
 * an option is shown as it was written, and null or an empty string becomes a dash.
 */
function Priority({ value }: { value: string | null }) {
  const { t } = useTranslation();
  const option = findOption(TEST_CASE_PRIORITY_OPTIONS, value?.toUpperCase());
  return option ? t(option.labelKey) : value || '-';
}
