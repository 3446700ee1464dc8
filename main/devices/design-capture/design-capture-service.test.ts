/*
 * Runs whole captures against a started service, a scripted automation server and a made-up device
 * list. The tests change one answer of these at a time, then look at three things besides the
 * reply: the leases that the service holds, the routes that the automation server was asked for,
 * and whether the device use still counts as capturing. The service is shared by the tests, while
 * the rest is set up anew by openCapture.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type Service, startService } from '../../../dev/service/service.ts';
import type { DesignCaptureStartRequest } from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { DeviceUse } from '../../core/activity/device-use.ts';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import { refuse, startScriptedServer, tinyPng } from '../webdriver/scripted-server.fixture.ts';
import { DesignCaptureService } from './design-capture-service.ts';

const projectId = 'prj_dalmuri';
const phone: DeviceInfo = { deviceId: 'phone-1', platform: 'android', status: 'READY', isRealDevice: true };
/** Each start uses up a ticket of its own. */
const request = (): DesignCaptureStartRequest => ({
  projectId,
  platform: 'ANDROID',
  deviceId: phone.deviceId,
  consentTicket: crypto.randomUUID(),
});

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

/** A computer that serves the project, with one phone whose automation server a test changes. */
async function openCapture() {
  const { auth, registry, name } = setUpComputer(service);
  // A capture is refused for a project that the agent's credential does not list, so the
  // registration has to name it.
  await registry.register({ name: name.slice(-50), projectIds: [projectId] });
  const server = await startScriptedServer();
  server.answers['GET /status'] = () => ({ ready: true });
  // Accepts whatever ticket it is given until a test makes it reject.
  const consume = vi.fn(async () => ({}) as never);
  const listDevices = vi.fn(async () => [phone]);
  const deviceUse = new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'stopped' });
  const capture = new DesignCaptureService({
    auth,
    agentRegistry: registry,
    consentService: { consume },
    deviceBridge: { listDevices },
    deviceUse,
    readIosSigning: async () => null,
    automationServer: server.origin,
    // Without a decoded picture there is no preview, so these tests look at full-size snapshots
    // and at the status of a frame reply.
    decodePicture: () => undefined,
  });
  // Registered here rather than at the end of each test, so that a session is stopped even when an
  // expectation fails halfway.
  onTestFinished(() => capture.stopAll());
  return { capture, server, consume, listDevices, deviceUse };
}

const leases = () => service.control.records.inspectLeases.where({}).all();
/**
 * For tests that need a running session: a refused start throws its code here instead of failing
 * later on a missing session.
 */
const start = async (capture: DesignCaptureService) => {
  const reply = await capture.start(request());
  if (!reply.success) throw new Error(reply.code);
  return reply.session;
};

beforeEach(() => {
  // The service outlives the single test, so a lease left by one would otherwise block or miscount
  // the next.
  for (const lease of leases()) service.control.records.inspectLeases.remove(lease);
});

test('holds one device until it is stopped, and the next start waits until that has been left', async () => {
  const { capture, server, deviceUse } = await openCapture();
  const { sessionId, appIdentifier } = await start(capture);
  expect(appIdentifier).toBe('example.dalmuri.app');
  // The second request has a fresh ticket, so it is the running session and not a used ticket that
  // refuses it.
  expect(await capture.start(request())).toEqual({ success: false, code: 'BUSY' });
  expect(leases()).toHaveLength(1);

  const snapshot = (seq: number) => capture.snapshot({ sessionId, seq });
  // Pictures arrive some time after the start has been answered, so the first one has to be waited
  // for.
  await vi.waitFor(async () => expect(await snapshot(1)).toMatchObject({ width: 1, pngBase64: tinyPng }));
  expect(await snapshot(2)).toEqual({ success: false, code: 'STALE_FRAME' });
  expect(await capture.readFrame({ sessionId: crypto.randomUUID(), after: 0 })).toBeNull();

  // Deliberately not awaited yet: the next start comes while the first session is still leaving,
  // and has to wait for it by itself instead of answering BUSY.
  const stopped = capture.stop({ sessionId });
  const next = await start(capture);
  await stopped;
  expect(server.routes().filter((route) => route === 'POST /session')).toHaveLength(2);
  // Picture 1 belonged to the first session. Its id is no longer known once a second session has
  // taken its place.
  expect(await snapshot(1)).toEqual({ success: false, code: 'INPUT_INVALID' });
  await capture.stopAll();
  // An ended session can still be read until another replaces it, which is how a page learns the
  // reason.
  expect(await capture.readFrame({ sessionId: next.sessionId, after: 0 })).toMatchObject({
    status: 'ended',
    endedCode: 'SESSION_CHANGED',
  });
  expect(leases()).toEqual([]);
  expect(deviceUse.isCapturing).toBe(false);
});

