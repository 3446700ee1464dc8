/*
 * Keeps the chosen milestone, runner and record in one state and reads what the choice needs. The
 * ids form a chain: the runner's reading names a test plan, and the plan's reading names the
 * milestone when none was picked. A choice higher up empties the ids below it, so a record doesn't
 * stay selected under another runner.
 */
import { useState } from 'react';
import { milestonePageQuery } from '../../core/data/milestones/milestones.ts';
import { testPlanQuery } from '../../core/data/milestones/test-plans.ts';
import { testRunnerPageQuery, testRunnerQuery } from '../../core/data/milestones/test-runners.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { useCaseRecords } from '../../core/data/test-records/use-case-records.ts';
import { stepResultsQuery } from '../../core/data/test-records/use-step-results.ts';

export type ReflectionTarget = { milestoneId: string; runnerId: string; recordId: string };

type Options = {
  projectId: string;
  testCaseId: string;
  initial: ReflectionTarget;
  enabled: boolean;
};

/** The record that takes the result, with the milestone and the runner that lead to it. */
export function useReflectionTarget({ projectId, testCaseId, initial, enabled }: Options) {
  const [target, setTarget] = useState(initial);
  const [milestonePage, turnMilestones] = useState(1);
  const [runnerPage, turnRunners] = useState(1);
  const { runnerId, recordId } = target;

  const runner = useDesktopQuery(testRunnerQuery(runnerId, projectId), enabled);
  const plan = useDesktopQuery(testPlanQuery(runner.data?.testPlanId ?? '', projectId), enabled);
  const milestones = useDesktopQuery(milestonePageQuery(projectId, milestonePage), enabled);
  // A picked milestone wins over the one derived from the runner's plan. Without a runner nothing
  // is derived, so the result is ''.
  const milestoneId = target.milestoneId || (runnerId && plan.data?.milestoneId) || '';
  const runners = useDesktopQuery(
    testRunnerPageQuery({ projectId, milestoneId, page: runnerPage, size: 20 }),
    enabled,
  );
  const records = useCaseRecords(projectId, runnerId, testCaseId, 1, enabled);
  const steps = useDesktopQuery(stepResultsQuery(recordId, projectId), enabled);

  return {
    target: { ...target, milestoneId },
    reads: { runner, plan, records, steps, milestones, runners },
    milestonePage,
    turnMilestones,
    runnerPage,
    turnRunners,
    chooseMilestone: (id: string) => {
      setTarget({ milestoneId: id, runnerId: '', recordId: '' });
      // The runners are now those of another milestone, so the page number of the old list no
      // longer applies.
      turnRunners(1);
    },
    // Stores the derived milestone too, so that it stays put while the plan of the new runner is
    // read.
    chooseRunner: (id: string) => setTarget({ milestoneId, runnerId: id, recordId: '' }),
    chooseRecord: (id: string) => setTarget({ ...target, recordId: id }),
  };
}
