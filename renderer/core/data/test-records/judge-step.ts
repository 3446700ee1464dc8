import type { QueryClient } from '@tanstack/react-query';
import { RequestFailure } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { cancelReads, changeRecord, editView } from '../cached-views.ts';
import { currentUserQuery } from '../current-user.ts';
import { testRecordKeys } from '../milestones/milestone-keys.ts';
import type {
  MilestoneTestcaseRecord,
  MilestoneTestcaseStepResult,
  StepResultStatus,
} from '../milestones/milestone-records.ts';
import { api } from '../service-calls.ts';
import type { StatusVersion } from '../version-tokens.ts';
import { changeSeenRecord } from '../writes/change-seen-record.ts';
import {
  findRecord,
  type RecordPlace,
  readChangedRecord,
  readKnownRecord,
  readRecord,
  recordWrites,
} from './record-place.ts';

/** A stored result or, as long as there is none, the step of the test case. */
type JudgedStep = { id?: string; testCaseStepId: string | null };

type Verdict = { status: StepResultStatus };

/** What a step's result holds as far as it is known: none before the first choice, at version 0. */
export type SeenResult = JudgedStep & Partial<Verdict> & { statusVersion: StatusVersion };

export type StepJudgement = {
  place: RecordPlace;
  seen: SeenResult;
  change: Verdict;
  /** Names the step to whoever has to be told that it wasn't stored. */
  title: string;
};

type StepResultInput = RecordPlace &
  Partial<Verdict> & {
    stepResultId?: string;
    testCaseStepId?: string;
    expectedStatusVersion: StatusVersion;
    testerId: string;
  };

export const saveStepResult = (body: StepResultInput) => api.put('/milestone-testcase-step-results', body);

export const concernsStep = (judged: JudgedStep, step: JudgedStep) =>
  judged.testCaseStepId ? judged.testCaseStepId === step.testCaseStepId : judged.id === step.id;

/** Identifies a step's result by its place, as a new one has no id yet. */
export const resultKey = (place: RecordPlace, { testCaseStepId, id }: JudgedStep) =>
  `${recordWrites(place).recordId} ${testCaseStepId ?? id}`;

/**
 * Saves how a step went, with the user as its tester. It follows earlier judgements of the same test case, and then
 * shows the stored results.
 */
export function judgeStep(client: QueryClient, { place, seen, change }: StepJudgement) {
  const { group, recordId } = recordWrites(place);
  const { projectId, testRunnerId, testCaseId } = place;

  return changeSeenRecord<Verdict, Verdict & { statusVersion?: StatusVersion }, string>(client, {
    group,
    partOf: recordId,
    recordId: resultKey(place, seen),
    seen: { status: seen.status ?? 'READY' },
    version: String(seen.statusVersion),
    change,
    read: async () => {
      const result = await readResult(client, seen, await readRecord(client, place));
      if (result) return result;
      throw new RequestFailure('The result is gone', {
        status: 404,
        data: { messageKey: 'api.error.testRecord.notFound' },
      });
    },
    fieldsOf: ({ status }) => ({ status }),
    versionOf: ({ statusVersion }) => (statusVersion === undefined ? undefined : String(statusVersion)),
    send: async (verdict, version) => {
      const { id: testerId } = await client.ensureQueryData(currentUserQuery);
      // An earlier judgement may have created the step's result.
      const stepResultId = findResult(client, place, seen)?.id ?? seen.id;
      // Without a result the service would make the record anew that somebody has removed.
      if (!stepResultId && findRecord(client, place)) await readKnownRecord(client, place);
      await saveStepResult({
        ...{ projectId, testRunnerId, testCaseId, testerId, ...verdict },
        ...(stepResultId ? { stepResultId } : { testCaseStepId: seen.testCaseStepId ?? undefined }),
        expectedStatusVersion: Number(version) as StatusVersion,
      });
      const judged = { ...change, ...verdict };
      try {
        return (await readResult(client, seen, await readChangedRecord(client, place))) ?? judged;
      } catch {
        // The judgement is stored, so it stays on screen until the results can be read again.
        if (stepResultId) showVerdict(client, place, stepResultId, judged);
        return judged;
      }
    },
  });
}

function viewOf(client: QueryClient, place: RecordPlace) {
  return testRecordKeys.stepResultsOf(findRecord(client, place)?.id ?? '', place.projectId);
}

function findResult(client: QueryClient, place: RecordPlace, judged: JudgedStep) {
  const results = client.getQueryData<MilestoneTestcaseStepResult[]>(viewOf(client, place));
  return results?.find((result) => concernsStep(judged, result));
}

/** Reads and shows the results of a record, and finds that of the step. */
async function readResult(
  client: QueryClient,
  judged: JudgedStep,
  record: MilestoneTestcaseRecord | undefined,
): Promise<MilestoneTestcaseStepResult | undefined> {
  if (!record) return undefined;
  const { id, projectId } = record;
  const results = requireData((await apiService.fetchMilestoneTestcaseStepResults(id, projectId)).data);
  const view = testRecordKeys.stepResultsOf(id, projectId);
  await cancelReads(client, view);
  client.setQueryData(view, results);
  return results.find((result) => concernsStep(judged, result));
}

function showVerdict(
  client: QueryClient,
  place: RecordPlace,
  resultId: string,
  verdict: Partial<Verdict>,
): void {
  editView<MilestoneTestcaseStepResult[]>(client, viewOf(client, place), (results) =>
    changeRecord(results, resultId, (result) => ({ ...result, ...verdict })),
  );
}
