import { type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { PageControl } from '../../core/controls/page-control.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { SharedTooltip } from '../../core/controls/shared-tooltip.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { useReadOnlyReason } from '../../core/controls/use-read-only-reason.ts';
import { useStableActions } from '../../core/controls/use-stable-actions.ts';
import type {
  MilestoneTestcaseRecord,
  TestRecordPage,
} from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RecordStatusModal } from '../records/record-status-modal.tsx';
import { useFormDialog } from '../use-form-dialog.ts';
import { ExclusionDialog } from './exclusion-dialog.tsx';
import {
  findRecords,
  groupFoundRecords,
  type ListedRecord,
  type RecordFilter,
  type RecordTestCase,
} from './found-records.ts';
import { RecordGroupTable } from './record-group-table.tsx';
import type { RecordActions } from './record-row.tsx';
import { RecordToolbar } from './record-toolbar.tsx';
import './runner-overview.css';
import { StatusOverview } from './status-overview.tsx';
import { useRecordSelection } from './use-record-selection.ts';

type Props = Pick<TestRecordPage, 'statusCounts' | 'total'> & {
  readOnly?: boolean;
  /** The current page. */
  records: readonly MilestoneTestcaseRecord[];
  page: number;
  totalPages: number;
  activeTestCaseId?: string | null;
  /** Stands beside the table. */
  detailPanel?: ReactNode;
  onPageChange: (page: number) => void;
  onOpenPage: (testCase: RecordTestCase) => void;
  onOpenPanel: (testCase: RecordTestCase) => void;
  onEditTestcases: () => void;
  /** Tells of a failure by itself; true once all are gone. */
  onDeleteSelected: (records: readonly MilestoneTestcaseRecord[]) => Promise<boolean>;
  isDeleting: boolean;
};

const rowsInSight = 12;

/** What a runner's test cases have come to, in figures and one by one. */
export function RunnerOverviewTable(props: Props) {
  const { readOnly = false, records, statusCounts, total, page, totalPages } = props;
  const { activeTestCaseId = null, detailPanel, isDeleting } = props;
  const { t } = useTranslation();
  const refusal = useReadOnlyReason(readOnly);
  const list = useRef<HTMLDivElement>(null);
  const [filter, setFilter] = useReturnState<RecordFilter>('filter', { text: '', status: null });
  const [isAsking, setIsAsking] = useState(false);
  const statusDialog = useFormDialog<ListedRecord>();
  const found = useMemo(() => findRecords(records, filter), [records, filter]);
  const selection = useRecordSelection(found);
  // The field answers a key at once, and the rows follow.
  const shownFilter = useDeferredValue(filter);
  // A page opens with the rows in sight, and those below them follow.
  const shownRecords = useDeferredValue(records, records.slice(0, rowsInSight));
  const groups = useMemo(() => groupFoundRecords(shownRecords, shownFilter), [shownRecords, shownFilter]);
  const actions = useStableActions<RecordActions>({
    onToggle: (id) => selection.toggle([id]),
    onOpenPage: props.onOpenPage,
    onOpenPanel: props.onOpenPanel,
    onChangeStatus: statusDialog.open,
  });
  // Mounted before it opens, as only then it gives the focus back.
  const changed = statusDialog.item ?? records[0];

  async function removeSelected(): Promise<void> {
    const isDone = await props.onDeleteSelected(selection.selected).catch(() => false);
    if (!isDone) return;
    selection.clear();
    setIsAsking(false);
  }

  function showPage(next: number): void {
    props.onPageChange(next);
    list.current?.scrollIntoView({ block: 'start' });
  }

  return (
    <div className="vostrel-runner-overview" data-with-panel={Boolean(detailPanel) || undefined}>
      <SharedTooltip className="vostrel-runner-overview__main">
        <StatusOverview statusCounts={statusCounts} total={total} />
        <RecordToolbar
          ref={list}
          filter={filter}
          onFilterChange={setFilter}
          selectedCount={selection.selected.length}
          onRemove={() => setIsAsking(true)}
          isRemoving={isDeleting}
          onEditTestcases={props.onEditTestcases}
          readOnly={readOnly}
        />
        {groups.map((group) => (
          <RecordGroupTable
            key={group.id}
            group={group}
            isSelected={selection.isSelected}
            onToggleAll={() => selection.toggle(group.records.map(({ id }) => id))}
            activeTestCaseId={activeTestCaseId}
            readOnly={readOnly}
            actions={actions}
          />
        ))}
        {total === 0 && (
          <EmptyState title={t('testRunners.withoutTestcases')}>
            <RefusableButton refusal={refusal} onClick={props.onEditTestcases}>
              {t('testRunners.addTestcases')}
            </RefusableButton>
          </EmptyState>
        )}
        {total > 0 && groups.length === 0 && (
          <EmptyState title={t('milestones.noSearchResults')} description={t('testRunners.adjustFilters')} />
        )}
        <PageControl totalPages={totalPages} page={page} onChange={showPage} />
      </SharedTooltip>
      {detailPanel}
      <ExclusionDialog
        opened={isAsking}
        records={selection.selected}
        isDeleting={isDeleting}
        onConfirm={() => void removeSelected()}
        onClose={() => setIsAsking(false)}
      />
      {changed && (
        <RecordStatusModal
          opened={statusDialog.opened}
          formKey={statusDialog.key}
          place={changed}
          record={changed}
          testCaseTitle={changed.testCase?.title ?? ''}
          readOnly={readOnly}
          onClose={statusDialog.close}
        />
      )}
    </div>
  );
}
