import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from './service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

const projectId = 'prj_dalmuri';
const phone = { platform: 'ANDROID', status: 'READY', isRealDevice: true };
const agentVersions = { platform: 'ANDROID', supportedExecutionVersions: [1, 2] };
const ask = (method: string, path: string, body?: object) =>
  service.control.as('seoyeon', method, `/api/mobile-automation/${path}`, body);

/** A computer of its own with one phone, that speaks as the desktop does. */
async function connectAgent() {
  const { code } = (await ask('POST', 'auth/connection-code', { projectIdScope: [projectId] })).data;
  const about = { code, agentName: 'Test', os: 'linux-x64', appVersion: '1.0.0' };
  const reply = await fetch(`${service.origin}/api/mobile-automation/auth/exchange-code`, {
    method: 'POST',
    body: JSON.stringify(about),
  });
  const { agentToken, agentId } = (await reply.json()).data;
  async function tell(path: string, body: object) {
    const response = await fetch(`${service.origin}/api/mobile-automation/${path}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${agentToken}` },
      body: JSON.stringify(body),
    });
    return response.json();
  }
  const deviceKey = `phone-${agentId}`;
  const { devices } = (await tell('agents/devices', { devices: [{ ...phone, deviceKey }] })).data;
  const claim = async () => (await tell('agent/claim', { ...agentVersions, deviceKey })).data;
  const device = async () => (await ask('GET', `agents/devices?agentId=${agentId}`)).data[0];
  return { agentId, deviceId: devices[0].id as string, tell, claim, device };
}

/** A version with one step for each step of a test case of the project. */
async function saveVersion() {
  const testCase = service.control.records.testCases.where({ projectId }).first();
  const testCaseId = testCase?.id ?? '';
  const steps = service.control.records.testCaseSteps.where({ testCaseId }).all();
  const definition = {
    protocolVersion: 1,
    runId: 'unassigned',
    attemptId: 'unassigned',
    scenarioVersion: 1,
    platform: 'android',
    appId: 'example.dalmuri.app',
    startMode: 'CLEAN_START',
    steps: steps.map(({ id }, index) => ({
      id: `step-${index}`,
      tcStepId: id,
      action: 'tap',
      selectorStrategy: 'resourceId',
      selectorValue: 'start',
    })),
  };
  return (await ask('POST', 'scenarios', { projectId, testCaseId, definition })).data;
}

const queue = (scenarioVersionId: string, targetDeviceId: string, more?: object) =>
  ask('POST', 'runs', {
    projectId,
    scenarioVersionId,
    targetDeviceId,
    idempotencyKey: randomUUID(),
    ...more,
  });

function event(attemptId: string, sequence: number, stepId = `step-${sequence}`) {
  const facts = { action: 'tap', verdict: 'PASSED', durationMs: 5, timestamp: Date.now() };
  return { ...facts, eventId: `evt_${attemptId}_${stepId}`, attemptId, stepId, sequence };
}

function finalReport(attemptId: string, fencingToken: number, sequence: number) {
  const events = [event(attemptId, sequence, 'step_completion')];
  const isOver = { isFinal: true, sessionCleanupConfirmed: true, finalVerdict: 'PASSED' };
  return { fencingToken, events, ...isOver };
}

