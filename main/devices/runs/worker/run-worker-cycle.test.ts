import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { mobileTester, projectId, stepEvent } from '../../../../dev/service/mobile-agent.fixture.ts';
import { type Service, startService } from '../../../../dev/service/service.ts';
import { trustCertificate } from '../../../../dev/service/trust.ts';
import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobileScenario } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { setUpComputer } from '../../../core/agent/agent-computer.fixture.ts';
import { fetchAsAgent } from '../../../core/agent/fetch-as-agent.ts';
import { readData } from '../../../core/http/fetch-api.ts';
import { refuse, startScriptedServer } from '../../webdriver/scripted-server.fixture.ts';
import { outboxFileName } from '../outbox/outbox-file-name.ts';
import { OutboxMemory } from '../outbox/outbox-memory.ts';
import type { OutboxRecord } from '../outbox/outbox-record.ts';
import { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import { hasUnsentResults } from '../outbox-summary/has-unsent-results.ts';
import { OutboxActivity } from '../outbox-summary/outbox-activity.ts';
import { readLocalOutboxSummary } from '../outbox-summary/read-local-outbox-summary.ts';
import { ClaimMemory } from './claim-memory.ts';
import type { ClaimedJob } from './claimed-job.ts';
import { runWorkerCycle } from './run-worker-cycle.ts';

const deviceId = 'phone-1';

let service: Service;
let tester: ReturnType<typeof mobileTester>;
beforeAll(async () => {
  service = await startService();
  trustCertificate(service.certificate.cert);
  tester = mobileTester(service);
});
afterAll(() => service.stop());

/** As if this process had been running for so many seconds. */
function beginProcess(seconds: number): void {
  const uptime = vi.spyOn(process, 'uptime').mockReturnValue(seconds);
  onTestFinished(() => uptime.mockRestore());
}

/** A computer that serves the project, with one phone behind an automation server that a test changes. */
async function setUp(platform: MobilePlatform = 'android') {
  const { auth, registry, name, folder } = setUpComputer(service);
  const agent = await registry.register({ name: name.slice(-50), projectIds: [projectId] });
  const agentId = 'agentId' in agent ? (agent.agentId ?? '') : '';
  const server = await startScriptedServer(platform);
  server.answers['GET /status'] = () => ({ ready: true });
  server.answers['GET /appium/sessions'] = () => [];
  server.answers['GET /source'] = () => '<hierarchy><node bounds="[0,0][9,9]" text="Done"/></hierarchy>';
  const phone: DeviceInfo = { deviceId, platform, status: 'READY', isRealDevice: platform === 'android' };
  const onClaim = vi.fn();
  const hasAndroidApp = vi.fn(async () => true);
  const onLost = vi.fn();
  const workerConsent = { takeResumeArtifactUploads: () => false };
  const outboxFolder = join(folder.path, 'mobile-outbox');
  const engine = {
    hasOwnServer: true,
    ensure: vi.fn(() => Promise.reject(new AppiumSetupError('INSTALL_REQUIRED'))),
  };
  const options = {
    agentRegistry: registry,
    auth,
    deviceBridge: {
      listDevices: async () => [phone],
      readEmulatorName: vi.fn(),
      readInstalledAndroidBuild: vi.fn(),
      hasAndroidApp,
    },
    automationServer: server.origin,
    assertConsent: vi.fn(),
    mobileSecretVault: { resolve: vi.fn() },
    readIosSigning: vi.fn(),
    outboxFolder,
    outboxActivity: new OutboxActivity(),
    artifactCipher: folder.cipher,
    workerConsent,
    claimMemory: new ClaimMemory(),
    onLost,
    currentEngine: () => engine,
  };
  const readSummary = () => {
    const identity = () => auth.getLocalIdentity();
    const context = { directory: outboxFolder, identity, activity: options.outboxActivity };
    const account = { serverUrl: service.origin, userId: 'usr_seoyeon' };
    return readLocalOutboxSummary(context, { ...account, selection: null });
  };
  const hasUnsent = () => {
    const agent = { serverUrl: service.origin, userId: 'usr_seoyeon', agentId };
    return hasUnsentResults(outboxFolder, agent, options.outboxActivity);
  };
  const cycle = (stopped = new AbortController().signal) =>
    runWorkerCycle(options, { deviceId, platform }, onClaim, stopped);
  await cycle();

  const device = service.control.records.agentDevices.where({ agentId }).first();
  const queue = async (change: Partial<MobileScenario> = {}) => {
    const { id: runId } = (await tester.queue((await tester.saveVersion(platform)).id, device?.id ?? ''))
      .data;
    const run = service.control.records.mobileRuns.find(runId);
    if (!run) throw new Error('The run was not queued');
    const scenarioSnapshot = { ...run.scenarioSnapshot, ...change } as MobileScenario;
    service.control.records.mobileRuns.change(run, { scenarioSnapshot });
    return runId as string;
  };
  /** Opens the outbox as another process would. */
  const openElsewhere = () => {
    const identity = { serverUrl: service.origin, userId: auth.getLocalIdentity()?.userId ?? '', agentId };
    const path = join(outboxFolder, outboxFileName(identity, 'android', deviceId));
    return SqliteResultOutbox.open(path, identity, { memory: new OutboxMemory() });
  };
  /** Takes a queued run and dies in the middle of it, after so many steps. */
  const dieInRun = async (steps: number, last?: Partial<OutboxRecord>) => {
    const runId = await queue();
    const claim = (await registry.withExecutionCredential(async (credential) => {
      const body = { deviceKey: deviceId, platform: 'ANDROID', supportedExecutionVersions: [1] };
      return readData(await fetchAsAgent(credential, 'agent/claim', { method: 'POST', body }));
    })) as ClaimedJob;
    const outbox = await openElsewhere();
    const { attemptId, fencingToken } = claim;
    outbox.beginExecution(claim);
    for (let sequence = 0; sequence < steps; sequence += 1) {
      const event = StepEvent.parse(stepEvent(attemptId, sequence));
      const record = { id: event.eventId, attemptId, sequence, event, fencingToken, projectId };
      outbox.enqueue(sequence === steps - 1 ? { ...record, ...last } : record);
    }
    outbox.close();
    return runId;
  };
  /** Signs out and in again, which makes the computer another agent, and begins to look for runs. */
  const becomeOther = async () => {
    await registry.disconnect();
    await registry.register({ name: name.slice(-50), projectIds: [projectId] });
    vi.spyOn(workerConsent, 'takeResumeArtifactUploads').mockReturnValueOnce(true);
    await cycle();
  };
  const files = () => readdirSync(outboxFolder).filter((file) => file.endsWith('.sqlite'));
  return {
    server,
    phone,
    hasAndroidApp,
    engine,
    registry,
    agentId,
    onClaim,
    cycle,
    queue,
    dieInRun,
    becomeOther,
    readSummary,
    hasUnsent,
    files,
    outboxFolder,
    onLost,
  };
}

test('carries out a queued run, shows its last screen and keeps looking afterwards', async () => {
  const { registry, cycle, queue, onClaim } = await setUp();
  const runId = await queue();
  // Another test uses the agent.
  expect(await registry.withExecutionCredential(() => cycle())).toEqual({ status: 'idle' });
  expect(await cycle()).toMatchObject({ status: 'completed' });
  // Whoever stops the polling learns of the test before the service tells its name.
  expect(onClaim).toHaveBeenNthCalledWith(1, undefined);
  expect(onClaim).toHaveBeenCalledWith(expect.objectContaining({ runId, appId: 'example.dalmuri.app' }));
  const run = await tester.run(runId);
  expect(run).toMatchObject({ status: 'COMPLETED', overallVerdict: 'PASSED' });
  const { data: screenshots } = await tester.ask('GET', `attempts/${run.attempts[0].id}/artifacts`);
  expect(screenshots.items).toMatchObject([{ kind: 'SCREENSHOT', availability: 'AVAILABLE' }]);
  expect(await cycle()).toEqual({ status: 'idle' });
});

test('a scenario that no device could carry out is answered at once, and the next run has its turn', async () => {
  const { cycle, queue, server } = await setUp();
  const step = { id: 'same', action: 'tap', selectorValue: 'start' } as const;
  const malformed = await queue({ steps: [step, step] });
  const next = await queue();
  expect(await cycle()).toMatchObject({ status: 'completed', summary: { overallVerdict: 'BLOCKED' } });
  expect(server.routes()).not.toContain('POST /session');
  expect(await tester.run(malformed)).toMatchObject({
    overallVerdict: 'BLOCKED',
    attempts: [
      {
        errorMessage: 'INVALID_MOBILE_SCENARIO',
        events: [{ sequence: 0 }],
        sessionCleanupConfirmedAt: expect.any(String),
      },
    ],
  });
  await cycle();
  expect(await tester.run(next)).toMatchObject({ overallVerdict: 'PASSED' });
});

test('an outbox that nobody can understand is put aside, and the phone tested all the same', async () => {
  const { cycle, queue, files, outboxFolder, onLost, becomeOther } = await setUp();
  const [name = ''] = files();
  const path = join(outboxFolder, name);
  const sound = readFileSync(path);
  const damages = [
    () => writeFileSync(path, sound.subarray(0, sound.length / 2)),
    () => {
      writeFileSync(path, 'rubbish'.repeat(1000));
      writeFileSync(`${path}.claim`, 'rubbish');
    },
    () => {
      rmSync(path);
      mkdirSync(path);
    },
    () => {
      const file = new DatabaseSync(path);
      file.exec('PRAGMA user_version = 99');
      file.close();
    },
  ];
  for (const damage of damages) {
    damage();
    await queue({ steps: [] });
    expect(await cycle()).toMatchObject({ status: 'completed' });
  }
  expect(onLost.mock.calls).toEqual(damages.map(() => [name]));
  const aside = () => readdirSync(outboxFolder).filter((file) => file.endsWith('.unreadable'));
  expect(aside()).not.toEqual([]);
  await becomeOther();
  expect(aside()).toEqual([]);
});

test('what cannot be sent stays, and is sent once before the next run', async () => {
  const { cycle, hasUnsent, queue } = await setUp();
  const runId = await queue();
  const reconnect = service.control.fail('POST /api/mobile-automation/attempts/:attemptId/events', 503);
  expect(await cycle()).toMatchObject({ status: 'waiting', blockedReason: 'RESULT_RECOVERY_REQUIRED' });
  expect(await tester.run(runId)).toMatchObject({ status: 'RUNNING', attempts: [{ events: [] }] });
  expect(hasUnsent()).toBe(true);
  reconnect();
  expect(await cycle()).toEqual({ status: 'idle' });
  expect(hasUnsent()).toBe(false);
  const { overallVerdict, attempts, scenarioSnapshot } = await tester.run(runId);
  expect(overallVerdict).toBe('PASSED');
  expect(attempts[0].events).toHaveLength(scenarioSnapshot.steps.length + 1);
});

test('a gateway in place of the service costs neither the agent nor a queued run, a result or a picture', async () => {
  const { cycle, queue, readSummary, server } = await setUp();
  const running = await queue();
  const waiting = await queue();
  let leave: (() => void) | undefined;
  onTestFinished(() => leave?.());
  // The last picture is taken by then.
  server.answers['DELETE '] = () => {
    leave ??= service.control.hideBehindGateway();
  };
  expect(await cycle()).toMatchObject({ status: 'waiting', blockedReason: 'RESULT_RECOVERY_REQUIRED' });
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: 'SERVICE_UNAVAILABLE' });
  expect(await readSummary()).toMatchObject({ account: { pendingArtifacts: 1, quarantinedArtifacts: 0 } });
  leave?.();
  expect(await cycle()).toMatchObject({ status: 'completed' });
  for (const runId of [running, waiting]) {
    expect(await tester.run(runId)).toMatchObject({ overallVerdict: 'PASSED' });
  }
});

