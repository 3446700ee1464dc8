/*
 * Drives executions through the registry against one service that all tests here share. Each test
 * sets up its own computer with a registered agent, found in the service's records by its unique
 * name. The helper for long work hands back the lent credential once the task has begun, and
 * separately how the execution ended. Tests change the agent's record, fail or delay requests, or
 * switch the account, and then check what reaches the task, its caller and the registry's state.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { setUpComputer } from './agent-computer.fixture.ts';
import type { ExecutionCredential } from './agent-credential.ts';
import { AgentExecutions } from './agent-executions.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

async function setUpAgent({ executionStopTimeoutMs = 15_000 } = {}) {
  // The default is the longest stop allowed, so a test with work that ignores its signal has to
  // pass a shorter one.
  const computer = setUpComputer(service, { executionStopTimeoutMs });
  const { name, registry } = computer;
  await registry.register({ name, projectIds: ['prj_dalmuri'] });
  const { agents } = service.control.records;
  // Looked up anew on each call, so a test sees the token and the revocation as they are at that
  // moment.
  const readAgent = () => agents.where({ name }).first();
  const changeAgent = (changes: object) => {
    const agent = readAgent();
    if (agent) agents.change(agent, changes);
  };
  return { ...computer, readAgent, changeAgent };
}

/** Work that goes on until it is cancelled, or for ever when it is stubborn. */
function startWork({ registry }: Awaited<ReturnType<typeof setUpAgent>>, { isStubborn = false } = {}) {
  const begun = Promise.withResolvers<ExecutionCredential>();
  const execution = registry.withExecutionCredential(async (credential, signal) => {
    begun.resolve(credential);
    const ended = Promise.withResolvers<never>();
    // Stubborn work leaves its promise pending after the abort, so the execution stays the running
    // one.
    signal.addEventListener('abort', () => isStubborn || ended.reject(signal.reason));
    return ended.promise;
  });
  // The handler is attached at once, so an abort that comes before the test looks at the outcome
  // is not an unhandled rejection.
  const outcome = execution.catch((error) => error.name);
  return { credential: begun.promise, outcome };
}

test('one execution at a time uses the agent, with the projects that the server allows now', async () => {
  const computer = await setUpAgent();
  const { registry, changeAgent, readAgent } = computer;
  // The agent was registered for prj_dalmuri. The loan has to carry prj_harbour, which the server
  // names at admission, and not the stored list.
  changeAgent({ allowedProjects: ['prj_harbour'] });
  const { credential, outcome } = startWork(computer);
  expect(await credential).toMatchObject({ token: readAgent()?.token, projectIds: ['prj_harbour'] });
  expect(Object.isFrozen(await credential) && Object.isFrozen((await credential).projectIds)).toBe(true);

  await expect(registry.withExecutionCredential(async () => {})).rejects.toThrow('AGENT_EXECUTION_BUSY');
  // The running execution is looked at before the stored agent, hence this code and not
  // ALREADY_REGISTERED.
  expect(await registry.register({ name: 'Desk', projectIds: ['prj_dalmuri'] })).toMatchObject({
    error: 'REQUEST_FAILED',
  });
  // Answers although the execution still runs, because the queue is held only while an execution
  // is admitted.
  expect(await registry.getState()).toMatchObject({ status: 'registered' });

  expect(await registry.stopExecution()).toEqual({ hadExecution: true, stopped: true });
  expect(await outcome).toBe('AbortError');
  expect(await registry.withExecutionCredential(async () => 'free again')).toBe('free again');
  // The task's own error passes through unchanged, and the agent is free afterwards: the next stop
  // finds no execution.
  await expect(registry.withExecutionCredential(() => Promise.reject(new Error('own')))).rejects.toThrow(
    'own',
  );

  expect(await registry.stopExecution({ shutdown: true })).toEqual({ hadExecution: false, stopped: true });
  await expect(registry.withExecutionCredential(async () => {})).rejects.toThrow('AGENT_EXECUTION_SHUTDOWN');
});

test.each(['stopExecution', 'rotate', 'disconnect'] as const)(
  'an execution that was being admitted when %s came never begins',
  async (stop) => {
    const { registry } = await setUpAgent();
    const gate = Promise.withResolvers<void>();
    const verification = 'GET /api/mobile-automation/auth/agent-session';
    // Earlier tests may have sent this request to the shared service, so only the increase counts.
    const before = service.control.requests(verification).length;
    service.control.delay(verification, gate.promise, { times: 1 });
    const work = vi.fn(async () => {});
    const execution = registry.withExecutionCredential(work).catch(({ message }) => message);
    await vi.waitFor(() => expect(service.control.requests(verification).length).toBe(before + 1));
    // The stop cancels at once, but the rest of it stands in the queue behind the held admission.
    // Awaiting it before the gate opens would hang.
    const stopped = registry[stop]();
    gate.resolve();
    // The epoch was read when the execution was asked for, and the stop has raised it since, so
    // the start is refused.
    expect(await execution).toBe('ACCOUNT_CHANGED');
    await stopped;
    expect(work).not.toHaveBeenCalled();
  },
);

