import { memo, useMemo } from 'react';
import { useLeftRecord } from '../../core/controls/focus/remembered-screens.tsx';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { ListedRecord, RecordGroup } from './found-records.ts';
import { GroupHead, GroupTitle } from './group-rows.tsx';
import { type RecordActions, RecordRow } from './record-row.tsx';

type Props = {
  groups: readonly RecordGroup[];
  /** Gives the focus a place when the last row that had it is gone. */
  onLeftEmpty: () => void;
  isSelected: (recordId: string) => boolean;
  /** Selects all of them, or none when all were. */
  onToggle: (recordIds: readonly string[]) => void;
  activeTestCaseId: string | null;
  /** The record that is about to get the focus, wherever it is in the list. */
  awaitedId: string | undefined;
  readOnly: boolean;
  actions: RecordActions;
};

type Row =
  | { key: string; part: 'title' | 'head'; group: RecordGroup }
  | { key: string; part: 'record'; record: ListedRecord };

const heights = { title: 56, head: 34, record: 55 };
const heightOf = ({ part }: Row) => heights[part];

/**
 * The records section by section, in one table: a search may find thousands. It is drawn once for each letter of a
 * search, not with the field too.
 */
export const RecordList = memo(function RecordList(props: Props) {
  const { groups, onLeftEmpty, isSelected, onToggle, activeTestCaseId, awaitedId, readOnly, actions } = props;
  const { t } = useTranslation();
  const rows = useMemo(() => groups.flatMap(rowsOf), [groups]);
  // A record leaves a search for untested ones as soon as it has been tested.
  const ids = useMemo(() => groups.flatMap(({ records }) => records.map(({ id }) => id)), [groups]);
  const rowProps = useNextRow(ids, onLeftEmpty);
  const leftTestCaseId = useLeftRecord();
  const left = rows.find((row) => 'record' in row && row.record.testCaseId === leftTestCaseId);
  return (
    <RowsInSight
      role="table"
      aria-label={t('nav.testcases')}
      aria-rowcount={rows.length}
      hidden={rows.length === 0}
      className="vostrel-runner-overview__table"
      rows={rows}
      estimateHeight={heightOf}
      awaitedKey={awaitedId ?? left?.key}
      renderRow={(row, index) => {
        const rowIndex = index + 1;
        if ('record' in row)
          return (
            <div {...rowProps(row.key)}>
              <RecordRow
                {...actions}
                record={row.record}
                rowIndex={rowIndex}
                isSelected={isSelected(row.record.id)}
                isActive={row.record.testCaseId === activeTestCaseId}
                readOnly={readOnly}
              />
            </div>
          );
        const { group, part } = row;
        return part === 'title' ? (
          <GroupTitle group={group} rowIndex={rowIndex} />
        ) : (
          <GroupHead group={group} rowIndex={rowIndex} isSelected={isSelected} onToggle={onToggle} />
        );
      }}
    />
  );
});

const rowsOf = (group: RecordGroup): Row[] => [
  { key: `title ${group.id}`, part: 'title', group },
  { key: `head ${group.id}`, part: 'head', group },
  ...group.records.map((record) => ({ key: record.id, part: 'record' as const, record })),
];
