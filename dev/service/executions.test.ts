/*
 * Runs a real service and checks how a test record comes by its status: from the results of its
 * steps, from a person who overrules them with a comment, and no longer once its milestone is
 * done. Requests go in as one user through the service's control, while control.records reads
 * stored rows directly to find the ids to work with. The service starts once for the whole file,
 * so what the first test writes is still there in the second.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from './service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

const projectId = 'prj_dalmuri';
/**
 * Adds the project to the query of every request: a path without a query gets ?projectId=, and one
 * that already has ?testRunnerId= gets &projectId=.
 */
const send = (method: string, path: string, body?: object) =>
  service.control.as(
    'seoyeon',
    method,
    `${path}${path.includes('?') ? '&' : '?'}projectId=${projectId}`,
    body,
  );

test('a record follows its steps until somebody says why not', async () => {
  const runner = service.control.records.testRunners.where({ projectId, name: 'Settings' }).first();
  const records = `/api/milestone-testcase-records?testRunnerId=${runner?.id}`;
  const record = async () => (await send('GET', records)).data.data[0];
  const { id, testRunnerId, testCaseId } = await record();
  const place = { projectId, testRunnerId, testCaseId };
  const [first, ...others] = (await send('GET', `/api/testcases/${testCaseId}`)).data.steps;

  const results = '/api/milestone-testcase-step-results';
  // Version 0 fits a step that nobody has judged yet. Sending the same body twice therefore works
  // once and then conflicts, because the first write has moved the step's version on.
  const judgement = { ...place, status: 'PASSED', expectedStatusVersion: 0, testerId: 'usr_haruto' };
  const judgeFirst = () => send('PUT', results, { ...judgement, testCaseStepId: first.id });
  expect((await judgeFirst()).status).toBe(200);
  expect((await judgeFirst()).messageKey).toBe('api.error.testRecord.stepVersionConflict');
  expect((await record()).status).toBe('PENDING');
  for (const { id: testCaseStepId } of others) await send('PUT', results, { ...judgement, testCaseStepId });
  const passed = await record();
  expect(passed).toMatchObject({ status: 'SUCCESS', statusVersion: 1 });

  // The refused attempt leaves updatedAt as it was, so the same value still fits when the request
  // is repeated with a comment.
  const overruled = { ...place, status: 'FAIL', expectedUpdatedAt: passed.updatedAt };
  const refusal = await send('POST', '/api/milestone-testcase-records', overruled);
  expect(refusal.messageKey).toBe('api.error.testRecord.statusDerived');
  await send('POST', '/api/milestone-testcase-records', { ...overruled, comment: 'Only with <large> text' });
  expect((await record()).status).toBe('FAIL');
  const memos = await send('GET', `/api/milestone-testcase-memos?recordId=${id}`);
  expect(memos.data.data[0].contentHTML).toBe('<p>Only with &lt;large&gt; text</p>');
});

test('a completed milestone keeps an archive and takes no more results', async () => {
  const complete = { status: 'DONE', expectedStatus: 'TESTING', statusReason: '' };
  const { data: milestone } = await send('PATCH', '/api/milestones/mil_beds', complete);
  const archive = await send(
    'GET',
    `/api/projects/${projectId}/flow-chart-snapshots/${milestone.flowChartSnapshotId}`,
  );
  const payment = archive.data.designs.find((design: { title: string }) => design.title === '결제');
  expect(payment.testCases).toContainEqual(
    expect.objectContaining({ runnerName: '결제', resultStatus: 'FAIL' }),
  );

  const record = service.control.records.testRecords.where({ milestoneId: milestone.id }).first();
  // The record's current updatedAt goes along, so a stale version can't be the reason for the
  // refusal and only the completed milestone is left.
  const { testRunnerId, testCaseId, updatedAt: expectedUpdatedAt } = record ?? {};
  const late = { testRunnerId, testCaseId, expectedUpdatedAt, status: 'FAIL', comment: 'Too late' };
  const reply = await send('POST', '/api/milestone-testcase-records', { projectId, ...late });
  expect(reply.messageKey).toBe('api.error.testRecord.milestoneCompleted');
});
