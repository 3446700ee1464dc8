/*
 * Tests the inspector as a whole, with the development service, an automation server and simulated
 * phones in place of real ones. `openInspector` registers a computer and builds an inspector
 * around a phone of its own, `useApp` plays the person holding that phone, and `watchRequests`
 * records what the automation server is asked. Many tests end by looking at the leases on the
 * service, since an empty list shows that the device was given back.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { openDevices } from '../../../dev/devices/devices.ts';
import { pixel } from '../../../dev/devices/sample-phones.ts';
import { type Service, startService } from '../../../dev/service/service.ts';
import { startAutomation } from '../../../dev/test/start-automation.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { InspectorSaveRequest } from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { DeviceUse } from '../../core/activity/device-use.ts';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import { AdbManager } from '../android/adb-manager.ts';
import { DeviceBridge } from '../connected/device-bridge.ts';
import { IosManager } from '../ios/ios-manager.ts';
import { WebDriverClient } from '../webdriver/webdriver-client.ts';
import { createInspector } from './create-inspector.ts';

/**
 * Has to name a project that the service holds with an app for each platform, because `appOn`
 * looks them up there.
 */
const projectId = 'prj_dalmuri';
const appIdentifier = 'example.dalmuri.app';

const folder = mkdtempSync(join(tmpdir(), 'vostrel-inspector-'));
const { phones, environment } = openDevices(folder);
const sdk = environment.ANDROID_SDK_ROOT;

let service: Service;
let automation: Awaited<ReturnType<typeof startAutomation>>;
// Shared by all the tests in here, so whatever a test changes on the service has to be undone or
// to wear off.
beforeAll(async () => {
  service = await startService();
  automation = await startAutomation(sdk);
});
// Both servers stop before the folder made for the phones is removed.
afterAll(async () => {
  await automation.stop();
  await service.stop();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Reads the leases of the whole service, not of one phone, so a lease left behind by an earlier
 * test would show up too.
 */
const leases = () => service.control.records.inspectLeases.where({}).all();
const appOn = (platform: 'ANDROID' | 'IOS') =>
  service.control.records.mobileApps.where({ projectId, platform }).first()?.id ?? '';

/** A computer that serves the project, with an Android phone of its own, or with one that only lists as connected. */
async function openInspector(listed?: DeviceInfo) {
  const { auth, registry, name } = setUpComputer(service);
  await registry.register({ name: name.slice(-50), projectIds: [projectId] });
  // A new serial for each inspector keeps the app state and the command history of one test away
  // from the next.
  const serial = crypto.randomUUID();
  phones.plugIn({ ...pixel, serial });
  const automationServer = automation.origin;
  const deviceBridge = new DeviceBridge({
    android: new AdbManager(join(sdk, 'platform-tools/adb')),
    ios: new IosManager(),
    automationServer,
    // The bridge is told of no sessions that are already known.
    getKnownSessions: () => [],
  });
  // Replaces what the bridge finds by the one given device, so the iOS tests need no simulator
  // attached.
  if (listed) vi.spyOn(deviceBridge, 'listDevices').mockResolvedValue([listed]);
  const inspector = createInspector({
    auth,
    agentRegistry: registry,
    automationServer,
    // No signing settings, which is what makes the start on a real iOS device fail later on.
    readIosSigning: async () => null,
    deviceUse: new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'stopped' }),
    deviceBridge,
    // Grants each request and takes the ticket off, so these tests do not cover consent itself.
    consumeInspectorConsent: async ({ consentTicket, ...request }) => request,
  });
  // The ticket is made once, so repeated calls of `open` send the same one.
  const selection = {
    projectId,
    appId: appOn(listed ? 'IOS' : 'ANDROID'),
    deviceId: listed?.deviceId ?? serial,
    consentTicket: crypto.randomUUID(),
  };
  const sessions = inspector.inspectorSessions;
  return {
    ...inspector,
    sessions,
    selection,
    open: () => sessions.open(selection),
  };
}

/** Uses the app as whoever holds the phone does. Its first start takes as long as the machine needs. */
async function useApp(deviceId: string, tapped?: string): Promise<void> {
  // A client of its own, apart from the inspector's, whose session is over before the inspector
  // begins.
  const finger = new WebDriverClient({ serverUrl: automation.origin, platform: 'android', deviceId });
  const patience = { sessionStartTimeoutMs: 120_000 };
  // `noReset` keeps the state of the app, so a screen reached by a tap is still there for the
  // inspection that follows.
  await finger.startSession(appIdentifier, { 'appium:noReset': true }, patience);
  // Without a name to tap, the app is merely started.
  const button = tapped && (await finger.findElement('resourceId', `${appIdentifier}:id/${tapped}`));
  if (button) await finger.tapElement(button.id);
  await finger.endSession();
}

