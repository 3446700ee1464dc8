import { Badge } from '@mantine/core';
import type { ReactNode } from 'react';
import { DetailHeader } from '../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../core/controls/pages/detail-page.tsx';
import { usePlatformName } from '../core/controls/platforms/platforms.tsx';
import type { TestPlan, TestRunner } from '../core/data/milestones/milestone-records.ts';
import { useMilestone } from '../core/data/milestones/milestones.ts';
import { useTestPlan } from '../core/data/milestones/test-plans.ts';
import { useTestRunner } from '../core/data/milestones/test-runners.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { AwaitedRecords } from './awaited-records.tsx';

type Shown = { runner: TestRunner; plan: TestPlan };

type Props = {
  projectId: string;
  milestoneId: string;
  runnerId: string;
  onBack: (plan: TestPlan) => void;
  /** Leaves the page of a runner that there isn't. */
  onLeave: () => void;
  /** The page is about a part of the runner, which has the heading. */
  isPlace?: boolean;
  /** Stands at the right of the header. */
  actions: (shown: Shown) => ReactNode;
  className?: string;
  children: (shown: Shown) => ReactNode;
};

/** A page of a runner, under a header that says where the runner belongs. */
export function RunnerFrame(props: Props) {
  const { projectId, milestoneId, runnerId, onBack, onLeave, isPlace, actions, className, children } = props;
  const { t } = useTranslation();
  const nameOf = usePlatformName();
  const runnerQuery = useTestRunner(runnerId, projectId);
  const milestoneQuery = useMilestone(milestoneId, projectId);
  const planQuery = useTestPlan(runnerQuery.data?.testPlanId ?? '', projectId);
  const [runner, milestone, plan] = [runnerQuery.data, milestoneQuery.data, planQuery.data];

  const isMisplaced = plan !== undefined && plan.milestoneId !== milestoneId;
  if (!runner || !milestone || !plan || isMisplaced)
    return (
      <AwaitedRecords
        queries={[runnerQuery, milestoneQuery, planQuery]}
        isMisplaced={isMisplaced}
        notFound="testRunners.notFound"
        onLeave={onLeave}
      />
    );
  const shown = { runner, plan };
  return (
    <DetailPage className={className}>
      <DetailHeader
        title={runner.name}
        isPlace={isPlace}
        badges={<Badge variant="light">{nameOf(plan.platform)}</Badge>}
        description={
          <>
            {plan.title} · {milestone.title}
            <br />
            {runner.description || t('common.noDescription')}
          </>
        }
        actions={actions(shown)}
        onBack={() => onBack(plan)}
      />
      {children(shown)}
    </DetailPage>
  );
}
