/*
 * Joins the milestones read so far, the total count and the chosen view into one page. The switch
 * writes its state through setQuery and gets it back as `tab`, while list or board is remembered
 * by useViewMode. Both views receive the same content, and the marker at the end asks for the next
 * page when it comes into view. An error stops that reading on until a retry.
 */
import { SegmentedControl, Switch } from '@mantine/core';
import type { ReactNode } from 'react';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { useMilestones } from '../../core/data/milestones/milestones.ts';
import { describeApiError } from '../../core/errors/describe-api-error.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { MilestoneKanbanBoard } from './milestone-kanban-board.tsx';
import { MilestoneList } from './milestone-list.tsx';
import './milestones-page.css';
import { MilestonesHeader } from './milestones-header.tsx';
import { NextPage } from './next-page.tsx';
import { useMilestonePages } from './use-milestone-pages.ts';
import { useSteady } from './use-steady.ts';
import { useViewMode, viewModes } from './use-view-mode.ts';

type MilestoneGroup = 'open' | 'all' | 'completed';

type Props = {
  projectId: string;
  /** "completed" shows all, as "all" does. */
  tab: MilestoneGroup;
  setQuery: (query: { tab: MilestoneGroup; page: number }) => void;
  navigate: (path: string) => void;
  readOnly?: boolean;
  /** Stands in the page's head. */
  children?: ReactNode;
};

const block = 'vostrel-milestone-project-view';

/** What is due and how far it is, as a list or as a board. */
export function MilestonesPage(props: Props) {
  const { projectId, tab, setQuery, navigate, readOnly = false, children } = props;
  const { t, language } = useTranslation();
  const [view, setView] = useViewMode();
  // Only "open" narrows the list; "all" and "completed" both give false, and so does a switch
  // turned off, which writes "all".
  const isOpenOnly = tab === 'open';
  // Counts without regard to the open-only switch, which is how the empty label is chosen: with
  // the switch on, a total of 5, or one still unknown, gives "noOpen", and a total of 0 gives
  // "empty".
  const total = useMilestones(projectId, 1, 1);
  const pages = useMilestonePages(projectId, isOpenOnly);
  // An error and milestones can be there together, as when a later page fails: the cards then
  // stay, with the alert below them. Only an error without any data leaves the view out, so that
  // it doesn't claim there are no milestones.
  const { milestones, error, isLoading } = pages;
  // Serves the alert below the list. A failed total is read again too, because the header hides
  // its own retry button while the list has an error.
  const retry = () => {
    pages.retry();
    if (total.isError) void total.refetch();
  };
  // The caller may pass a new `navigate` on each render; this wrapper keeps one identity and calls
  // the latest, without which the memoised cards would all be drawn again.
  const openMilestone = useSteady(navigate);
  const content = { milestones, projectId, navigate: openMilestone, readOnly, isLoading };

  return (
    <div className={block}>
      <div className={`${block}__top`}>
        <MilestonesHeader
          projectId={projectId}
          total={total}
          hasListFailed={error !== null}
          navigate={navigate}
        >
          {children}
        </MilestonesHeader>
        <div className={`${block}__filter`}>
          <Switch
            label={t('milestones.openOnly')}
            checked={isOpenOnly}
            onChange={({ currentTarget }) =>
              setQuery({ tab: currentTarget.checked ? 'open' : 'all', page: 1 })
            }
          />
          <SegmentedControl
            size="xs"
            data={viewModes.map((value) => ({
              value,
              label: t(value === 'list' ? 'milestones.viewList' : 'milestones.viewKanban'),
            }))}
            value={view}
            onChange={setView}
          />
        </div>
      </div>
      {/* Another list starts at its top. */}
      <div key={`${view} ${isOpenOnly}`} className={`${block}__content`}>
        {!pages.hasNothing &&
          (view === 'kanban' ? (
            <MilestoneKanbanBoard {...content} isOpenOnly={isOpenOnly} />
          ) : (
            <MilestoneList
              {...content}
              emptyLabel={t(isOpenOnly && total.data?.total !== 0 ? 'milestones.noOpen' : 'milestones.empty')}
            />
          ))}
        {error && (
          <FailureAlert
            className={`${block}__failure`}
            title={t('common.error')}
            action={t('common.retry')}
            onAction={retry}
            isBusy={pages.isFetching}
          >
            {describeApiError(error, language).message}
          </FailureAlert>
        )}
        <NextPage isAwaited={pages.canLoadMore} isLoading={pages.isLoadingMore} onReach={pages.loadMore} />
      </div>
    </div>
  );
}
