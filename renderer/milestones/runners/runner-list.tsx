/*
 * Shows either the table of the found runners or an empty state, with the page control below in
 * both cases. It also decides where the focus goes, by handing the table the row props of the
 * focus hook.
 */
import { type ComponentProps, useRef } from 'react';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { PageControl } from '../../core/controls/page-control.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import type { TestRunner } from '../../core/data/milestones/milestone-records.ts';
import type { Paged } from '../../core/data/paged.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { RunnerTable } from './runner-table.tsx';

/**
 * The list fills in these two table props itself, so callers pass the page of records instead.
 */
type Props = Omit<ComponentProps<typeof RunnerTable>, 'runners' | 'rowProps'> & {
  page: number;
  onPageChange: (page: number) => void;
  found: Paged<TestRunner>;
};

/** A plan's runners page by page, or what to do when there are none. */
export function RunnerList({ page, onPageChange, found, ...table }: Props) {
  const { t } = useTranslation();
  // The box has a tabIndex of -1, so a script can focus it while the Tab key passes it by.
  const empty = useRef<HTMLDivElement>(null);
  // The ids go in the order of the rows. The callback is for when no row is there to take the
  // focus; the optional call does nothing while the empty state isn't drawn.
  const rowProps = useNextRow(
    found.data.map(({ id }) => id),
    () => empty.current?.focus(),
  );
  return (
    <>
      {found.data.length > 0 ? (
        <RunnerTable {...table} runners={found.data} rowProps={rowProps} />
      ) : (
        <div ref={empty} tabIndex={-1} className="vostrel-test-plan-detail__empty">
          <EmptyState title={t('testRunners.empty')} description={t('testRunners.emptyHelp')} />
        </div>
      )}
      <PageControl totalPages={found.pagination.totalPages} page={page} onChange={onPageChange} />
    </>
  );
}
