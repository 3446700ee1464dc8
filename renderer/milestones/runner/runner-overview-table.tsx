/*
 * Puts together the toolbar, the list of records, the search progress and the dialogs of a runner.
 * The filter and the current page go into useSearchedRecords; what comes back is filtered by
 * findRecords, grouped into sections and drawn by RecordList. Selection, removal and status
 * changes all work on that found list, so they follow the filter. Handlers pass through
 * useStableActions, because the memoized list and rows would otherwise be drawn again with every
 * key in the search field.
 */
import { type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { announce } from '../../core/controls/news/announce.ts';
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
  groupRecords,
  isFiltering,
  type ListedRecord,
  type RecordFilter,
  type RecordTestCase,
} from './found-records.ts';
import { RecordList } from './record-list.tsx';
import type { RecordActions } from './record-row.tsx';
import { RecordToolbar } from './record-toolbar.tsx';
import './runner-overview.css';
import { SearchProgress } from './search-progress.tsx';
import { StatusOverview } from './status-overview.tsx';
import { useRecordSelection } from './use-record-selection.ts';
import { useRowAfterRemoval } from './use-row-after-removal.ts';
import { useSearchedRecords } from './use-searched-records.ts';

/**
 * An undefined total is not the same as 0: only 0 brings up the empty state for a runner without
 * test cases.
 */
type Props = Pick<TestRecordPage, 'statusCounts' | 'total'> & {
  readOnly?: boolean;
  projectId: string;
  runnerId: string;
  /** The current page. */
  records: readonly MilestoneTestcaseRecord[];
  page: number;
  totalPages: number;
  /**
   * Id of the test case whose row is marked; left out, it becomes null.
   */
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

/** What a runner's test cases have come to, in figures and one by one. */
export function RunnerOverviewTable(props: Props) {
  const { readOnly = false, projectId, runnerId, records, statusCounts, total, page, totalPages } = props;
  const { activeTestCaseId = null, detailPanel, isDeleting } = props;
  const { t } = useTranslation();
  const refusal = useReadOnlyReason(readOnly);
  // Attached to the toolbar and not to the records, so that scrolling here keeps the search field
  // in view.
  const list = useRef<HTMLDivElement>(null);
  const [filter, setFilter] = useReturnState<RecordFilter>('filter', { text: '', status: null });
  const [isAsking, setIsAsking] = useState(false);
  const statusDialog = useFormDialog<ListedRecord>('status dialog of a runner');
  // The field answers a key at once, and the rows follow.
  const shownFilter = useDeferredValue(filter);
  // Taken from the filter as typed, not from the deferred one, so that the search and its progress
  // line start with the first letter, before the rows have caught up.
  const isSearching = isFiltering(filter);
  const search = useSearchedRecords({ projectId, runnerId, records, totalPages, isSearching });
  // While the deferred filter lags behind, both inputs are unchanged and the same array is
  // returned. The groups then keep their identity too, which lets RecordList skip the drawing for
  // the key itself.
  const found = useMemo(() => findRecords(search.records, shownFilter), [search.records, shownFilter]);
  const groups = useMemo(() => groupRecords(found), [found]);
  // Built on the found records, which with a filter set can differ from those of the current page.
  const selection = useRecordSelection(found);
  const main = useRef<HTMLDivElement>(null);
  const afterRemoval = useRowAfterRemoval(main);
  // The handlers given here are new functions at each drawing; passed on directly they would
  // defeat the memo of the rows.
  const actions = useStableActions<RecordActions>({
    // A row toggles one record, but toggle takes a list, as a section's head passes all of its ids
    // at once.
    onToggle: (id) => selection.toggle([id]),
    onOpenPage: props.onOpenPage,
    onOpenPanel: props.onOpenPanel,
    onChangeStatus: statusDialog.open,
  });
  const { onToggleAll, onLeftEmpty } = useStableActions({
    onToggleAll: selection.toggle,
    // The first input of the toolbar is the search field, which remains when no row is left to
    // hold the focus.
    onLeftEmpty: () => list.current?.querySelector('input')?.focus(),
  });
  // Mounted before it opens, as only then it gives the focus back.
  const changed = statusDialog.item ?? records[0];

  async function removeSelected(): Promise<void> {
    // Held in a constant across the await, so that the count and the followed rows are those that
    // were sent for removal, even if the selection changes meanwhile.
    const { selected } = selection;
    // A rejection counts as not done. The function then stops, and the dialog stays open with the
    // selection intact for another try.
    const isDone = await props.onDeleteSelected(selected).catch(() => false);
    if (!isDone) return;
    // Here found is still the list from the drawing in which removal was confirmed, so it contains
    // the removed records and their places among the others.
    afterRemoval.follow(found, selected);
    announce(t('testRunners.excludedCount', { count: selected.length }));
    selection.clear();
    setIsAsking(false);
  }

  // The page control stands below the rows, so after a turn the view goes back up to the toolbar;
  // otherwise the new page would be met at its end.
  function showPage(next: number): void {
    props.onPageChange(next);
    list.current?.scrollIntoView({ block: 'start' });
  }

  // With a filter set the page control goes away and the progress line appears. That line counts
  // as complete only when filter and shownFilter are the same object: just after a key, foundCount
  // still belongs to the previous text and must not be given out as the result. The message for no
  // results waits for search.isComplete, so it doesn't show while records are still being fetched.
  return (
    <div ref={main} className="vostrel-runner-overview" data-with-panel={Boolean(detailPanel) || undefined}>
      <SharedTooltip className="vostrel-runner-overview__main">
        {statusCounts && <StatusOverview statusCounts={statusCounts} />}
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
        {isSearching && total !== 0 && (
          <SearchProgress
            query={search.query}
            isComplete={search.isComplete && filter === shownFilter}
            foundCount={found.length}
            total={total}
          />
        )}
        <RecordList
          groups={groups}
          onLeftEmpty={onLeftEmpty}
          isSelected={selection.isSelected}
          onToggle={onToggleAll}
          activeTestCaseId={activeTestCaseId}
          awaitedId={afterRemoval.awaitedId}
          readOnly={readOnly}
          actions={actions}
        />
        {total === 0 && (
          <EmptyState title={t('testRunners.withoutTestcases')}>
            <RefusableButton refusal={refusal} onClick={props.onEditTestcases}>
              {t('testRunners.addTestcases')}
            </RefusableButton>
          </EmptyState>
        )}
        {total !== 0 && groups.length === 0 && search.isComplete && (
          <EmptyState title={t('milestones.noSearchResults')} description={t('testRunners.adjustFilters')} />
        )}
        {!isSearching && <PageControl totalPages={totalPages} page={page} onChange={showPage} />}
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
