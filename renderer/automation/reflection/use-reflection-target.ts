import { useState } from 'react';
import {
  useDesktopMilestones,
  useDesktopRecordSteps,
  useDesktopRunner,
  useDesktopRunners,
  useDesktopTestPlan,
} from '../../core/data/desktop-queries.ts';
import { useCaseRecords } from '../../core/data/test-records/use-case-records.ts';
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

  const runner = useDesktopRunner(projectId, runnerId, enabled);
  const plan = useDesktopTestPlan(projectId, runner.data?.testPlanId ?? '', enabled);
  const milestones = useDesktopMilestones(projectId, milestonePage, enabled, false);
  const milestoneId = target.milestoneId || (runnerId && plan.data?.milestoneId) || '';
  const runners = useDesktopRunners(projectId, runnerPage, enabled, milestoneId);
  const records = useCaseRecords(projectId, runnerId, testCaseId, 1, enabled);
  const steps = useDesktopRecordSteps(projectId, recordId, enabled);

  return {
    target: { ...target, milestoneId },
    reads: { runner, plan, records, steps, milestones, runners },
    milestonePage,
    turnMilestones,
    runnerPage,
    turnRunners,
    chooseMilestone: (id: string) => {
      setTarget({ milestoneId: id, runnerId: '', recordId: '' });
      turnRunners(1);
    },
    chooseRunner: (id: string) => setTarget({ milestoneId, runnerId: id, recordId: '' }),
    chooseRecord: (id: string) => setTarget({ ...target, recordId: id }),
  };
}