/** What the automation server is asked from now on. */
function watchRequests(): () => string[] {
  // The spy lets the calls through and only records them. It is removed when the test finishes.
  const fetching = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => fetching.mockRestore());
  // Gives back a function, so the list is read when asked for and includes later calls. A session
  // id of 36 characters becomes `:id`, which turns a read of the page source into `GET
  // /session/:id/source` whatever session it was.
  return () =>
    fetching.mock.calls
      .filter(([url]) => String(url).startsWith(automation.origin))
      .map(([url, call]) => `${call?.method} ${new URL(String(url)).pathname.replace(/[\w-]{36}/, ':id')}`);
}

const pick = ({ captureId, elements }: ScreenCapture, id: string) => {
  // Found by its full Android resource id: `start` is looked up as `example.dalmuri.app:id/start`.
  const element = elements.find(({ resourceId }) => resourceId === `${appIdentifier}:id/${id}`);
  return { captureId, elementId: element?.id ?? '', strategy: 'resourceId' as const };
};

test('a picked element is checked on the device and saved with its scenario, while the capture is open', async () => {
  const { sessions, open, selection } = await openInspector();
  await useApp(selection.deviceId);
  const capture = await open();
  // The first capture still holds the phone, so a second one is refused rather than queued.
  await expect(open()).rejects.toThrow('INSPECTOR_BUSY');
  const target = pick(capture, 'start');
  const { strategy, value } = await sessions.validate(target);
  expect(value).toBe(`${appIdentifier}:id/start`);
  expect(
    await sessions.registerMapping({ captureId: capture.captureId, baseMappingRef: null }),
  ).toMatchObject({
    projectId,
    targetCount: 4,
  });

  // Stands in for the request that stores a scenario, so the test can tell whether it was reached.
  const saveScenario = vi.fn(async () => ({ status: 200, data: null, headers: {} }));
  // The selector value is left open, so that the same scenario can be sent once with a wrong value
  // and once with the right one.
  const scenario = (selectorValue: string): InspectorSaveRequest => ({
    projectId,
    testCaseId: 'case-1',
    definition: {
      protocolVersion: 1,
      runId: 'draft',
      attemptId: 'draft',
      scenarioVersion: 1,
      platform: 'android',
      startMode: 'CURRENT_STATE',
      appId: appIdentifier,
      steps: [{ id: 'tap-start', action: 'tap', selectorStrategy: strategy, selectorValue }],
    },
    targets: [{ ...target, stepId: 'tap-start' }],
  });
  // The element is still on the screen, but the step names it `other` while the device says
  // `example.dalmuri.app:id/start`. That difference alone stops the save before the saver is
  // called.
  await expect(sessions.save(scenario('other'), saveScenario)).rejects.toThrow('INSPECTOR_STALE_CAPTURE');
  expect(saveScenario).not.toHaveBeenCalled();
  expect(await sessions.save(scenario(value), saveScenario)).toMatchObject({ status: 200 });

  // Replaces the app while its capture is open. The mapping was accepted a moment ago and is
  // refused now, because the installed build is no longer the one read at the opening.
  phones.install(selection.deviceId, { packageName: appIdentifier, versionName: '3', versionCode: 300 });
  await expect(
    sessions.registerMapping({ captureId: capture.captureId, baseMappingRef: null }),
  ).rejects.toThrow('INSPECTOR_STALE_CAPTURE');

  await sessions.close(capture.captureId);
  expect(leases()).toEqual([]);
  await expect(sessions.validate(target)).rejects.toThrow('INSPECTOR_STALE_CAPTURE');
  // Closing a second time succeeds, since the manager remembers that the device was left.
  await sessions.close(capture.captureId);
});

test('a screen with a password field is never photographed, and the phone is free afterwards', async () => {
  const { captureInspector, selection } = await openInspector();
  await useApp(selection.deviceId);
  // Shows first that this phone can be captured, so the later refusal is due to the screen and not
  // to the setup.
  const { elements } = await captureInspector(selection);
  expect(elements.map(({ text }) => text)).toContain('Get started');
  await useApp(selection.deviceId, 'sign_in');
  // Begins after `useApp`, whose own session would otherwise be counted among the requests.
  const requests = watchRequests();
  await expect(captureInspector(selection)).rejects.toThrow('INSPECTOR_SENSITIVE_SCREEN');
  // The page source has to be read to find the password field. The order matters: the refusal
  // comes before a screenshot is asked for, and the last request ends the session.
  expect(requests()).toContain('GET /session/:id/source');
  expect(requests()).not.toContain('GET /session/:id/screenshot');
  expect(requests().at(-1)).toBe('DELETE /session/:id');
  expect(leases()).toEqual([]);
});