test('a run goes from the queue to its verdict, and no report counts twice', async () => {
  const agent = await connectAgent();
  const version = await saveVersion();
  expect(version.runEligibility).toEqual({ canRun: true });
  const { id: runId } = (await queue(version.id, agent.deviceId)).data;
  const run = async () => (await ask('GET', `runs/${runId}`)).data;
  expect(await run()).toMatchObject({ status: 'QUEUED', attempts: [{ status: 'QUEUED', events: [] }] });

  const lost = await agent.claim();
  const { attemptId, fencingToken, scenario } = await agent.claim();
  expect(attemptId).toBe(lost.attemptId);
  expect(scenario).toMatchObject({ runId, attemptId, platform: 'android' });
  const heartbeat = async (token: number) =>
    (await agent.tell(`attempts/${attemptId}/heartbeat`, { fencingToken: token })).data;
  expect(await heartbeat(lost.fencingToken)).toEqual({ renewed: false, cancelRequested: false });
  expect(await heartbeat(fencingToken)).toEqual({ renewed: true, cancelRequested: false });
  expect(await agent.claim()).toEqual({ claimed: false, reason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' });
  expect(await agent.device()).toMatchObject({ status: 'BUSY', activeAttemptId: attemptId });

  const report = (body: object) => agent.tell(`attempts/${attemptId}/events`, body);
  const steps = [event(attemptId, 0), event(attemptId, 1)];
  const underWay = { fencingToken, events: steps, isFinal: false, sessionCleanupConfirmed: false };
  for (const _ of steps) expect((await report(underWay)).data).toEqual({ acceptedEvents: 2 });
  expect((await report({ ...underWay, fencingToken: lost.fencingToken })).code).toBe(409);
  const final = finalReport(attemptId, fencingToken, 2);
  await report(final);
  await report({ ...final, finalVerdict: 'FAILED' });
  const { status, overallVerdict, attempts } = await run();
  expect({ status, overallVerdict }).toEqual({ status: 'COMPLETED', overallVerdict: 'PASSED' });
  expect(attempts[0].events.map(({ sequence }: { sequence: number }) => sequence)).toEqual([0, 1, 2]);
  expect(await agent.device()).toMatchObject({ status: 'READY', activeAttemptId: null });
});

test('a silent agent times out, keeps its device, and may still bring the verdict', async () => {
  const agent = await connectAgent();
  const { id: runId } = (await queue((await saveVersion()).id, agent.deviceId)).data;
  const run = async () => (await ask('GET', `runs/${runId}`)).data;
  const { attemptId, fencingToken } = await agent.claim();
  await agent.tell(`attempts/${attemptId}/heartbeat`, { fencingToken });
  service.control.advance(61_000);
  const silent = await run();
  expect(silent.status).toBe('TIMED_OUT');
  const retry = ({ updatedAt }: { updatedAt: string }) =>
    ask('POST', `runs/${runId}/retry`, {
      expectedAttemptId: attemptId,
      expectedUpdatedAt: updatedAt,
      targetDeviceId: agent.deviceId,
      idempotencyKey: randomUUID(),
    });
  expect((await retry(silent)).messageKey).toBe('api.error.mobileRun.retryConflict');

  await agent.tell(`attempts/${attemptId}/events`, finalReport(attemptId, fencingToken, 0));
  expect((await run()).status).toBe('COMPLETED');
  expect((await retry(silent)).status).toBe(409);
  expect((await retry(await run())).data.run).toEqual({ status: 'QUEUED' });
  const again = await run();
  expect(again.attempts[1]).toMatchObject({ attemptNumber: 2, retryOfAttemptId: attemptId });

  await ask('POST', `runs/${runId}/cancel`);
  expect((await run()).status).toBe('CANCELLED');
  expect(await agent.claim()).toEqual({ claimed: false, reason: 'NO_QUEUED_RUNS' });
});

test('a cancelled run is told to its agent, and a revoked agent leaves its clean-up to the owner', async () => {
  const agent = await connectAgent();
  const { id: runId } = (await queue((await saveVersion()).id, agent.deviceId)).data;
  const { attemptId, fencingToken } = await agent.claim();
  const heartbeat = () => agent.tell(`attempts/${attemptId}/heartbeat`, { fencingToken });
  await heartbeat();
  await ask('POST', `runs/${runId}/cancel`);
  expect((await heartbeat()).data).toEqual({ renewed: true, cancelRequested: true });

  await ask('POST', `agents/${agent.agentId}/revoke`);
  expect(await heartbeat()).toMatchObject({ code: 403, messageKey: 'api.error.mobileAgent.revoked' });
  const { agentId } = agent;
  const cleanup = { agentId, projectId, runId, fencingToken, sessionCleanupConfirmed: true };
  const confirm = (body: object) => ask('POST', `attempts/${attemptId}/revoked-cleanup`, body);
  expect((await confirm({ ...cleanup, fencingToken: 9 })).status).toBe(409);
  const receipt = await confirm(cleanup);
  expect(receipt.data).toMatchObject({ attemptId, cleanupRecorded: true, deviceReleased: true });
  expect(await confirm(cleanup)).toEqual(receipt);
  expect((await agent.device()).activeAttemptId).toBeNull();
});

test('a run waits for the right setting, and not for a test case that was changed', async () => {
  const agent = await connectAgent();
  const version = await saveVersion();
  const refusal = async (more: object) => (await queue(version.id, agent.deviceId, more)).messageKey;
  expect(await refusal({ purpose: 'VALIDATION', testRunnerId: 'x' })).toBe(
    'api.error.mobileScenario.validationInput',
  );
  const { id: runId } = (await queue(version.id, agent.deviceId)).data;
  const { records } = service.control;
  const testCase = records.testCases.find(version.testCaseId);
  if (testCase) records.testCases.change(testCase, { title: 'Other' });
  expect(await refusal({})).toBe('api.error.mobileScenario.sourceChanged');
  expect((await agent.claim()).reason).toBe('NO_QUEUED_RUNS');
  const { status, attempts } = (await ask('GET', `runs/${runId}`)).data;
  expect(status).toBe('CANCELLED');
  expect(attempts[0].terminationReason).toBe('SCENARIO_ELIGIBILITY_CHANGED');
});
