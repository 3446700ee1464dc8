/*
 * Plays both ends of a web run against one started service: the computer that claims a run and
 * reports on it, and the people who watch, review or cancel it. Each test connects its own
 * computer, begins a run, reports numbered events and heartbeats, and confirms the clean-up.
 * Replies are mostly parsed with the contracts' schemas, so a reply of the wrong shape fails a
 * test as well. The tests share the service and its adjustable clock and lease, so a setting that
 * one of them changes is still there for the next.
 */
import { createHash, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  WebRunApplyReply,
  WebRunReviewReply,
  WebRunReviewView,
} from '../../renderer/core/data/web-runs/web-review-records.ts';
import {
  EvidenceUploadReply,
  WebEvidenceAccess,
  WebEvidenceList,
} from '../../shared/contracts/web-runs/web-evidence.ts';
import { WebRunView } from '../../shared/contracts/web-runs/web-run.ts';
import { WebRunAck, WebRunGrant } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { contentHash } from './core/content-hash.ts';
import { projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';
import { connectWebComputer } from './web-computer.fixture.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
  // The certificate comes from the started service, so this cannot move before the start.
  trustCertificate(service.certificate.cert);
});
afterAll(() => service.stop());

const title = 'Whoever lost something reports it without an account';
const conflict = 'api.error.webRun.conflict';

/**
 * An event about the run as a whole, hence no step. What is in `more`, such as the verdict, lands
 * in the payload beside the status.
 */
const runState = (sequence: number, status: string, more?: object) => {
  const event = { schemaVersion: 1, sequence, type: 'RUN_STATE', stepId: null };
  return { ...event, payload: { status, ...more } };
};
/**
 * Steps share one numbering with the run's own events, so callers must hand out sequence numbers
 * that don't collide with those given to `runState`.
 */
const passed = (sequence: number, stepId: string | undefined) => {
  const payload = { status: 'COMPLETED', verdict: 'PASSED', durationMs: 12 };
  return { schemaVersion: 1, sequence, type: 'STEP_STATE', stepId, payload };
};

test('a run goes from its creation to results that a person takes over', async () => {
  const computer = await connectWebComputer(service);
  expect((await computer.register()).data.busy).toBe(false);
  const { runId, grant, heartbeat, events, cleanUp } = await computer.begin(title);
  const { snapshot, inputHash, stepIds } = WebRunGrant.parse(grant);
  // The hash is taken over the parsed snapshot, so a schema that dropped or altered a hashed field
  // would fail here too.
  expect(contentHash(snapshot)).toBe(inputHash);
  expect((await computer.register()).data.busy).toBe(true);
  // A computer has one run at a time: while it is busy, asking for another is refused.
  expect((await computer.create(title)).messageKey).toBe('api.error.webRun.busy');

  const { serverTime, leaseExpiresAt } = WebRunAck.parse(await heartbeat());
  // Both times are the server's, so this machine's clock plays no part in the difference.
  expect(Date.parse(leaseExpiresAt ?? '') - Date.parse(serverTime)).toBeLessThanOrEqual(15_000);
  // Number 1 belongs to RUNNING, so steps count from 2. Three steps would take 2, 3 and 4, and the
  // end would take 5.
  const steps = Object.values(stepIds).map((id, index) => passed(index + 2, id));
  await events([runState(1, 'RUNNING'), ...steps]);
  const end = runState(steps.length + 2, 'COMPLETED', { verdict: 'PASSED' });
  // The steps are sent a second time along with the end. Repeats with the same content are
  // accepted, and the acknowledgement moves on to the end's number.
  const ack = WebRunAck.parse((await events([...steps, end])).data);
  expect(ack).toMatchObject({ acknowledgedClientSequence: end.sequence, deadlineAt: grant.deadlineAt });
  const review = async () =>
    WebRunReviewView.parse((await computer.ask('GET', `automation-runs/${runId}/review`)).data);
  // A finished run cannot be reviewed yet: the computer first has to confirm that it has cleaned
  // up.
  expect(await review()).toMatchObject({ canReview: false, blockingReason: 'CLEANUP_PENDING' });
  expect((await cleanUp()).data).toEqual({ cleanupConfirmed: true });
  expect((await computer.register()).data.busy).toBe(false);
  const view = WebRunView.parse(await computer.view(runId));
  expect(view).toMatchObject({ run: { status: 'COMPLETED', verdict: 'PASSED' }, lastSequence: end.sequence });

  const open = await review();
  expect(open).toMatchObject({ canReview: true, canApply: false, blockingReason: 'REVIEW_REQUIRED' });
  const expectedReportHash = open.reportHash;
  const decision = { expectedReportHash, expectedReviewVersion: 0, status: 'APPROVED', comment: 'Seen' };
  // The key is drawn once, outside `send`, so both sendings are the same request. The second is
  // answered as a replay and adds no second decision.
  const decide = { ...decision, idempotencyKey: randomUUID() };
  const send = async () => (await computer.ask('POST', `automation-runs/${runId}/review`, decide)).data;
  expect(WebRunReviewReply.parse(await send()).replayed).toBe(false);
  expect(WebRunReviewReply.parse(await send()).replayed).toBe(true);

  // Read again after the approval, because applying has to name the review version that the
  // decision led to, not the 0 from before it.
  const { record, previewHash, reviewVersion, proposals, decisions } = await review();
  expect(decisions).toHaveLength(1);
  const selectedStepIds = proposals.map(({ sourceStepId }) => sourceStepId);
  // Each call draws a new key, so a repeat counts as a new request and not as a replay. `more` is
  // spread last and can replace any field above it.
  const apply = (more?: object) =>
    computer.ask('POST', `automation-runs/${runId}/apply-result`, {
      idempotencyKey: randomUUID(),
      expectedReviewVersion: reviewVersion,
      expectedPreviewHash: previewHash,
      expectedRecordVersion: record?.snapshot.statusVersion,
      expectedStepVersions: [],
      selectedStepIds,
      ...more,
    });
  // A wrong record version is refused without using up the result: the next call, with the right
  // version, still applies it.
  expect((await apply({ expectedRecordVersion: 7 })).messageKey).toBe(conflict);
  const { application } = WebRunApplyReply.parse((await apply()).data);
  expect(application.after.status).toBe('SUCCESS');
  // Nothing differs from the call before but the key, and the result can be applied only once.
  expect((await apply()).messageKey).toBe(conflict);
  expect(await review()).toMatchObject({ application, blockingReason: 'ALREADY_APPLIED' });
  const memos = await service.control.as(
    'seoyeon',
    'GET',
    `/api/milestone-testcase-memos?projectId=${projectId}&recordId=${record?.id}`,
  );
  expect(memos.data.data[0].webAutomationRun).toEqual({ id: runId, reviewStatus: 'APPROVED' });
});

