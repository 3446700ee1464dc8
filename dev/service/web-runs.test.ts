import { createHash, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  EvidenceUploadReply,
  WebEvidenceAccess,
  WebEvidenceList,
} from '../../shared/contracts/web-runs/web-evidence.ts';
import { WebRunView } from '../../shared/contracts/web-runs/web-run.ts';
import { WebRunAck, WebRunGrant } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { contentHash } from './core/content-hash.ts';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';
import { connectWebComputer } from './web-computer.fixture.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
  trustCertificate(service.certificate.cert);
});
afterAll(() => service.stop());

const title = 'Whoever lost something reports it without an account';

const runState = (sequence: number, status: string, more?: object) => {
  const event = { schemaVersion: 1, sequence, type: 'RUN_STATE', stepId: null };
  return { ...event, payload: { status, ...more } };
};
const stepState = (sequence: number, stepId: string | undefined, verdict: string) => {
  const payload = { status: 'COMPLETED', verdict, durationMs: 12 };
  return { schemaVersion: 1, sequence, type: 'STEP_STATE', stepId, payload };
};

test('a run goes from its creation to its result, and its computer is free once it is clean', async () => {
  const computer = await connectWebComputer(service);
  expect((await computer.register()).data.busy).toBe(false);
  const { runId, grant, heartbeat, events, cleanUp } = await computer.begin(title);
  const { snapshot, inputHash, stepIds } = WebRunGrant.parse(grant);
  expect(contentHash(snapshot)).toBe(inputHash);
  expect((await computer.register()).data.busy).toBe(true);
  expect((await computer.create(title)).messageKey).toBe('api.error.webRun.busy');

  const lease = WebRunAck.parse(await heartbeat());
  expect(Date.parse(lease.leaseExpiresAt ?? '') - Date.parse(lease.serverTime)).toBeLessThanOrEqual(15_000);
  const batch = [runState(1, 'RUNNING'), stepState(2, stepIds['action-1'], 'PASSED')];
  await events(batch);
  const end = runState(3, 'COMPLETED', { verdict: 'PASSED' });
  const ack = WebRunAck.parse((await events([...batch, end])).data);
  expect(ack).toMatchObject({ acknowledgedClientSequence: 3, deadlineAt: grant.deadlineAt });
  expect((await events([runState(1, 'PREPARING')])).messageKey).toBe('api.error.webRun.conflict');
  expect((await cleanUp()).data).toEqual({ cleanupConfirmed: true });
  expect((await computer.register()).data.busy).toBe(false);

  const view = WebRunView.parse(await computer.view(runId));
  expect(view.run).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED' });
  expect(view.steps[0]).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED' });
  expect(view.events).toHaveLength(3);
});

test('a picture goes through the object store, and people see it for a minute at a time', async () => {
  const computer = await connectWebComputer(service);
  const { runId, grant, cleanUp } = await computer.begin(title);
  const evidence = `automation-runs/${runId}/evidence`;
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
  const reserve = async () => (await computer.ask('POST', `${evidence}/uploads`, request)).data;
  const { uploadId, upload } = EvidenceUploadReply.parse(await reserve());
  const listed = async () => WebEvidenceList.parse((await computer.ask('GET', evidence)).data);
  expect(await listed()).toMatchObject({ artifacts: [], pendingCount: 1 });

  const form = new FormData();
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
  service.control.advance(61_000);
  expect((await fetch(url)).status).toBe(403);
  await cleanUp();
});
