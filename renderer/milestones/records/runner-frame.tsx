/*
 * Loads a runner, its milestone and its test plan, and calls the caller's render functions with
 * the runner and plan once all three have data. The plan's id comes from the loaded runner, so
 * that query has to wait for the first one. Until then a loading or error view stands in. A 404,
 * or a plan that belongs to another milestone, ends in a message whose button calls onLeave.
 */
import { Badge, Button, Stack, Title } from '@mantine/core';
import { isAxiosError } from 'axios';
import type { ReactNode } from 'react';
import { DetailHeader } from '../../core/controls/detail-header.tsx';
import { DetailPage } from '../../core/controls/detail-page.tsx';
import { WorkspaceStateView } from '../../core/controls/workspace-state-view.tsx';
import type { TestPlan, TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useMilestone } from '../../core/data/milestones/milestones.ts';
import { useTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useTestRunner } from '../../core/data/milestones/test-runners.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Shown = { runner: TestRunner; plan: TestPlan };

type Props = {
  projectId: string;
  milestoneId: string;
  runnerId: string;
  onBack: (plan: TestPlan) => void;
  /** Leaves the page of a runner that there isn't. */
  onLeave: () => void;
  /** Stands at the right of the header. */
  actions: (shown: Shown) => ReactNode;
  className?: string;
  children: (shown: Shown) => ReactNode;
};

/** A page of a runner, under a header that says where the runner belongs. */
export function RunnerFrame(props: Props) {
  const { projectId, milestoneId, runnerId, onBack, onLeave, actions, className, children } = props;
  const { t } = useTranslation();
  const runnerQuery = useTestRunner(runnerId, projectId);
  const milestoneQuery = useMilestone(milestoneId, projectId);
  const planQuery = useTestPlan(runnerQuery.data?.testPlanId ?? '', projectId);
  // The order decides which failure counts: with a 500 for the runner and a 404 for the milestone,
  // the 500 is found first and the error view shows instead of the not-found message.
  const queries = [runnerQuery, milestoneQuery, planQuery];
  const [runner, milestone, plan] = [runnerQuery.data, milestoneQuery.data, planQuery.data];
  // A query that still has data is passed over, so a failed refetch doesn't take the page away.
  const failure = queries.find(({ data, failureReason }) => failureReason && !data)?.failureReason;

  // An address may also name a milestone that the runner doesn't belong to.
  if (isNotFound(failure) || (plan && plan.milestoneId !== milestoneId))
    return (
      <Stack align="center" p="xl">
        <Title order={2} size="h4">
          {t('testRunners.notFound')}
        </Title>
        <Button variant="default" onClick={onLeave}>
          {t('common.back')}
        </Button>
      </Stack>
    );
  if (!runner || !milestone || !plan) {
    const retry = () => {
      // A refetch would run even a disabled query, so those that aren't enabled are left out.
      for (const query of queries) if (query.isEnabled) void query.refetch();
    };
    return (
      <WorkspaceStateView
        loading={!failure}
        error={failure}
        retry={retry}
        isRetrying={queries.some((query) => query.isFetching)}
      />
    );
  }
  const shown = { runner, plan };
  return (
    <DetailPage className={className}>
      <DetailHeader
        title={runner.name}
        badges={<Badge variant="light">{plan.platform || 'RUN'}</Badge>}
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

/**
 * Without a response, as when the network fails, the status is undefined and this is false.
 */
const isNotFound = (failure: unknown) => isAxiosError(failure) && failure.response?.status === 404;