test('a computer that falls silent loses its run, and what it tells later still counts once', async () => {
  const computer = await connectWebComputer(service);
  // The run begins and reports under a lease of 4000 ms. Moving the clock by 5000 ms then outlasts
  // it by 1000 ms without a heartbeat. The usual 15 000 ms are put back because later tests use
  // the same service.
  service.control.setWebRunLease(4000);
  const { runId, grant, heartbeat, events, cleanUp } = await computer.begin(title);
  await events([runState(1, 'RUNNING')]);
  service.control.setWebRunLease(15_000);
  service.control.advance(5000);
  const silent = WebRunView.parse(await computer.view(runId));
  expect(silent).toMatchObject({ run: { status: 'ERROR' }, errorCode: 'EXECUTION_INTERRUPTED' });
  const { leaseExpiresAt, serverTime } = await heartbeat();
  // A lease that ends at the moment of the answer leaves no time: a late heartbeat does not bring
  // the run back.
  expect(leaseExpiresAt).toBe(serverTime);

  await cleanUp();
  // Event 1 is already known and event 2 is news, so the batch mixes a repeat with something
  // recovered.
  const late = [runState(1, 'RUNNING'), runState(2, 'COMPLETED', { verdict: 'PASSED' })];
  const ended = { acknowledgedClientSequence: 2, continueExecution: false, metadataOnly: true };
  // The batch goes out once for each of its events, so twice, and both answers must be the same.
  for (const _ of late) expect(WebRunAck.parse((await events(late, true)).data)).toMatchObject(ended);
  // Number 2 is already taken by a passed end. The same number with another content is a conflict,
  // not a repeat.
  const other = runState(2, 'COMPLETED', { verdict: 'FAILED' });
  expect((await events([other], true)).messageKey).toBe(conflict);
  // After 2 comes 3, so an event numbered 4 would leave a gap.
  expect((await events([runState(4, 'ERROR')], true)).messageKey).toBe(conflict);
  const view = WebRunView.parse(await computer.view(runId));
  expect(view).toMatchObject({ run: { status: 'COMPLETED', verdict: 'PASSED' }, cleanupConfirmed: true });
  // Two events remain despite the repeats. The first arrived while the run was alive and keeps no
  // mark; the second carries the mark of a recovered one.
  expect(view.events.map(({ recovered }) => recovered)).toEqual([undefined, true]);
  expect(view.deadlineAt).toBe(grant.deadlineAt);
});