test('an execution ends once the agent is found to belong to another account', async () => {
  const computer = await setUpAgent();
  const { credential, outcome } = startWork(computer);
  await credential;
  computer.login('haruto');
  // No stop is requested here. The abort comes through the cancel callback that the registry gives
  // to its local agent.
  expect(await computer.registry.getState()).toMatchObject({ status: 'disconnected' });
  expect(await outcome).toBe('AbortError');
});

test('an execution that ignores its stop keeps the token alive, but not the agent', async () => {
  const computer = await setUpAgent({ executionStopTimeoutMs: 1 });
  const { registry, readAgent } = computer;
  await startWork(computer, { isStubborn: true }).credential;
  const token = readAgent()?.token;
  // The wait gives up after 1 ms, while the execution still counts as running.
  expect(await registry.stopExecution()).toEqual({ hadExecution: true, stopped: false });
  // Rotation gives up before it asks the server, so the token that the work still holds stays
  // valid.
  expect(await registry.rotate()).toMatchObject({ error: 'REQUEST_FAILED' });
  expect(readAgent()?.token).toBe(token);
  // The answer is an error because the work has not ended, yet the revocation was carried out
  // before that was reported.
  expect(await registry.disconnect()).toMatchObject({ error: 'REQUEST_FAILED' });
  expect(readAgent()?.revoked).toBe(true);

  // Below the smallest value of 1, not a whole number, and one above the largest value of 15000.
  for (const stopTimeoutMs of [0, 1.5, 15_001]) {
    expect(() => new AgentExecutions(stopTimeoutMs)).toThrow('INVALID_EXECUTION_STOP_TIMEOUT');
  }
});

test('an agent that the server refuses is told apart from a server that fails', async () => {
  const { registry, changeAgent } = await setUpAgent();
  const begin = () => registry.withExecutionCredential(async () => {}).catch(({ message }) => message);
  const verification = 'GET /api/mobile-automation/auth/agent-session';
  // Two failures, one for the execution and one for the state query after it.
  service.control.fail(verification, 503, undefined, { times: 2 });
  expect(await begin()).toBe('REQUEST_FAILED');
  expect(await registry.getState()).toMatchObject({ error: 'REQUEST_FAILED' });
  // A 403 from something in front of the service says nothing about the agent, so it must not read
  // as a refusal of it.
  const leave = service.control.hideBehindGateway();
  expect(await begin()).toBe('A gateway answered 403');
  expect(await registry.getState()).toMatchObject({ error: 'REQUEST_FAILED' });
  leave();
  const type = 'application/json';
  // A 403 whose body is no readable reason still counts as a refusal, under the general code.
  service.control.answer(verification, 'x'.repeat(5000), { status: 403, type, times: 1 });
  expect(await begin()).toBe('AGENT_AUTH_REJECTED');
  changeAgent({ revoked: true });
  expect(await begin()).toBe('AGENT_REVOKED');
  // The state query goes by the status alone, where the execution was given the reason.
  expect(await registry.getState()).toMatchObject({ error: 'ACCESS_DENIED' });
  changeAgent({ revoked: false, allowedProjects: [] });
  expect(await begin()).toBe('ACCESS_DENIED');
  expect(await registry.getState()).toMatchObject({ error: 'ACCESS_DENIED' });
});

test('tells the server which devices the computer has', async () => {
  const { registry, changeAgent, auth } = await setUpAgent();
  const phone: DeviceInfo = { deviceId: 'R5', platform: 'android', status: 'OFFLINE', isRealDevice: true };
  const report = (...devices: object[]) =>
    registry.reportDeviceInventory(devices as DeviceInfo[]).catch(({ message }) => message);
  const simulator = { deviceId: 'A-1', platform: 'ios', status: 'READY', isRealDevice: false, model: 'Pad' };
  expect(await report(phone, simulator)).toEqual({ status: 'reported', deviceCount: 2 });
  const { body } = service.control.requests('POST /api/mobile-automation/agents/devices').at(-1) ?? {};
  // The simulator comes first although the phone was passed first. Platforms are in capitals,
  // OFFLINE has become DISCONNECTED, and the phone has no model field.
  expect(body).toEqual({
    devices: [
      { deviceKey: 'A-1', platform: 'IOS', status: 'READY', isRealDevice: false, model: 'Pad' },
      { deviceKey: 'R5', platform: 'ANDROID', status: 'DISCONNECTED', isRealDevice: true },
    ],
  });

  changeAgent({ revoked: true });
  expect(await report(phone)).toBe('INVENTORY_REPORT_FAILED');
  await auth.logout();
  // Being signed out is an ordinary answer with a count of 0, whereas the revoked agent above made
  // the report fail.
  expect(await report(phone)).toEqual({ status: 'not-connected', deviceCount: 0 });
});
