import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebRunView } from '../../shared/contracts/web-runs/web-run.ts';
import { WebRunAck, WebRunGrant } from '../../shared/contracts/web-runs/web-run-protocol.ts';
import { contentHash } from './core/content-hash.ts';
import { type Service, startService } from './service.ts';
import { connectWebComputer } from './web-computer.fixture.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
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
