/*
 * Plays both sides of a mobile test run against a service started for this file: the tester
 * queues, cancels, retries and reads runs, while an agent claims attempts, sends heartbeats and
 * reports events. Service and tester are shared, but each test connects an agent of its own. An
 * attempt is addressed by its id together with a fencing token, and most agent calls below carry
 * both. Where something has to expire, the test moves the service's clock forward instead of
 * waiting.
 */
import { createHash, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { finalReport, mobileTester, projectId, stepEvent } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';

let service: Service;
let tester: ReturnType<typeof mobileTester>;
beforeAll(async () => {
  service = await startService();
  // The certificate belongs to the started service, so it can be trusted only after the start and
  // has to be before the upload in the last test.
  trustCertificate(service.certificate.cert);
  tester = mobileTester(service);
});
afterAll(() => service.stop());

test('a run goes from the queue to its verdict, and no report counts twice', async () => {
  const agent = await tester.connectAgent();
  const version = await tester.saveVersion();
  expect(version.runEligibility).toEqual({ canRun: true });
  const { id: runId } = (await tester.queue(version.id, agent.deviceId)).data;
  expect(await tester.run(runId)).toMatchObject({ status: 'QUEUED', attempts: [{ events: [] }] });

  // The first claim stands for a reply that never arrived. Claiming again yields the same attempt
  // with a new fencing token, and from then on the first token is out of date.
  const lost = await agent.claim();
  const { attemptId, fencingToken, scenario } = await agent.claim();
  expect(attemptId).toBe(lost.attemptId);
  expect(scenario).toMatchObject({ runId, attemptId, platform: 'android' });
  const heartbeat = async (token: number) =>
    (await agent.tell(`attempts/${attemptId}/heartbeat`, { fencingToken: token })).data;
  // An outdated token gets an ordinary reply with `renewed: false`, not an error. Reporting events
  // with it is refused with 409 further down.
  expect(await heartbeat(lost.fencingToken)).toEqual({ renewed: false, cancelRequested: false });
  expect(await heartbeat(fencingToken)).toEqual({ renewed: true, cancelRequested: false });
  // The attempt has now been taken up with a heartbeat, so a further claim does not hand it out
  // again. The device stays blocked until its attempt is cleaned up.
  expect(await agent.claim()).toEqual({ claimed: false, reason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' });
  expect(await agent.device()).toMatchObject({ status: 'BUSY', activeAttemptId: attemptId });

  const report = (body: object) => agent.tell(`attempts/${attemptId}/events`, body);
  const events = [stepEvent(attemptId, 0), stepEvent(attemptId, 1)];
  const underWay = { fencingToken, events, isFinal: false, sessionCleanupConfirmed: false };
  // The same two events go out twice and both replies say 2, so an agent that repeats a report
  // sees no difference. That they are stored once shows in the sequences 0, 1, 2 below.
  for (const _ of events) expect((await report(underWay)).data).toEqual({ acceptedEvents: 2 });
  expect((await report({ ...underWay, fencingToken: lost.fencingToken })).code).toBe(409);
  // The 2 is the sequence of the closing event, which follows the events 0 and 1.
  const final = finalReport(attemptId, fencingToken, 2);
  await report(final);
  // A second final report with the opposite verdict changes nothing: the run stays PASSED, and its
  // event 2 is not added again.
  await report({ ...final, finalVerdict: 'FAILED' });
  const { status, overallVerdict, attempts } = await tester.run(runId);
  expect({ status, overallVerdict }).toEqual({ status: 'COMPLETED', overallVerdict: 'PASSED' });
  expect(attempts[0].events.map((event: { sequence: number }) => event.sequence)).toEqual([0, 1, 2]);
  expect(await agent.device()).toMatchObject({ status: 'READY', activeAttemptId: null });
});

test('a silent agent times out, keeps its device, and may still bring the verdict', async () => {
  const agent = await tester.connectAgent();
  const { runId, attemptId, fencingToken } = await agent.begin();
  // For 61 seconds of the service's time the agent sends neither a heartbeat nor a report, which
  // is enough to time the run out.
  service.control.advance(61_000);
  const silent = await tester.run(runId);
  expect(silent.status).toBe('TIMED_OUT');
  // A retry names the attempt and the `updatedAt` that the caller last saw, so that it fails if
  // the run has moved on. The idempotency key is new on each call, which makes each one a request
  // of its own and not a repeat.
  const retry = ({ updatedAt: expectedUpdatedAt }: { updatedAt: string }) => {
    const expected = { expectedAttemptId: attemptId, expectedUpdatedAt };
    const place = { targetDeviceId: agent.deviceId, idempotencyKey: randomUUID() };
    return tester.ask('POST', `runs/${runId}/retry`, { ...expected, ...place });
  };
  // The state was read just before, so it is not out of date. The retry is refused because the
  // silent attempt has not yet been brought to an end.
  expect((await retry(silent)).messageKey).toBe('api.error.mobileRun.retryConflict');

  // The token outlives the timeout, so the late report still turns TIMED_OUT into COMPLETED. Its
  // sequence is 0 because this test reported no events before.
  await agent.tell(`attempts/${attemptId}/events`, finalReport(attemptId, fencingToken, 0));
  const ended = await tester.run(runId);
  expect(ended.status).toBe('COMPLETED');
  // `silent` carries the `updatedAt` from before the late report and is refused, while `ended`
  // carries the present one and goes through.
  expect((await retry(silent)).status).toBe(409);
  expect((await retry(ended)).data.run).toEqual({ status: 'QUEUED' });
  // A retry adds an attempt to the same run. The first is skipped here, and the second points back
  // to it.
  const [, again] = (await tester.run(runId)).attempts;
  expect(again).toMatchObject({ attemptNumber: 2, retryOfAttemptId: attemptId });

  await tester.ask('POST', `runs/${runId}/cancel`);
  expect((await tester.run(runId)).status).toBe('CANCELLED');
  expect(await agent.claim()).toEqual({ claimed: false, reason: 'NO_QUEUED_RUNS' });
});

test('a cancelled run is told to its agent, and a revoked agent leaves its clean-up to the owner', async () => {
  const agent = await tester.connectAgent();
  const { runId, attemptId, fencingToken, heartbeat } = await agent.begin();
  await tester.ask('POST', `runs/${runId}/cancel`);
  // Cancelling does not cut the agent off. Its heartbeat is still renewed, and the reply carries
  // the request to stop.
  expect((await heartbeat()).data).toEqual({ renewed: true, cancelRequested: true });

  const { agentId } = agent;
  await tester.ask('POST', `agents/${agentId}/revoke`);
  // From here on the agent is refused, so the clean-up has to be confirmed by the tester's request
  // below.
  expect(await heartbeat()).toMatchObject({ code: 403, messageKey: 'api.error.mobileAgent.revoked' });
  const cleanup = { agentId, projectId, runId, fencingToken, sessionCleanupConfirmed: true };
  const confirm = (body: object) => tester.ask('POST', `attempts/${attemptId}/revoked-cleanup`, body);
  // The 9 is not this attempt's token, and with a wrong token the device is not released.
  expect((await confirm({ ...cleanup, fencingToken: 9 })).status).toBe(409);
  const receipt = await confirm(cleanup);
  expect(receipt.data).toMatchObject({ attemptId, cleanupRecorded: true, deviceReleased: true });
  // Confirming again returns the same receipt, even though the device has been released already.
  expect(await confirm(cleanup)).toEqual(receipt);
  expect((await agent.device()).activeAttemptId).toBeNull();
});

test('a run waits for the right setting, and not for a test case that was changed', async () => {
  const agent = await tester.connectAgent();
  const version = await tester.saveVersion();
  const refusal = async (more: object) => (await tester.queue(version.id, agent.deviceId, more)).messageKey;
  // A validation run that also names a test runner is refused as wrong input, before anything is
  // queued.
  const misplaced = { purpose: 'VALIDATION', testRunnerId: 'x' };
  expect(await refusal(misplaced)).toBe('api.error.mobileScenario.validationInput');

  const { id: runId } = (await tester.queue(version.id, agent.deviceId)).data;
  const { records } = service.control;
  // The test case is changed directly in the records, after the run was queued. `find` may come
  // back empty, and then the title stays as it was and the next expectation fails.
  const testCase = records.testCases.find(version.testCaseId);
  if (testCase) records.testCases.change(testCase, { title: 'Other' });
  expect(await refusal({})).toBe('api.error.mobileScenario.sourceChanged');
  // The change also reaches the run that was already waiting: it is not handed out, and it ends
  // CANCELLED with the reason on its attempt.
  expect((await agent.claim()).reason).toBe('NO_QUEUED_RUNS');
  const terminationReason = 'SCENARIO_ELIGIBILITY_CHANGED';
  const attempt = { status: 'CANCELLED', terminationReason };
  expect(await tester.run(runId)).toMatchObject({ status: 'CANCELLED', attempts: [attempt] });
});

test('the last screenshot goes through the object store and can be opened', async () => {
  const agent = await tester.connectAgent();
  const { attemptId, fencingToken } = await agent.begin();
  // In latin1 each character becomes one byte, so the PNG signature keeps its 0x89. The default,
  // UTF-8, would make two bytes of it, 16 in all instead of 15.
  const picture = Buffer.from('\x89PNG\r\n\x1a\nnothing', 'latin1');
  const scope = { projectId, attemptId, kind: 'SCREENSHOT', fencingToken };
  const reserve = (idempotencyKey: string) =>
    agent.tell('artifacts/upload-url', {
      ...scope,
      filename: 'execution-final.png',
      mimeType: 'image/png',
      fileSizeBytes: picture.length,
      checksumSha256: createHash('sha256').update(picture).digest('base64'),
      idempotencyKey,
    });
  const late = randomUUID();
  await reserve(late);
  // After 16 minutes the reservation has run out, and its key stays tied to it: asking again
  // reports the expiry, and a new upload needs a new key.
  service.control.advance(16 * 60_000);
  expect((await reserve(late)).messageKey).toBe('api.error.mobileArtifact.reservationExpired');

  const key = randomUUID();
  const { uploadId, objectKey, upload } = (await reserve(key)).data;
  const complete = () => agent.tell('artifacts/complete', { ...scope, uploadId, objectKey });
  // Nothing has been uploaded yet, so completing fails. The reservation survives this, as the same
  // call succeeds later.
  expect((await complete()).messageKey).toBe('api.error.mobileArtifact.conflict');
  const form = new FormData();
  for (const [name, value] of Object.entries<string>(upload.fields)) form.append(name, value);
  form.append('file', new Blob([picture]), 'execution-final.png');
  expect((await fetch(upload.url, { method: 'POST', body: form })).status).toBe(204);

  const listed = async () => (await tester.ask('GET', `attempts/${attemptId}/artifacts`)).data;
  // The uploaded file is listed but counts as UNVERIFIED until the agent completes it.
  expect((await listed()).items).toMatchObject([{ availability: 'UNVERIFIED' }]);
  const artifact = (await complete()).data;
  // Once completed, the same key returns the finished artifact and no upload address. The list
  // still holds one entry, so neither this call nor the expired reservation added another.
  expect((await reserve(key)).data).toMatchObject({ completed: true, upload: null, artifact });
  expect(await listed()).toMatchObject({ total: 1, items: [{ id: artifact.id, availability: 'AVAILABLE' }] });
  const address = `${service.origin}/api/mobile-automation/artifacts/${artifact.id}/download?delivery=body`;
  const authorization = `Bearer ${service.control.signIn('emma').token}`;
  const download = await fetch(address, { headers: { authorization } });
  expect(Buffer.from(await download.arrayBuffer()).equals(picture)).toBe(true);
});
