import type { QueryClient } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { cancelReads, changeRecord, editView } from '../cached-views.ts';
import { currentUserQuery } from '../current-user.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type { MilestoneTestcaseStepResult, StepResultStatus } from '../milestones/milestone-records.ts';
import { api } from '../service-calls.ts';
import type { StatusVersion } from '../version-tokens.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from '../writes/own-versions.ts';
import { takeTurn } from '../writes/turns.ts';
import { findRecord, type RecordPlace, readChangedRecord, recordWrites } from './record-place.ts';

/** Names the stored result or, as long as there is none, the step of the test case. */
type JudgedStep = { stepResultId?: string; testCaseStepId?: string };

export type StepJudgement = RecordPlace &
  JudgedStep & {
    status: StepResultStatus;
    /** 0 for a step without a result. */
    expectedStatusVersion: StatusVersion;
  };

export const saveStepResult = (body: StepJudgement & { testerId: string }) =>
  api.put('/milestone-testcase-step-results', body);

export const concernsStep = (
  { stepResultId, testCaseStepId }: JudgedStep,
  step: { id?: string; testCaseStepId: string | null },
) => (stepResultId ? stepResultId === step.id : testCaseStepId === step.testCaseStepId);

/**
 * Saves how a step went, with the user as its tester. It follows earlier judgements of the same test case, and then
 * shows the stored results.
 */
export function judgeStep(client: QueryClient, judgement: StepJudgement): Promise<void> {
  const askedAt = ownWriteCount();
  const { stepResultId, testCaseStepId, expectedStatusVersion, ...verdict } = judgement;
  const seen = String(expectedStatusVersion);

  return takeTurn(client, recordWrites(judgement), async () => {
    // An earlier judgement may have created the step's result.
    const known = findResult(client, judgement);
    const from = known
      ? versionAfterOwnWrites(client, known.id, { seen, fields: ['status'], askedAt })
      : seen;
    const { id: testerId } = await client.ensureQueryData(currentUserQuery);
    await saveStepResult({
      ...verdict,
      testerId,
      ...(known ? { stepResultId: known.id } : { stepResultId, testCaseStepId }),
      expectedStatusVersion: Number(from) as StatusVersion,
    });
    try {
      await readResults(client, judgement);
      const result = findResult(client, judgement);
      const version = result && String(result.statusVersion);
      if (version) noteOwnVersion(client, result.id, version, { from, fields: ['status'] });
    } catch {
      // The judgement is stored, so it stays on screen until the results can be read again.
      if (known) showStatus(client, judgement, known.id);
    }
  });
}

function viewOf(client: QueryClient, place: RecordPlace) {
  return testRecordKeys.stepResultsOf(findRecord(client, place)?.id ?? '', place.projectId);
}

function findResult(client: QueryClient, judged: StepJudgement): MilestoneTestcaseStepResult | undefined {
  const results = client.getQueryData<MilestoneTestcaseStepResult[]>(viewOf(client, judged));
  return results?.find((result) => concernsStep(judged, result));
}

async function readResults(client: QueryClient, place: RecordPlace): Promise<void> {
  const record = await readChangedRecord(client, place);
  if (!record) return;
  const { data } = await apiService.fetchMilestoneTestcaseStepResults(record.id, place.projectId);
  const view = testRecordKeys.stepResultsOf(record.id, place.projectId);
  await cancelReads(client, view);
  client.setQueryData(view, requireData(data));
}

function showStatus(client: QueryClient, judgement: StepJudgement, resultId: string): void {
  const { status } = judgement;
  editView<MilestoneTestcaseStepResult[]>(client, viewOf(client, judgement), (results) =>
    changeRecord(results, resultId, (result) => ({ ...result, status })),
  );
}
