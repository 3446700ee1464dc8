/*
 * Shows the open milestones of a project in one of two views and holds the dates for creating a
 * new one. The query's milestones are narrowed to the open ones once, and both views get that same
 * list. A drag in the calendar or the button of the empty state sets the dates, which go to the
 * create dialog; closing it clears them. Without canManage neither way is offered and the dialog
 * is disabled.
 */
import { Button, SegmentedControl, Title, UnstyledButton } from '@mantine/core';
import { IconChevronRight } from '@tabler/icons-react';
import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { Milestone } from '../../core/data/milestones/milestone-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { MilestoneCreateDialog } from '../../milestones/milestone-create-dialog.tsx';
import { DashboardMilestones } from './dashboard-milestones.tsx';
import { MilestoneCalendar } from './milestone-calendar.tsx';
import { openMilestonesOf } from './open-milestones.ts';
import type { DayRange } from './use-day-selection.ts';

type Props = {
  /**
   * Governs creating only; opening milestones works without it.
   */
  canManage: boolean;
  projectId: string;
  /** Every milestone of the project. */
  query: UseQueryResult<Milestone[]>;
  /**
   * Called from the section's heading, which is a button.
   */
  onOpenAll: () => void;
  onOpenMilestone: (milestoneId: string) => void;
};

/**
 * Each value also completes the name of its translation, so a new view needs a label as well as a
 * branch below.
 */
const views = ['calendar', 'list'] as const;
/**
 * For the create button, where no days were picked. It is an object so that it differs from
 * undefined, which stands for no new milestone.
 */
const noDays: DayRange = { startDate: '', endDate: '' };

/** The open milestones as a calendar or as a list, and the way to a new one. */
export function MilestoneSchedule(props: Props) {
  const { canManage, projectId, query, onOpenMilestone } = props;
  const isOnline = useOnlineStatus();
  const { t } = useTranslation();
  // Plain component state, so the calendar is back after the section has been unmounted.
  const [view, setView] = useState<string>('calendar');
  // Both the dragged range and noDays end up here, so the dialog has a single source for its
  // dates.
  const [newDates, setNewDates] = useKeptPlace<DayRange | undefined>('dates of a new milestone', undefined);
  // The list is empty while loading as well, which is why the empty state below also asks for
  // query.data. Without that check it would claim there is no schedule before the answer arrives.
  const milestones = openMilestonesOf(query.data ?? []);

  // The views depend on data alone, so data kept after a failed refetch stays visible beneath the
  // query's state. With no open milestones the calendar still appears under the empty state, and
  // its days can be dragged across by those who can manage.
  return (
    <section className="vostrel-project-dashboard__schedule" data-view={view}>
      <header className="vostrel-project-dashboard__schedule-header">
        <UnstyledButton
          className="vostrel-project-dashboard__schedule-link"
          aria-label={`${t('desktopDashboard.schedule')} · ${t('desktopDashboard.viewAll')}`}
          onClick={props.onOpenAll}
        >
          <Title order={3} size="h5">
            {t('desktopDashboard.schedule')}
          </Title>
          <IconChevronRight size={16} aria-hidden />
        </UnstyledButton>
        <SegmentedControl
          size="xs"
          aria-label={t('desktopDashboard.scheduleView')}
          data={views.map((value) => ({ value, label: t(`desktopDashboard.${value}`) }))}
          value={view}
          onChange={setView}
        />
      </header>
      <QueryStateView query={query} enabled={isOnline} />
      {query.data && milestones.length === 0 && (
        <EmptyState
          title={t('desktopDashboard.noSchedule')}
          description={canManage ? t('milestones.emptyHelp') : undefined}
        >
          {canManage && <Button onClick={() => setNewDates(noDays)}>{t('milestones.create')}</Button>}
        </EmptyState>
      )}
      {query.data && view === 'calendar' && (
        <MilestoneCalendar
          milestones={milestones}
          onOpen={onOpenMilestone}
          onSelectDates={canManage ? setNewDates : undefined}
        />
      )}
      {query.data && view === 'list' && (
        <DashboardMilestones projectId={projectId} milestones={milestones} onOpen={onOpenMilestone} />
      )}
      <MilestoneCreateDialog
        projectId={projectId}
        dates={newDates}
        disabled={!canManage}
        onClose={() => setNewDates(undefined)}
      />
    </section>
  );
}
