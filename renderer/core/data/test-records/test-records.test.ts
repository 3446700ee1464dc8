import { QueryClient } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react';
import { afterAll, expect, test, vi } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { failedWrites, forgetFailedWrites } from '../../errors/failed-writes.ts';
import { connectPage, openSession } from '../../session/page-session.fixture.tsx';
import type { MilestoneTestcaseRecord, StepResultStatus } from '../milestones/milestone-records.ts';
import type { StatusVersion } from '../version-tokens.ts';
import { untested } from './change-test-record.ts';
import type { SeenResult } from './judge-step.ts';
import { recordLookup, showStoredRecord } from './record-place.ts';
import { recordPageQuery, useMilestoneRecords, useSaveTestRecord } from './test-records.ts';
import { useSaveStepResults, useStepResults } from './use-step-results.ts';

const service = await startService();
const { control } = service;
const { testRunners, testRecords, testCaseSteps, stepResults } = control.records;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

/** A test case of the runner that nobody has begun with, as the page shows it. */
async function openRecord(index: number) {
  const runner = testRunners.where({ projectId: 'prj_dalmuri', name: 'Settings' }).first();
  const stored = testRecords.where({ testRunnerId: runner?.id }).all()[index];
  if (!stored) throw new Error('The sample has no such record');
  const { projectId, testRunnerId, testCaseId } = stored;
  const place = { projectId, testRunnerId, testCaseId };
  const { use } = openSession();
  const lookup = use(() => useMilestoneRecords(recordLookup(place)));
  const results = use(() => useStepResults(stored.id, projectId));
  await waitFor(() => expect(lookup.current.data && results.current.data).toBeDefined());
  const [seen = untested] = lookup.current.data?.data ?? [];
  const steps = testCaseSteps.where({ testCaseId }).all();
  const judging = use(() => useSaveStepResults());
  const judge = (step: number, status: StepResultStatus, seen?: SeenResult) =>
    judging.current.mutateAsync({
      place,
      title: `${step}`,
      seen: seen ?? { testCaseStepId: steps[step]?.id ?? null, statusVersion: 0 as StatusVersion },
      change: { status },
    });
  const record = () => testRecords.find(stored.id);
  const statuses = () =>
    stepResults
      .where({ recordId: stored.id })
      .all()
      .map(({ status }) => status);
  return { use, place, seen, results, judge, record, statuses };
}

test('what a tester chooses before the first answer is stored as chosen last', async () => {
  const { use, place, seen, judge, record, statuses } = await openRecord(0);
  const save = use(() => useSaveTestRecord());
  await Promise.all([
    judge(0, 'PASSED'),
    judge(0, 'FAILED'),
    judge(1, 'PASSED'),
    save.current.mutateAsync({ place, seen, change: { testerId: null } }),
  ]);
  expect(statuses().slice(0, 2)).toEqual(['FAILED', 'PASSED']);
  expect(record()).toMatchObject({ status: 'FAIL', testerId: null });
});

test('a stored record keeps the test case that it is listed with, if the answer names none', async () => {
  const { place } = await openRecord(0);
  const client = new QueryClient();
  const page = await client.fetchQuery(recordPageQuery(recordLookup(place)));
  const [record] = page.data;
  if (!record?.testCase) throw new Error('The sample has no such record');
  const answer = { ...record, status: 'FAIL' as const, testCase: null };
  showStoredRecord(client, answer as unknown as MilestoneTestcaseRecord);
  const shown = client.getQueryData(recordPageQuery(recordLookup(place)).queryKey);
  expect(shown?.data).toEqual([{ ...record, status: 'FAIL' }]);
});

test('a step that somebody else has judged unseen is not overwritten, and shows as they left it', async () => {
  const { place, results, judge, statuses } = await openRecord(1);
  await judge(0, 'PASSED');
  await waitFor(() => expect(results.current.data?.[0]?.statusVersion).toBe(1));
  const [step] = results.current.data ?? [];
  await control.as('haruto', 'PUT', '/api/milestone-testcase-step-results', {
    ...{
      ...place,
      stepResultId: step?.id,
      status: 'BLOCKED',
      expectedStatusVersion: 1,
      testerId: 'usr_haruto',
    },
  });
  await expect(judge(0, 'FAILED', step)).rejects.toThrow();
  await waitFor(() => expect(results.current.data?.[0]?.status).toBe('BLOCKED'));
  expect(statuses()[0]).toBe('BLOCKED');
});

test('a refused choice is kept until a later one takes its place', async () => {
  const { judge, statuses } = await openRecord(2);
  forgetFailedWrites();
  control.fail('PUT /api/milestone-testcase-step-results', 503, undefined, { times: 1 });
  await expect(judge(1, 'PASSED')).rejects.toThrow();
  expect(failedWrites()).toHaveLength(1);
  await judge(1, 'BLOCKED');
  expect(failedWrites()).toEqual([]);
  expect(statuses()[1]).toBe('BLOCKED');
});

test('only the refusal of a status that follows from the steps asks for a reason', async () => {
  const { use, place, judge, seen } = await openRecord(2);
  await judge(0, 'FAILED');
  const ask = vi.fn();
  const save = use(() => useSaveTestRecord({ errorFeedback: 'notification', onStepDerivedConflict: ask }));
  const pass = (comment?: string) =>
    save.current.mutateAsync({ place, seen, change: { status: 'SUCCESS', comment } });
  await expect(pass()).rejects.toThrow();
  expect(ask).toHaveBeenCalledTimes(1);
  control.fail('POST /api/milestone-testcase-records', 409, 'api.error.execution.containerConflict', {
    times: 1,
  });
  await expect(pass()).rejects.toThrow();
  expect(ask).toHaveBeenCalledTimes(1);
});

test('a status and its comment are stored once although the reply was lost, beside what a colleague has set', async () => {
  const { use, place, seen, record } = await openRecord(0);
  const judged = { ...place, testerId: 'usr_haruto', expectedUpdatedAt: seen.updatedAt };
  expect((await control.as('haruto', 'POST', '/api/milestone-testcase-records', judged)).status).toBe(200);
  const save = use(() => useSaveTestRecord());
  const fail = () =>
    save.current.mutateAsync({ place, seen, change: { status: 'PENDING', comment: 'A <b>\n& again' } });
  control.loseReply('POST /api/milestone-testcase-records', { times: 1 });
  await expect(fail()).rejects.toThrow();
  await fail();
  expect(record()).toMatchObject({ status: 'PENDING', testerId: 'usr_haruto' });
  expect(control.records.memos.where({ recordId: record()?.id }).count()).toBe(1);
});

test('a record that a colleague has removed is not made again', async () => {
  const { use, place, seen, judge, record } = await openRecord(3);
  const path = `/api/milestone-testcase-records/${record()?.id}?projectId=${place.projectId}`;
  expect((await control.as('haruto', 'DELETE', path)).status).toBe(200);
  await expect(judge(0, 'PASSED')).rejects.toThrow();
  const save = use(() => useSaveTestRecord());
  await expect(save.current.mutateAsync({ place, seen, change: { testerId: null } })).rejects.toThrow();
  expect(testRecords.where(place).count()).toBe(0);
});
