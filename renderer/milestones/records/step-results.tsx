/*
 * Lists the steps of a test case with their results and lets each be judged. The results are
 * loaded by the record's id, shownSteps chooses between them and the test case's steps, and a
 * pending choice is laid over the stored status until it is no longer pending.
 */
import { Text, Title } from '@mantine/core';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { MilestoneTestcaseRecord } from '../../core/data/milestones/milestone-records.ts';
import type { TestCaseDetail } from '../../core/data/test-cases/test-case-records.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import { useStepResults } from '../../core/data/test-records/use-step-results.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { type ShownStep, shownSteps } from './shown-steps.ts';
import { StepResultCard } from './step-result-card.tsx';
import './test-record.css';
import { useStepJudging } from './use-step-judging.ts';

type Props = {
  place: RecordPlace;
  record: MilestoneTestcaseRecord | undefined;
  testCase: TestCaseDetail;
  readOnly: boolean;
  navigate: (path: string) => void;
};

export function StepResults({ place, record, testCase, readOnly, navigate }: Props) {
  const { t } = useTranslation();
  const results = useStepResults(record?.id ?? '', place.projectId);
  const { judge, pendingStatus } = useStepJudging(place);
  // Without knowing the results, the test case's steps would pass for untested ones.
  const shown = record && !results.data ? undefined : shownSteps(results.data ?? [], testCase.steps);
  // For step index 1 this gives 'Login · 2 · Enter name', or 'Login · 2' if the step has no title.
  const titleOf = (step: ShownStep, index: number) =>
    [testCase.title, index + 1, step.title].filter(Boolean).join(' · ');
  return (
    <section className="vostrel-test-record__section">
      <Title order={3} size="h5">
        {t('milestones.stepResults')}
      </Title>
      <QueryStateView query={results} enabled={record !== undefined} />
      {shown?.length === 0 && (
        <Text size="sm" c="dimmed">
          {t('testcases.steps.empty')}
        </Text>
      )}
      <ol className="vostrel-test-record__steps">
        {shown?.map((step, index) => {
          const chosen = pendingStatus(step);
          // The key prefers testCaseStepId because it stays the same when a step of the test case
          // gives way to its result. The card then isn't mounted anew after the first judgement.
          return (
            <StepResultCard
              key={step.testCaseStepId ?? step.id}
              projectId={place.projectId}
              navigate={navigate}
              idx={index}
              step={{ ...step, status: chosen ?? step.status }}
              onUpdateStatus={(status) => judge(step, titleOf(step, index), status)}
              isUpdating={chosen !== undefined}
              readOnly={readOnly}
            />
          );
        })}
      </ol>
    </section>
  );
}