test('an iOS app is inspected on a simulator, and on a real device only with settings to sign for it', async () => {
  const simulator = { deviceId: 'SIM-1', platform: 'ios', status: 'READY', isRealDevice: false } as const;
  const { sessions, open } = await openInspector(simulator);
  const { captureId } = await open();
  // Mappings are refused for iOS, yet the capture stays open and has to be closed before `open`
  // can be called again.
  await expect(sessions.registerMapping({ captureId, baseMappingRef: null })).rejects.toThrow(
    'INSPECTOR_SESSION_REQUIRED',
  );
  await sessions.close(captureId);
  // The text the driver gives for an unknown bundle, from which the inspector must recognise an
  // app that is not installed.
  const error = `App with bundle identifier '${appIdentifier}' unknown`;
  phones.inHand(simulator.deviceId).behave({ createSession: { error } });
  await expect(open()).rejects.toThrow('INSPECTOR_APP_NOT_INSTALLED');

  // The same device apart from `isRealDevice`, so the missing signing settings are what decides.
  const real = await openInspector({ ...simulator, isRealDevice: true });
  await expect(real.captureInspector(real.selection)).rejects.toThrow(
    'IOS_SESSION_START_FAILURE:IOS_SIGNING_NOT_CONFIGURED',
  );
  expect(leases()).toEqual([]);
});

// Each row holds the words for the title, what is taken away before the capture, and the refusal
// expected. The 409 is set for a single request, so the next test gets its lease as usual.
test.for<[string, (phone: string) => unknown, string]>([
  ['the app', (phone) => phones.uninstall(phone, appIdentifier), 'INSPECTOR_APP_NOT_INSTALLED'],
  ['the phone', (phone) => phones.unplug(phone), 'INSPECTOR_SESSION_REQUIRED'],
  [
    'a free phone',
    () => service.control.fail('POST /api/mobile-automation/inspect-sessions', 409, undefined, { times: 1 }),
    'INSPECTOR_SESSION_REQUIRED',
  ],
])('no session begins without %s', async ([, spoil, refusal]) => {
  const { captureInspector, selection } = await openInspector();
  spoil(selection.deviceId);
  // Watched from before the capture, so a session that began and was ended again would be seen as
  // well.
  const requests = watchRequests();
  await expect(captureInspector(selection)).rejects.toThrow(refusal);
  expect(requests()).not.toContain('POST /session');
  expect(leases()).toEqual([]);
});

test('a capture that is given up before there is one leaves its phone free', async () => {
  const { captureInspector, closeInspector, selection } = await openInspector();
  await useApp(selection.deviceId);
  const phone = phones.inHand(selection.deviceId);
  // Stretches the start of the session to 500 ms, which leaves time to give up in the middle of
  // it.
  phone.behave({ createSession: { lastsMs: 500 } });
  const before = phone.commands.length;
  // The expectation is attached at once and awaited later, so the rejection is handled even if it
  // comes while the test waits for something else.
  const capturing = expect(captureInspector(selection)).rejects.toThrow('INSPECTOR_CAPTURE_FAILED');
  // Waits for the phone to receive a command, so that giving up does not come before the work on
  // it has begun.
  await vi.waitFor(() => expect(phone.commands.length).toBeGreaterThan(before));
  // There is no capture id yet, so the ticket names the capture. This call succeeds although the
  // capture fails, because the phone itself could be left.
  await closeInspector(selection.consentTicket);
  await capturing;
  expect(leases()).toEqual([]);
  // The session that was being started must still be deleted, or the phone would stay occupied.
  expect(phone.commands.at(-1)).toMatchObject({ name: 'deleteSession' });
});

// The clock of the service is moved instead of the computer's. With 11 the service goes back by
// 660,000 ms, so the computer seems fast; with -11 it goes forward and the computer seems slow.
test.each([11, -11])('a screen is captured with a clock that is %i minutes fast', async (minutes) => {
  const { sessions, open, selection } = await openInspector();
  await useApp(selection.deviceId);
  const fastMs = minutes * 60_000;
  service.control.advance(-fastMs);
  // Moves the shared clock back by the same amount, also when the test fails.
  onTestFinished(() => service.control.advance(fastMs));
  const { captureId } = await open();
  expect(await sessions.registerMapping({ captureId, baseMappingRef: null })).toHaveProperty('targetCount');
  await sessions.close(captureId);
  expect(leases()).toEqual([]);
});