test('events that the server will never take stay here, and hold up nothing', async () => {
  const { cycle, queue } = await setUp();
  const events = 'POST /api/mobile-automation/attempts/:attemptId/events';
  const runId = await queue();
  const accept = service.control.fail(events, 409);
  expect(await cycle()).toMatchObject({ status: 'completed' });
  const tries = service.control.requests(events).length;
  // The server waits for the end of the run, and hears of it from the user.
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' });
  expect(await cycle()).toEqual({ status: 'idle' });
  expect(service.control.requests(events)).toHaveLength(tries);
  expect((await tester.run(runId)).attempts).toMatchObject([{ events: [] }]);
  accept();
});

test('a run that was given away unheard is carried out, and a server that is slow to give it up has time', async () => {
  const { cycle, queue } = await setUp();
  const runId = await queue();
  const claims = 'POST /api/mobile-automation/agent/claim';
  service.control.loseReply(claims, { times: 1 });
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: 'SERVICE_UNAVAILABLE' });
  const reason = 'DEVICE_HAS_UNCLEANED_ATTEMPT';
  const refusal = JSON.stringify({ code: 200, data: { claimed: false, reason } });
  service.control.answer(claims, refusal, { type: 'application/json', times: 1 });
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: reason });
  expect(await cycle()).toMatchObject({ status: 'completed' });
  expect(await tester.run(runId)).toMatchObject({ overallVerdict: 'PASSED' });

  const { cycle: cycleElsewhere } = await setUp();
  service.control.answer(claims, refusal, { type: 'application/json', times: 1 });
  expect(await cycleElsewhere()).toEqual({ status: 'blocked', blockedReason: reason });
});

