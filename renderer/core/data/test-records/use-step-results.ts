import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import { usePendingVariables } from '../pending-variables.ts';
import { concernsStep, judgeStep, type StepJudgement } from './judge-step.ts';
import type { RecordPlace } from './record-place.ts';

/** Read again whenever a screen shows them, as several testers may work on one record. */
export const stepResultsQuery = (recordId: string, projectId: string) =>
  queryOptions({
    queryKey: testRecordKeys.stepResultsOf(recordId, projectId),
    queryFn: async () =>
      requireData((await apiService.fetchMilestoneTestcaseStepResults(recordId, projectId)).data),
    enabled: Boolean(recordId && projectId),
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  });

export const useStepResults = (recordId: string, projectId: string) =>
  useQuery(stepResultsQuery(recordId, projectId));

/** Saves how steps went; those chosen in quick succession follow each other. */
export function useSaveStepResults() {
  const client = useQueryClient();
  const refresh = () => void invalidate(client, testRecordKeys.stepResults, testRecordKeys.all);
  return useMutation({
    mutationKey: testRecordKeys.stepJudgements,
    mutationFn: (judgement: StepJudgement) => judgeStep(client, judgement),
    onSuccess: () => {
      if (client.isMutating({ mutationKey: testRecordKeys.stepJudgements }) === 1) refresh();
    },
    onError: (error) => {
      refresh();
      showApiErrorModal(error);
    },
  });
}

/** What was chosen last for the steps of a test case, until that is stored or refused. */
export function usePendingJudgements({ testRunnerId, testCaseId }: RecordPlace) {
  const pending = usePendingVariables<StepJudgement>(testRecordKeys.stepJudgements).filter(
    (judgement) => judgement.testRunnerId === testRunnerId && judgement.testCaseId === testCaseId,
  );
  return (step: Parameters<typeof concernsStep>[1]) =>
    pending.findLast((judgement) => concernsStep(judgement, step))?.status;
}
