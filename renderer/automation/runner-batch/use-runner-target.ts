import { useState } from 'react';
import { milestonePageQuery } from '../../core/data/milestones/milestones.ts';
import { testPlanPageQuery } from '../../core/data/milestones/test-plans.ts';
import { testRunnerPageQuery } from '../../core/data/milestones/test-runners.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { useCaseRecords } from '../../core/data/test-records/use-case-records.ts';

/** What leads to a record; each list depends on the choice before it. */
export const targetSteps = ['milestone', 'plan', 'runner', 'record'] as const;
export type TargetStep = (typeof targetSteps)[number];
type Choice = { id: string; page: number };

const undecided: Choice = { id: '', page: 1 };

type Options = {
  projectId: string;
  testCaseId: string;
  platform: 'ANDROID' | 'IOS' | undefined;
  enabled: boolean;
};

/** The choices from an open milestone to a runner's record of a test case, and what each has to offer. */
export function useRunnerTarget({ projectId, testCaseId, platform, enabled }: Options) {
  const [choices, setChoices] = useState<Record<TargetStep, Choice>>({
    milestone: undecided,
    plan: undecided,
    runner: undecided,
    record: undecided,
  });
  const { milestone, plan, runner, record } = choices;

  const milestones = useDesktopQuery(
    milestonePageQuery(projectId, milestone.page, 20, { group: 'open' }),
    enabled,
  );
  const plans = useDesktopQuery(testPlanPageQuery(milestone.id, projectId, plan.page), enabled);
  const runners = useDesktopQuery(
    testRunnerPageQuery({ projectId, testPlanId: plan.id, page: runner.page, size: 20 }),
    enabled,
  );
  const records = useCaseRecords(projectId, runner.id, testCaseId, record.page, enabled);

  const offers = {
    milestone: milestones.data?.data.filter(
      (found) => found.projectId === projectId && found.status !== 'DONE' && found.status !== 'DROP',
    ),
    plan: plans.data?.data.filter(
      (found) => found.milestoneId === milestone.id && found.platform === platform,
    ),
    runner: runners.data?.data.filter((found) => found.testPlanId === plan.id),
    record: records.data?.data.filter(
      (found) => found.testRunnerId === runner.id && found.testCaseId === testCaseId,
    ),
  };
  /** The first choice that is still to be made, or to be made again. */
  const open = targetSteps.find((step) => !offers[step]?.some(({ id }) => id === choices[step].id));

  return {
    choices,
    lists: { milestone: milestones, plan: plans, runner: runners, record: records },
    offers,
    open,
    /** A new choice resets the ones after it. */
    choose: (step: TargetStep, id: string) => {
      const next = targetSteps.slice(targetSteps.indexOf(step) + 1).map((later) => [later, undecided]);
      setChoices({ ...choices, [step]: { ...choices[step], id }, ...Object.fromEntries(next) });
    },
    turn: (step: TargetStep, page: number) => setChoices({ ...choices, [step]: { ...choices[step], page } }),
  };
}