test('a phone that is away is waited for, whoever notices', async () => {
  const away = { status: 'waiting', blockedReason: 'DEVICE_NOT_READY' };
  const { cycle, phone, queue } = await setUp();
  const runId = await queue();
  phone.status = 'OFFLINE';
  expect(await cycle()).toEqual(away);
  phone.status = 'READY';
  const refusal = JSON.stringify({ code: 200, data: { claimed: false, reason: 'DEVICE_NOT_READY' } });
  const claims = 'POST /api/mobile-automation/agent/claim';
  service.control.answer(claims, refusal, { type: 'application/json', times: 1 });
  expect(await cycle()).toEqual(away);
  expect(await cycle()).toMatchObject({ status: 'completed' });
  expect(await tester.run(runId)).toMatchObject({ overallVerdict: 'PASSED' });
});

test('a run that was reported to its end is not reported again when the outbox gets lost', async () => {
  const { cycle, files, outboxFolder, onLost, queue } = await setUp();
  await queue();
  await cycle();
  const events = 'POST /api/mobile-automation/attempts/:attemptId/events';
  const reports = service.control.requests(events).length;
  const [name = ''] = files();
  writeFileSync(join(outboxFolder, name), 'rubbish');
  expect(await cycle()).toEqual({ status: 'idle' });
  expect(onLost).toHaveBeenCalled();
  expect(service.control.requests(events)).toHaveLength(reports);
});

