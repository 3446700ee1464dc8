/*
 * Puts three counts of a project above the schedule of its milestones. One hook supplies the
 * queries for all of it, and the milestones query feeds both its count and the schedule, so the
 * two draw on the same data. Pressing a count, or the schedule's heading, leads to a tab through
 * navigate, while a single milestone goes to onOpenMilestone.
 */
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { useDashboardCounts } from '../../core/data/projects/dashboard-counts.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './dashboard.css';
import { DashboardCount } from './dashboard-count.tsx';
import { MilestoneSchedule } from './milestone-schedule.tsx';

/** The tabs of the workspace that the dashboard leads to. */
type DashboardTarget = 'workspace' | 'cases' | 'milestones';

type Props = {
  canManage: boolean;
  project: Pick<Project, 'id'>;
  navigate: (tab: DashboardTarget) => void;
  onOpenMilestone: (milestoneId: string) => void;
};

/** What a project holds, and the schedule of its milestones. */
export function ProjectDashboard({ canManage, project, navigate, onOpenMilestone }: Props) {
  const { t } = useTranslation();
  const { designs, testCases, milestones } = useDashboardCounts(project.id);
  // Each query holds its number differently: as the data itself, as a total, or as the length of a
  // list. A null from designs becomes undefined, the one value DashboardCount takes for a missing
  // count. The milestones are counted whatever their status, so the number can be higher than what
  // the schedule shows. The literal types let tab be passed to navigate.
  const counts = [
    {
      label: t('desktopDashboard.designs'),
      query: designs,
      count: designs.data ?? undefined,
      tab: 'workspace',
    },
    { label: t('desktopWorkspace.cases'), query: testCases, count: testCases.data?.total, tab: 'cases' },
    { label: t('milestones.title'), query: milestones, count: milestones.data?.length, tab: 'milestones' },
  ] as const;
  return (
    <div className="vostrel-project-dashboard">
      <PageHeading
        title={t('desktopWorkspace.dashboard')}
        description={t('desktopWorkspace.dashboardDescription')}
      />
      <div className="vostrel-project-dashboard__counts">
        {counts.map(({ tab, ...count }) => (
          <DashboardCount key={tab} {...count} onOpen={() => navigate(tab)} />
        ))}
      </div>
      <MilestoneSchedule
        canManage={canManage}
        projectId={project.id}
        query={milestones}
        onOpenAll={() => navigate('milestones')}
        onOpenMilestone={onOpenMilestone}
      />
    </div>
  );
}
