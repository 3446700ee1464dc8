/*
 * Checks the four places where a person or a model has a say over mobile runs: taking a result
 * over, explaining a failure, choosing a version to repeat and refreshing scenarios. They share a
 * pattern: a read returns a hash, a version or a revision, and the write has to send it back, so
 * that nothing is decided on an outdated view. The tests expect a stale value to be refused, and
 * some repeated requests to be answered without a second change. Time is moved with the service's
 * own clock. Some replies are parsed with the renderer's schemas, which throws if the two sides
 * disagree.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  FailureAnalysisPreview,
  FailureAnalysisRecord,
} from '../../renderer/core/data/failure-analysis/failure-analysis-records.ts';
import { InheritanceProof } from '../../renderer/core/data/scenario-authoring/validation-records.ts';
import { mobileTester, projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';

let service: Service;
// Each test has its own service, because the tests move the clock and change stored records.
beforeEach(async () => {
  service = await startService();
});
afterEach(() => service.stop());

/**
 * Paths under projects/ already name the project, so their body goes as it is; other bodies get
 * the projectId added. A request without a body stays without one and has to name the project in
 * its query.
 */
const ask = (method: string, path: string, body?: object) =>
  service.control.as(
    'seoyeon',
    method,
    `/api/${path}`,
    path.startsWith('projects/') ? body : body && { projectId, ...body },
  );

/** The sample's run that failed, with its only attempt. */
function failedRun() {
  const { records } = service.control;
  // Takes the last failed attempt among those that were the first of their run.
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
  // The cast only satisfies the compiler: a missing id would be sent as the text undefined, not
  // left out.
  const preview = async () =>
    (await ask('GET', `${path}?${new URLSearchParams(target as Record<string, string>)}`)).data;
  const seen = await preview();
  expect(seen).toMatchObject({ previousStatus: 'PENDING', newStatus: 'FAIL', canApply: true });
  // One failed step is enough to make the whole record FAIL, although the other one passed.
  expect(seen.steps.map((step: { newStatus: string }) => step.newStatus)).toEqual(['PASSED', 'FAILED']);

  const { reviewHash, expectedRecordStatusVersion, expectedStepStatusVersions } = seen;
  const versions = { expectedRecordStatusVersion, expectedStepStatusVersions };
  // Sends back the hash and all versions of the preview, so exactly what was seen gets applied.
  const apply = () => ask('POST', path, { ...target, expectedReviewHash: reviewHash, ...versions });
  expect((await apply()).data.newStatus).toBe('FAIL');
  // The first call moved the versions on, so the same request now conflicts instead of being
  // replayed.
  expect((await apply()).messageKey).toBe('api.error.testRecord.stepVersionConflict');
  const { reflections } = (await ask('GET', `mobile-automation/runs/${runId}`)).data;
  // The list has to have exactly one entry, so the refused second call left no trace.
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
  // Each request has a new idempotencyKey, so the refusal of the first can't be replayed as the
  // answer to the second.
  const request = (proof: string) =>
    ask('POST', path, { ...wanted, probeId: proof, idempotencyKey: randomUUID() });
  expect((await request('other')).messageKey).toBe('api.error.appDiscovery.modelUnavailable');
  const { status, data } = await request(probeId);
  expect([status, FailureAnalysisRecord.parse(data).status]).toEqual([202, 'PROCESSING']);

  // The steps add up: the second call reads the analysis 30 days after the first call, not after
  // the request.
  const later = async (ms: number) => {
    service.control.advance(ms);
    const address = `mobile-automation/failure-analyses/${data.id}?projectId=${projectId}`;
    return FailureAnalysisRecord.parse((await ask('GET', address)).data);
  };
  const done = await later(3000);
  expect(done).toMatchObject({ status: 'REVIEW_REQUIRED', result: { classification } });
  expect((await preview()).recentAnalyses).toMatchObject([{ id: data.id, status: 'REVIEW_REQUIRED' }]);
  // After 30 days the record can still be read, but its result is gone; the empty errorCode tells
  // this from a failure.
  expect(await later(30 * 86_400_000)).toMatchObject({ result: null, errorCode: null });
});