test('a service that is busy for a moment ends nothing', async () => {
  const { capture } = await openCapture();
  const { sessionId } = await start(capture);
  const renewal = 'PATCH /api/mobile-automation/inspect-sessions/:sessionId';
  // Renewals made before the failures were set up are left out of the count below.
  const { length } = service.control.requests(renewal);
  service.control.fail(renewal, 429, undefined, { times: 1 });
  service.control.fail(renewal, 503, undefined, { times: 1 });
  // The lease has to be refused twice and then renewed. arrayContaining ignores the order, so it
  // does not matter which refusal comes first.
  await vi.waitFor(() => {
    const answers = service.control.requests(renewal).slice(length);
    expect(answers.map(({ status }) => status)).toEqual(expect.arrayContaining([503, 429, 200]));
  });
  expect(await capture.readFrame({ sessionId, after: 0 })).toMatchObject({ status: 'live' });
});

test('a start that is given up ends, and leaves its phone as soon as the session has begun after all', async () => {
  const { capture, server, deviceUse } = await openCapture();
  const begin = server.answers['POST /session'];
  const asked = Promise.withResolvers<void>();
  const begun = Promise.withResolvers<void>();
  // Splits the session's start in two: `asked` tells that the request has reached the server, and
  // `begun` holds its answer back. That lets the stop fall exactly in between.
  server.answers['POST /session'] = async (...call) => {
    asked.resolve();
    await begun.promise;
    return begin?.(...call);
  };
  // With an empty list the server can tell that no session is left on the phone, which the release
  // of the lease depends on.
  server.answers['GET /appium/sessions'] = () => [];
  const given = request();
  const starting = capture.start(given);
  await asked.promise;
  // The start has not been answered yet, so the caller knows no session id but its own ticket, and
  // stops by that.
  const stopped = capture.stop({ sessionId: given.consentTicket });
  begun.resolve();
  expect(await starting).toMatchObject({ success: false, code: 'ENDED' });
  await stopped;
  expect(leases()).toEqual([]);
  expect(deviceUse.isCapturing).toBe(false);
});

type Setting = Awaited<ReturnType<typeof openCapture>>;

// Each row names what is missing, takes it away from a working set-up, and gives the code expected
// for it. The failures set on the shared service hold for one request, so they do not reach the
// next row.
test.for<[string, (setting: Setting) => unknown, object]>([
  ['consent', ({ consume }) => consume.mockRejectedValue(new Error()), { code: 'CONSENT_REQUIRED' }],
  ['the phone', ({ listDevices }) => listDevices.mockResolvedValue([]), { code: 'DEVICE_UNAVAILABLE' }],
  ['the engine', ({ server }) => delete server.answers['GET /status'], { code: 'ENGINE_UNAVAILABLE' }],
  [
    'a free phone',
    () => service.control.fail('POST /api/mobile-automation/inspect-sessions', 409, undefined, { times: 1 }),
    { code: 'LEASE_UNAVAILABLE' },
  ],
  [
    'the target app',
    () =>
      service.control.answer(`GET /api/projects/${projectId}`, JSON.stringify({ data: { id: projectId } }), {
        times: 1,
      }),
    { code: 'TARGET_MISSING' },
  ],
])('does not touch a device without %s', async ([, spoil, reply]) => {
  const setting = await openCapture();
  spoil(setting);
  expect(await setting.capture.start(request())).toEqual({ success: false, ...reply });
  // No session was asked for, and neither a lease nor the capture slot is left behind, however far
  // the checks had come.
  expect(setting.server.routes()).not.toContain('POST /session');
  expect(leases()).toEqual([]);
  expect(setting.deviceUse.isCapturing).toBe(false);
});

test('a phone stays leased unless the automation server can tell that no session runs on it', async () => {
  const { capture, server } = await openCapture();
  // The server refuses the session and has no answer set for its session list. Nothing then proves
  // the phone free, so the lease stays and the reply says so.
  server.answers['POST /session'] = refuse(500, 'session not created');
  const refused = { success: false, code: 'START_FAILED', sessionCleanupConfirmed: false };
  expect(await capture.start(request())).toEqual(refused);
  // Removed by hand, since the lease kept on purpose would stand in the way of the second start.
  for (const lease of leases()) service.control.records.inspectLeases.remove(lease);

  // The same refusal, but now the server lists no sessions. That is proof enough to give the phone
  // back, and the reply drops its warning.
  server.answers['GET /appium/sessions'] = () => [];
  expect(await capture.start(request())).toEqual({ success: false, code: 'START_FAILED' });
  expect(leases()).toEqual([]);
});