test('an agent that is revoked in the middle stops at once, and its user gives the phone free', async () => {
  const { agentId, cycle, queue, server } = await setUp();
  const runId = await queue();
  server.answers['POST /element/e1/click'] = async () => {
    await tester.ask('POST', `agents/${agentId}/revoke`);
  };
  const confirmation = 'POST /api/mobile-automation/attempts/:attemptId/revoked-cleanup';
  service.control.fail(confirmation, 503, undefined, { times: 2 });
  expect(await cycle()).toMatchObject({ status: 'blocked', blockedReason: 'AGENT_REVOKED' });
  expect(server.routes().filter((route) => route.endsWith('/click'))).toHaveLength(1);
  const [attempt] = (await tester.run(runId)).attempts;
  expect(attempt.sessionCleanupConfirmedAt).toEqual(expect.any(String));
  expect(await cycle()).toEqual({ status: 'blocked', blockedReason: 'AGENT_REVOKED' });
});

test('what a revoked agent has left goes once its user has been told', async () => {
  const { becomeOther, cycle, files, queue, readSummary } = await setUp();
  await queue();
  const events = 'POST /api/mobile-automation/attempts/:attemptId/events';
  const reconnect = service.control.fail(events, 503);
  await cycle();
  await becomeOther();
  reconnect();
  // This one has left nothing, and goes with the next sign-out.
  await becomeOther();
  expect(files()).toHaveLength(2);
  expect(await readSummary()).toMatchObject({ reasons: ['AGENT_REVOKED'] });
  await becomeOther();
  expect(files()).toHaveLength(1);
  expect(await readSummary()).toMatchObject({ account: { pendingEvents: 0 }, reasons: [] });
});

test('a phone on which no session could begin is free as soon as that is proven', async () => {
  const { cycle, hasAndroidApp, queue, registry, server } = await setUp();
  const refused = await queue();
  const begin = server.answers['POST /session'];
  server.answers['POST /session'] = refuse(500, 'session not created');
  hasAndroidApp.mockResolvedValueOnce(false);
  expect(await cycle()).toMatchObject({ status: 'completed', summary: { overallVerdict: 'BLOCKED' } });
  expect((await tester.run(refused)).attempts[0]).toMatchObject({
    sessionCleanupConfirmedAt: expect.any(String),
    errorMessage: expect.stringContaining('APP_NOT_INSTALLED'),
  });

  // Stopped while it waits for a session that comes all the same.
  const stopped = await queue();
  const session = { id: 's/1', capabilities: { platformName: 'Android', udid: deviceId } };
  let sessions: (typeof session)[] = [];
  server.answers['GET /appium/sessions'] = () => sessions;
  server.answers['GET /appium/capabilities'] = () => session;
  server.answers['DELETE '] = () => {
    sessions = [];
  };
  const stop = Promise.withResolvers<unknown>();
  server.answers['POST /session'] = async (...call) => {
    stop.resolve(registry.stopExecution());
    // Whoever looks too early finds no session.
    await wait(50);
    sessions = [session];
    return begin?.(...call);
  };
  expect(await cycle()).toMatchObject({ status: 'stopped', summary: { status: 'CANCELLED' } });
  expect(await stop.promise).toEqual({ hadExecution: true, stopped: true });
  expect(server.routes()).toContain('DELETE ');
  const [attempt] = (await tester.run(stopped)).attempts;
  expect(attempt).toMatchObject({ status: 'ERROR', verdict: 'NOT_EVALUATED' });
  expect(attempt.sessionCleanupConfirmedAt).not.toBeNull();
});

