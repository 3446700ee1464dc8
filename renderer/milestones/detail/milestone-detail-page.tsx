/*
 * Loads one milestone and lays out its header, statistics, plans and history. Until the milestone
 * is there, it shows either a failure with a way back to the list or placeholders. The sections
 * below the header get ids or the loaded milestone and show their own loading and failures where
 * they read more.
 */
import { Skeleton } from '@mantine/core';
import { DetailPage } from '../../core/controls/pages/detail-page.tsx';
import { useMilestone } from '../../core/data/milestones/milestones.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { AwaitedRecords } from '../awaited-records.tsx';
import { milestonesPath } from '../milestone-paths.ts';
import { MilestoneTestPlansSection } from '../plans/milestone-test-plans-section.tsx';
import { useMilestoneRefusal } from '../use-milestone-refusal.ts';
import { MilestoneDetailHeader } from './milestone-detail-header.tsx';
import { MilestoneHistoryTable } from './milestone-history-table.tsx';
import { MilestoneStatistics } from './milestone-statistics.tsx';

type Props = {
  projectId: string;
  milestoneId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
};

const block = 'vostrel-milestone-detail';

/** One milestone: how its tests stand, its plans, and how it came to its status. */
export function MilestoneDetailPage({ projectId, milestoneId, navigate }: Props) {
  const query = useMilestone(milestoneId, projectId);
  // React Query sets failureReason from the first failed try, so a failure can show while further
  // tries still run.
  const { data: milestone, failureReason } = query;
  // Permission alone makes the form read-only; the refusal is the text that explains a blocked
  // button.
  const { canManage } = useProjectPermission(projectId);
  const refusal = useMilestoneRefusal(projectId);
  const toMilestones = () => navigate(milestonesPath(projectId));

  // Data is checked before failure: when a later reload fails, the milestone already loaded stays
  // on the page.
  if (!milestone) {
    if (failureReason)
      return (
        <AwaitedRecords
          queries={[query]}
          isMisplaced={false}
          notFound="milestones.notFound"
          onLeave={toMilestones}
        />
      );
    return (
      <DetailPage className={block}>
        {[74, 214, 108].map((height) => (
          <Skeleton key={height} height={height} aria-busy="true" />
        ))}
      </DetailPage>
    );
  }
  return (
    <DetailPage className={block}>
      <MilestoneDetailHeader
        milestone={milestone}
        readOnly={!canManage}
        readOnlyReason={refusal}
        onBack={toMilestones}
      />
      <MilestoneStatistics milestone={milestone} />
      <MilestoneTestPlansSection
        navigate={navigate}
        projectId={projectId}
        milestoneId={milestoneId}
        milestoneStatus={milestone.status}
      />
      <MilestoneHistoryTable projectId={projectId} milestoneId={milestoneId} />
    </DetailPage>
  );
}