test('a run is claimed once, by the computer that asked for it, and not after it was cancelled', async () => {
  const [computer, stranger] = [await connectWebComputer(service), await connectWebComputer(service)];
  const { data, request } = await computer.create(title);
  const { id: runId, version: expectedVersion } = data.run;
  // Repeating the very same request finds the run it made before, where a new request would be
  // refused as busy.
  expect((await computer.create(title, request)).data.run.id).toBe(runId);
  expect((await stranger.claim(runId).reply).status).toBe(403);
  const cancel = (version: number) => {
    const body = { expectedVersion: version, idempotencyKey: randomUUID() };
    return computer.ask('POST', `automation-runs/${runId}/cancel`, body);
  };
  // Cancelling names the version it has seen. A wrong one changes nothing, so the real version
  // still works afterwards.
  expect((await cancel(7)).messageKey).toBe(conflict);
  expect((await cancel(expectedVersion)).data.run.status).toBe('CANCELLED');
  const { reply, report } = computer.claim(runId);
  expect((await reply).messageKey).toBe('api.error.webRun.stopped');
  // The claim failed, so its report gives no right to confirm a clean-up.
  expect((await computer.cleanUp(report)).status).toBe(403);
  // A computer that never got its claim names the key of its request instead of a run. A key that
  // no run was created with is accepted as well.
  const unclaimed = { kind: 'UNCLAIMED', projectId, cleanupConfirmed: true };
  for (const idempotencyKey of [request.idempotencyKey, randomUUID()]) {
    expect((await computer.cleanUp({ ...unclaimed, idempotencyKey })).status).toBe(200);
  }

  const running = await computer.begin(title);
  const { run } = await computer.view(running.runId);
  const stop = { expectedVersion: run.version, idempotencyKey: randomUUID() };
  await computer.ask('POST', `automation-runs/${running.runId}/cancel`, stop);
  // The running computer learns of the cancellation from its next heartbeat, whose lease has no
  // time left.
  const { leaseExpiresAt, serverTime } = await running.heartbeat();
  expect(leaseExpiresAt).toBe(serverTime);
  await running.cleanUp();
  expect((await computer.view(running.runId)).run.status).toBe('CANCELLED');
});

test('a picture goes through the object store, and people see it for a minute at a time', async () => {
  const computer = await connectWebComputer(service);
  const { runId, grant, cleanUp } = await computer.begin(title);
  const evidence = `automation-runs/${runId}/evidence`;
  // The PNG signature and some text are enough here. As latin1 each character becomes one byte; in
  // UTF-8 the first would become two and spoil the signature.
  const picture = Buffer.from('\x89PNG\r\n\x1a\nnothing', 'latin1');
  const stepId = grant.stepIds['action-1'];
  const request = {
    schemaVersion: 1,
    idempotencyKey: randomUUID(),
    stepId,
    mimeType: 'image/png',
    sizeBytes: picture.length,
    checksumSha256: createHash('sha256').update(picture).digest('base64'),
  };
  // The same request serves twice: first it reserves a place for the upload, and after completion
  // it returns the finished artifact.
  const reserve = async () => (await computer.ask('POST', `${evidence}/uploads`, request)).data;
  const { uploadId, upload } = EvidenceUploadReply.parse(await reserve());
  const listed = async () => WebEvidenceList.parse((await computer.ask('GET', evidence)).data);
  expect(await listed()).toMatchObject({ artifacts: [], pendingCount: 1 });

  const form = new FormData();
  // The signed fields go in before the file, since object stores with S3-style form uploads ignore
  // what follows it.
  for (const [name, value] of Object.entries(upload?.fields ?? {})) form.append(name, value);
  form.append('file', new Blob([picture]), 'web-evidence.png');
  expect((await fetch(upload?.url ?? '', { method: 'POST', body: form })).status).toBe(204);
  const { data: artifact } = await computer.ask('POST', `${evidence}/uploads/${uploadId}/complete`, {});
  expect(artifact).toMatchObject({ runId, stepId, status: 'READY' });
  expect((await reserve()).artifact).toEqual(artifact);
  expect(await listed()).toMatchObject({ artifacts: [artifact], pendingCount: 0 });

  const access = (await computer.ask('GET', `${evidence}/${artifact.id}/access`)).data;
  const { url } = WebEvidenceAccess.parse(access);
  expect(Buffer.from(await (await fetch(url)).arrayBuffer()).equals(picture)).toBe(true);
  // One second more than the minute for which the link holds, so the same address is now refused.
  service.control.advance(61_000);
  expect((await fetch(url)).status).toBe(403);
  await cleanUp();
});