test('a phone whose session was not proven to have ended is free again as soon as it is', async () => {
  const { cycle, dieInRun, engine, server } = await setUp();
  engine.hasOwnServer = false;
  const runId = await dieInRun(1, { isFinal: true, finalVerdict: 'PASSED', sessionCleanupConfirmed: false });
  server.answers['GET /appium/sessions'] = refuse(500, 'unknown command');
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' });
  const [told] = (await tester.run(runId)).attempts;
  expect(told).toMatchObject({ verdict: 'PASSED', sessionCleanupConfirmedAt: null });
  server.answers['GET /appium/sessions'] = () => [];
  expect(await cycle()).toEqual({ status: 'idle' });
  const [freed] = (await tester.run(runId)).attempts;
  const { events, verdict } = told;
  expect(freed).toMatchObject({ events, verdict, sessionCleanupConfirmedAt: expect.any(String) });
});

test("beside somebody's own automation server, which lists nothing, a cancelled run leaves its phone free", async () => {
  const { cycle, queue, server } = await setUp();
  const polling = new AbortController();
  server.answers['GET /appium/sessions'] = refuse(404, 'unknown command');
  const begin = server.answers['POST /session'];
  server.answers['POST /session'] = async (...call) => {
    polling.abort();
    await wait(50);
    return begin?.(...call);
  };
  const runId = await queue();
  const stopped = { status: 'stopped', summary: { sessionCleanupConfirmed: true } };
  expect(await cycle(polling.signal)).toMatchObject(stopped);
  expect(server.routes()).toContain('DELETE ');
  expect((await tester.run(runId)).attempts[0].sessionCleanupConfirmedAt).not.toBeNull();
  expect(await cycle()).toEqual({ status: 'idle' });
});

test('after a kill, a phone behind such a server is free once the session there must have ended', async () => {
  const { cycle, dieInRun, engine, server } = await setUp();
  server.answers['GET /appium/sessions'] = refuse(404, 'unknown command');
  engine.hasOwnServer = false;
  const uncleaned = { status: 'waiting', blockedReason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' };
  for (const [steps, tooSoon, later] of [
    [2, 50, 80],
    // Its session may have been about to begin.
    [0, 150, 200],
  ] as const) {
    const runId = await dieInRun(steps);
    beginProcess(tooSoon);
    expect(await cycle()).toEqual(uncleaned);
    beginProcess(later);
    expect(await cycle()).toEqual({ status: 'idle' });
    expect(await tester.run(runId)).toMatchObject({ overallVerdict: 'BLOCKED' });
  }
});

test('the service learns why an iOS device begins no session', async () => {
  const { cycle, queue, server } = await setUp('ios');
  const runId = await queue();
  server.answers['POST /session'] = refuse(500, 'session not created', 'Device is not trusted');
  await cycle();
  expect(await tester.run(runId)).toMatchObject({
    overallVerdict: 'BLOCKED',
    attempts: [{ events: [{ action: 'completeExecution', errorCode: 'IOS_DEVICE_NOT_TRUSTED' }] }],
  });
});

test('a run in whose middle the application was killed gets its verdict once its phone is proven free', async () => {
  const { cycle, dieInRun, engine } = await setUp();
  const begun = await dieInRun(2);
  expect(await cycle()).toEqual({ status: 'idle' });
  expect(await tester.run(begun)).toMatchObject({
    overallVerdict: 'BLOCKED',
    attempts: [{ events: [{ sequence: 0 }, { sequence: 1 }, { sequence: 2, action: 'completeExecution' }] }],
  });

  // A server from before may still begin the session that the killed application had asked for.
  engine.hasOwnServer = false;
  beginProcess(20);
  const justBegun = await dieInRun(0);
  expect(await cycle()).toEqual({ status: 'waiting', blockedReason: 'DEVICE_HAS_UNCLEANED_ATTEMPT' });
  engine.hasOwnServer = true;
  expect(await cycle()).toEqual({ status: 'idle' });
  expect(await tester.run(justBegun)).toMatchObject({ overallVerdict: 'BLOCKED' });
});
