/*
 * Gives tests a person and any number of computers to run scenarios on phones with. The person's
 * requests go through the service's control, while a computer uses plain HTTP with the token it
 * got for a connection code. begin shows the whole path: save a version, queue it for the phone,
 * claim the attempt and send a heartbeat. stepEvent and finalReport build the bodies with which an
 * attempt is reported afterwards.
 */
import { randomUUID } from 'node:crypto';
import type { MobilePlatform } from '../../shared/contracts/primitives.ts';
import type { Service } from './service.ts';

export const projectId = 'prj_dalmuri';
const phone = { platform: 'ANDROID', status: 'READY', isRealDevice: true };
const abilities = { platform: 'ANDROID', supportedExecutionVersions: [1, 2] };

/** A person who tests on phones, and computers that speak to the service as the desktop does. */
export function mobileTester(service: Service) {
  const ask = (method: string, path: string, body?: object) =>
    service.control.as('seoyeon', method, `/api/mobile-automation/${path}`, body);

  const queue = (scenarioVersionId: string, targetDeviceId: string, more?: object) => {
    // A new key for each call, so queueing the same version twice asks for two runs; more can set
    // the key to repeat one.
    const run = { projectId, scenarioVersionId, targetDeviceId, idempotencyKey: randomUUID() };
    return ask('POST', 'runs', { ...run, ...more });
  };

  /** A newly registered computer with one phone. */
  async function connectAgent() {
    const { code } = (await ask('POST', 'auth/connection-code', { projectIdScope: [projectId] })).data;
    const about = { code, agentName: 'Test', os: 'linux-x64', appVersion: '1.0.0' };
    const send = async (path: string, body: object, headers = {}) => {
      const address = `${service.origin}/api/mobile-automation/${path}`;
      const response = await fetch(address, { method: 'POST', headers, body: JSON.stringify(body) });
      // Only the body is returned, so a refused request shows in its messageKey and not in a
      // status.
      return JSON.parse(await response.text());
    };
    const { agentToken, agentId } = (await send('auth/exchange-code', about)).data;
    const tell = (path: string, body: object) => send(path, body, { authorization: `Bearer ${agentToken}` });
    // Contains the agent's id, so that phones of different computers don't share a key.
    const deviceKey = `phone-${agentId}`;
    const { devices } = (await tell('agents/devices', { devices: [{ ...phone, deviceKey }] })).data;
    const deviceId: string = devices[0].id;
    const claim = async () => (await tell('agent/claim', { ...abilities, deviceKey })).data;
    const device = async () => (await ask('GET', `agents/devices?agentId=${agentId}`)).data[0];
    /** Queues a run and begins it. */
    const begin = async () => {
      // claim names only the phone and no run, so this expects nothing else to be waiting for it.
      const { id: runId } = (await queue((await saveVersion()).id, deviceId)).data;
      const { attemptId, fencingToken } = await claim();
      const heartbeat = () => tell(`attempts/${attemptId}/heartbeat`, { fencingToken });
      await heartbeat();
      return { runId, attemptId, fencingToken, heartbeat };
    };
    return { agentId, agentToken, deviceId, tell, claim, device, begin };
  }

  /** A version with one step for each step of a test case of the project. */
  async function saveVersion(platform: MobilePlatform = 'android') {
    const { records } = service.control;
    const testCaseId = records.testCases.where({ projectId }).first()?.id ?? '';
    const target = { action: 'tap', selectorStrategy: 'resourceId', selectorValue: 'start' };
    // Numbered from 0 like the default stepId of stepEvent: the event with sequence 1 belongs to
    // step-1.
    const steps = records.testCaseSteps
      .where({ testCaseId })
      .all()
      .map(({ id: tcStepId }, index) => ({ id: `step-${index}`, tcStepId, ...target }));
    const unassigned = { runId: 'unassigned', attemptId: 'unassigned', scenarioVersion: 1 };
    const app = { platform, appId: 'example.dalmuri.app', startMode: 'CLEAN_START' };
    const definition = { protocolVersion: 1, ...unassigned, ...app, steps };
    return (await ask('POST', 'scenarios', { projectId, testCaseId, definition })).data;
  }

  return {
    ask,
    queue,
    connectAgent,
    saveVersion,
    run: async (id: string) => (await ask('GET', `runs/${id}`)).data,
  };
}

export function stepEvent(attemptId: string, sequence: number, stepId = `step-${sequence}`) {
  const facts = { action: 'tap', verdict: 'PASSED', durationMs: 5, timestamp: Date.now() };
  // The id follows from the attempt and the step, so reporting a step again gives the same
  // eventId, even though its timestamp differs.
  return { ...facts, eventId: `evt_${attemptId}_${stepId}`, attemptId, stepId, sequence };
}

export function finalReport(attemptId: string, fencingToken: number, sequence: number) {
  // Its own stepId keeps this event's id apart from those of the steps, whatever the sequence.
  const events = [stepEvent(attemptId, sequence, 'step_completion')];
  return { fencingToken, events, isFinal: true, sessionCleanupConfirmed: true, finalVerdict: 'PASSED' };
}
