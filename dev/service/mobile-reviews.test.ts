import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  FailureAnalysisPreview,
  FailureAnalysisRecord,
} from '../../renderer/core/data/failure-analysis/failure-analysis-records.ts';
import { projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

const ask = (method: string, path: string, body?: object) =>
  service.control.as('seoyeon', method, `/api/${path}`, body && { projectId, ...body });

/** The sample's run that failed, with its only attempt. */
function failedRun() {
  const { records } = service.control;
  const attempt = records.runAttempts.where({ verdict: 'FAILED', attemptNumber: 1 }).all().at(-1);
  const run = records.mobileRuns.find(attempt?.runId);
  const version = records.scenarioVersions.find(run?.scenarioVersionId);
  return { runId: run?.id ?? '', attemptId: attempt?.id ?? '', testCaseId: version?.testCaseId ?? '' };
}

test('a result is taken over once a person has seen what it changes', async () => {
  const { runId, attemptId, testCaseId } = failedRun();
  const record = service.control.records.testRecords.where({ testCaseId }).first();
  const target = { attemptId, testRunnerId: record?.testRunnerId, testCaseRecordId: record?.id };
  const path = `mobile-automation/runs/${runId}/reflect-result`;
  const preview = async () =>
    (await ask('GET', `${path}?${new URLSearchParams(target as Record<string, string>)}`)).data;
  const seen = await preview();
  expect(seen).toMatchObject({ previousStatus: 'PENDING', newStatus: 'FAIL', canApply: true });
  expect(seen.steps.map((step: { newStatus: string }) => step.newStatus)).toEqual(['PASSED', 'FAILED']);

  const { reviewHash, expectedRecordStatusVersion, expectedStepStatusVersions } = seen;
  const versions = { expectedRecordStatusVersion, expectedStepStatusVersions };
  const apply = () => ask('POST', path, { ...target, expectedReviewHash: reviewHash, ...versions });
  expect((await apply()).data.newStatus).toBe('FAIL');
  expect((await apply()).messageKey).toBe('api.error.testRecord.stepVersionConflict');
  const { reflections } = (await ask('GET', `mobile-automation/runs/${runId}`)).data;
  expect(reflections).toMatchObject([
    { previousStatus: 'PENDING', newStatus: 'FAIL', actorId: 'usr_seoyeon' },
  ]);
});

test('a model explains a failure after a while, and for a month', async () => {
  const { runId, attemptId } = failedRun();
  const path = `mobile-automation/runs/${runId}/failure-analysis`;
  const preview = async () => {
    const scope = new URLSearchParams({ projectId, attemptId, locale: 'en' });
    return FailureAnalysisPreview.parse((await ask('GET', `${path}?${scope}`)).data);
  };
  const { evidenceHash: expectedEvidenceHash, classification } = await preview();
  expect(classification).toBe('EXPECTATION_MISMATCH');

  const model = 'vrx/qwen3.8-flash';
  const probe = { model, contractVersion: '1', idempotencyKey: randomUUID() };
  const { probeId } = (await ask('POST', `projects/${projectId}/app-discovery/model-probes`, probe)).data;
  const wanted = { attemptId, locale: 'en', model, confirmedAnalysis: true, expectedEvidenceHash };
  const request = (proof: string) =>
    ask('POST', path, { ...wanted, probeId: proof, idempotencyKey: randomUUID() });
  expect((await request('other')).messageKey).toBe('api.error.appDiscovery.modelUnavailable');
  const { status, data } = await request(probeId);
  expect([status, FailureAnalysisRecord.parse(data).status]).toEqual([202, 'PROCESSING']);

  const later = async (ms: number) => {
    service.control.advance(ms);
    const address = `mobile-automation/failure-analyses/${data.id}?projectId=${projectId}`;
    return FailureAnalysisRecord.parse((await ask('GET', address)).data);
  };
  const done = await later(3000);
  expect(done).toMatchObject({ status: 'REVIEW_REQUIRED', result: { classification } });
  expect((await preview()).recentAnalyses).toMatchObject([{ id: data.id, status: 'REVIEW_REQUIRED' }]);
  expect(await later(30 * 86_400_000)).toMatchObject({ result: null, errorCode: null });
});