test('a version is repeated once somebody chose it, and hands its review on to one that does the same', async () => {
  const { records } = service.control;
  const version = records.scenarioVersions
    .where({})
    .all()
    .find((one) => one.definition.protocolVersion === 2);
  const [id = '', testCaseId = ''] = [version?.id, version?.testCaseId];
  const scenarios = 'mobile-automation/scenarios';
  const stateOf = async (versionId: string) =>
    (await ask('GET', `${scenarios}/${versionId}/validation?projectId=${projectId}`)).data;
  const { history, repeatEligibility } = await stateOf(id);
  expect(repeatEligibility).toMatchObject({ canRepeat: false, reviewId: null, selectionRevision: 0 });
  const agent = await mobileTester(service).connectAgent();
  // An accepted run has no messageKey, so undefined means that it was queued.
  const queue = async () => (await mobileTester(service).queue(id, agent.deviceId)).messageKey;
  expect(await queue()).toBe('api.error.mobileScenario.reviewRequired');

  const attemptId = history.runs[0].attempts[0].id;
  const query = `projectId=${projectId}&attemptId=${attemptId}`;
  // The same route as in stateOf, but with an attempt in the query it returns the proof for that
  // attempt, with the hash that a review has to confirm.
  const { data: proof } = await ask('GET', `${scenarios}/${id}/validation?${query}`);
  expect(proof).toMatchObject({ attemptVerdict: 'PASSED', assertionCount: 1, blockedCount: 0 });
  const { reviewHash, selectionRevision: expectedSelectionRevision } = proof;
  const review = { attemptId, reviewHash, expectedSelectionRevision, confirmedIntent: true };
  const select = (more = {}) => ask('POST', `${scenarios}/${id}/validation`, { ...review, ...more });
  // A wrong hash changes nothing: the next call succeeds with the same expected revision.
  expect((await select({ reviewHash: 'other' })).status).toBe(409);
  expect((await select()).data).toEqual({ selected: true });
  // Choosing the same attempt again is no conflict, even with the old revision; the reply only
  // says that nothing new was selected.
  expect((await select()).data).toEqual({ selected: false });
  expect(await queue()).toBeUndefined();

  // The same definition saved again becomes a version of its own, which can't be repeated until it
  // has a review.
  const twin = (await ask('POST', scenarios, { testCaseId, definition: version?.definition })).data;
  // The twin's state names the review of the other version, and that is the one to inherit from.
  const { reviewId: sourceReviewId, reason } = (await stateOf(twin.id)).repeatEligibility;
  expect(reason).toBe('OTHER_VERSION_SELECTED');
  const path = `${scenarios}/${twin.id}/validation-inheritance`;
  const { data: source } = await ask(
    'GET',
    `${path}?projectId=${projectId}&sourceReviewId=${sourceReviewId}`,
  );
  expect(InheritanceProof.parse(source)).toMatchObject({
    selectionRevision: 1,
    sourceScenarioVersionId: id,
    attemptId,
  });
  // The first selection made the revision 1 and inheriting makes it 2. The repeated call still
  // expects 1, yet it is answered as a replay and the revision stays 2.
  const inheritance = { sourceReviewId, reviewHash: source.reviewHash, expectedSelectionRevision: 1 };
  const inherit = async () => (await ask('POST', path, { ...inheritance, confirmedIntent: true })).data;
  expect(await inherit()).toMatchObject({ selectionRevision: 2, selected: true, replayed: false });
  expect(await inherit()).toMatchObject({ selectionRevision: 2, selected: false, replayed: true });
  expect((await stateOf(twin.id)).repeatEligibility.canRepeat).toBe(true);
});

test('saved test cases wait for a new scenario, and the model is only asked for other steps', async () => {
  const path = `projects/${projectId}/scenario-refresh`;
  const state = async () => (await ask('GET', path)).data;
  const { records } = service.control;
  const { setting } = await state();
  const model = 'vrx/qwen3.8-flash';
  const probe = { model, contractVersion: '1', idempotencyKey: randomUUID() };
  const { probeId } = (await ask('POST', `projects/${projectId}/app-discovery/model-probes`, probe)).data;
  const mappingRef = records.scenarioMappings.where({ projectId }).first()?.id;
  const wanted = { enabled: true, dailyLimit: 1, model, mappingRef, locale: 'en', probeId };
  // The revision was read once, above, so the second save is outdated and gets a 409.
  const save = () => ask('PATCH', path, { ...wanted, expectedRevision: setting.revision });
  expect((await save()).data).toMatchObject({ revision: 1, enabled: true });
  expect((await save()).status).toBe(409);

  const titled = (title: string) => {
    const testCase = records.testCases.where({ projectId }).containing(title, 'title').first();
    // unreachable throws, so a title that isn't found fails the test here and not later on an
    // undefined record.
    return testCase ?? expect.unreachable();
  };
  const rename = (title: string, now: string) => {
    // Moves the clock on by a second, so that each change has a time of its own.
    service.control.advance(1000);
    // Changes only the title, in the store itself; the steps stay as they were.
    records.testCases.change(titled(title), { title: now });
  };
  const consume = async () => (await ask('POST', `${path}/consume`, {})).data.job;
  rename('The first screen greets', 'The first screen greets you');
  expect((await state()).queue).toEqual({ queued: 1, processing: 0, ready: 1, expired: 0 });
  expect(await consume()).toMatchObject({ status: 'REVIEW_REQUIRED', generationId: expect.any(String) });
  expect(await consume()).toBeUndefined();

  rename('The first screen greets you', 'The first screen greets everybody');
  rename('A bed for tonight', 'A bed for this night');
  // Two test cases wait, but only one of them is ready under a dailyLimit of 1.
  expect((await state()).queue).toMatchObject({ queued: 2, ready: 1 });
  expect((await consume()).status).toBe('REVIEW_REQUIRED');
  expect((await state()).jobs.map((job: { phase: string }) => job.phase)).toEqual([
    'REUSE',
    'REUSE',
    'GENERATE',
  ]);
  // One is still queued, but it can't be consumed on this day.
  expect(await consume()).toBeUndefined();
  // One day in milliseconds, after which the limit no longer holds the last one back.
  service.control.advance(86_400_000);
  expect((await consume()).status).toBe('REVIEW_REQUIRED');
});
