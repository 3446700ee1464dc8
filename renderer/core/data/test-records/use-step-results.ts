import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { translate } from '../../errors/translate.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { StepResultStatus } from '../milestones/milestone-records.ts';
import { usePendingVariables } from '../pending-variables.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { concernsStep, judgeStep, resultKey, type StepJudgement } from './judge-step.ts';
import type { RecordPlace } from './record-place.ts';
import { STATUS_MESSAGE_KEYS } from './record-status.ts';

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

const nameOf = (status: unknown): string =>
  translate(STATUS_MESSAGE_KEYS[status as StepResultStatus], String(status));

/** Saves how steps went; those chosen in quick succession follow each other, and one that fails stays in a notice. */
export function useSaveStepResults() {
  const client = useQueryClient();
  return useKeptWrite({
    mutationKey: testRecordKeys.stepJudgements,
    mutationFn: (judgement: StepJudgement) => judgeStep(client, judgement),
    what: ({ title, change }) => `${title} · ${nameOf(change.status)}`,
    nameOf,
    choiceOf: ({ place, seen }) => resultKey(place, seen),
    // The tester has gone on to the next step, and a dialog would take the keys that are meant for it.
    holdsText: true,
    onSuccess: () => {
      if (client.isMutating({ mutationKey: testRecordKeys.stepJudgements }) === 1)
        void invalidate(client, testRecordKeys.stepResults, testRecordKeys.lists);
    },
    onError: () => void invalidate(client, testRecordKeys.stepResults, testRecordKeys.all),
  });
}

/** What was chosen last for the steps of a test case, until that is stored or refused. */
export function usePendingJudgements({ testRunnerId, testCaseId }: RecordPlace) {
  const pending = usePendingVariables<StepJudgement>(testRecordKeys.stepJudgements).filter(
    ({ place }) => place.testRunnerId === testRunnerId && place.testCaseId === testCaseId,
  );
  return (step: Parameters<typeof concernsStep>[1]) =>
    pending.findLast(({ seen }) => concernsStep(seen, step))?.change.status;
}
