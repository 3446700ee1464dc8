/*
 * Draws one section of records as a Mantine table: title, count badge, column heads and a
 * RecordRow for each record. It holds no state of its own. The selection comes in through
 * isSelected and goes back out through onToggleAll for the whole section and through actions for
 * single rows, so a click shows only once the parent has drawn anew.
 */
import { Badge, Checkbox, Table, Title } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import type { RecordGroup } from './found-records.ts';
import { type RecordActions, RecordRow } from './record-row.tsx';

type Props = {
  group: RecordGroup;
  isSelected: (recordId: string) => boolean;
  onToggleAll: () => void;
  /**
   * Compared with a record's testCaseId, whereas isSelected goes by the record's own id; the two
   * are not interchangeable.
   */
  activeTestCaseId: string | null;
  readOnly: boolean;
  actions: RecordActions;
};

/** The records of one section. */
export function RecordGroupTable(props: Props) {
  const { group, isSelected, onToggleAll, activeTestCaseId, readOnly, actions } = props;
  const { t } = useTranslation();
  // The fallback stands in for a null or undefined title only. An empty string would be kept, and
  // would also go into the checkbox's label.
  const title = group.title ?? t('testRunners.unsectioned');
  // Counted from isSelected at each drawing, so the checkbox in the head can't drift from those of
  // the rows. With 3 of 5 records selected it is neither checked nor empty but indeterminate; with
  // 5 of 5 it is checked.
  const selectedCount = group.records.filter(({ id }) => isSelected(id)).length;
  // A group without records compares 0 with 0 and so counts as fully selected.
  const isAllSelected = selectedCount === group.records.length;
  return (
    <section className="vostrel-runner-overview__group">
      <div className="vostrel-runner-overview__group-title">
        <Title order={3} size="h5" lang={writtenLanguage(title)}>
          {title}
        </Title>
        <Badge variant="light" color="gray">
          {group.records.length}
        </Badge>
      </div>
      <Table layout="fixed" verticalSpacing={6} className="vostrel-runner-overview__table">
        <Table.Thead>
          <Table.Tr>
            <Table.Th w={44}>
              <Checkbox
                size="xs"
                checked={isAllSelected}
                indeterminate={selectedCount > 0 && !isAllSelected}
                onChange={onToggleAll}
                aria-label={`${t('testRunners.selectVisible')}: ${title}`}
              />
            </Table.Th>
            <Table.Th w={100} className="vostrel-runner-overview__code-cell">
              {t('testRunners.testcaseId')}
            </Table.Th>
            <Table.Th>{t('testRunners.testcaseTitle')}</Table.Th>
            <Table.Th w={180} className="vostrel-runner-overview__labels-cell">
              {t('testRunners.labels')}
            </Table.Th>
            <Table.Th w={90} className="vostrel-runner-overview__priority-cell">
              {t('testcases.metadata.priority')}
            </Table.Th>
            <Table.Th w={190} className="vostrel-runner-overview__tester-cell">
              {t('milestones.tester')}
            </Table.Th>
            <Table.Th w={130}>{t('testRunners.status')}</Table.Th>
            <Table.Th w={52} aria-label={t('testRunners.openQuickView')} />
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {group.records.map((record) => (
            <RecordRow
              {...actions}
              key={record.id}
              record={record}
              isSelected={isSelected(record.id)}
              isActive={record.testCaseId === activeTestCaseId}
              readOnly={readOnly}
            />
          ))}
        </Table.Tbody>
      </Table>
    </section>
  );
}
