import { beforeEach, expect, test, vi } from 'vitest';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { advanceRequestEpoch } from '../../transport/request-epoch.ts';
import { isCancelled } from '../../transport/request-failure.ts';
import { fetchAndroidHelpers } from './android-helpers-bridge.ts';
import { AutomationConsentCancelledError, askAutomationConsent } from './ask-automation-consent.ts';
import { automationEngineBridge } from './automation-engine-bridge.ts';
import { iosSigningBridge } from './ios-signing-bridge.ts';
import { mobileSecretsBridge } from './mobile-secrets-bridge.ts';
import { virtualDeviceBridge } from './virtual-device-bridge.ts';
import { desktopWorkerClient } from './worker-client.ts';
import { sanitizeWorkerState } from './worker-task.ts';

const scope = { serverUrl: 'https://qa.example', userId: 'u1' };
const phone = { deviceId: 'R58M', platform: 'android' } as const;
const ticket = crypto.randomUUID();
const bridge = {
  requestAutomationConsent: vi.fn(),
  getWorkerState: vi.fn(),
  getAndroidAutomationHelpers: vi.fn(),
  prepareAppium: vi.fn(),
  listVirtualDevices: vi.fn(),
  openVirtualDeviceSetup: vi.fn(),
  getIosSigning: vi.fn(),
  saveIosSigning: vi.fn(),
  registerMobileSecret: vi.fn(),
  listMobileSecrets: vi.fn(),
};

beforeEach(() => {
  vi.resetAllMocks();
  localStorage.clear();
  vi.stubGlobal('desktopBridge', bridge);
  bridge.requestAutomationConsent.mockResolvedValue(ticket);
});

test.for<[WorkerState, answer: 'nothing to start' | 'consent' | 'busy']>([
  [{ status: 'stopped' }, 'consent'],
  [{ status: 'polling', ...phone }, 'nothing to start'],
  [{ status: 'polling', ...phone, blockedReason: 'DEVICE_REPLACED' }, 'consent'],
  [{ status: 'running', ...phone, blockedReason: 'DEVICE_REPLACED' }, 'consent'],
  [{ status: 'running', ...phone, platform: 'ios' }, 'busy'],
  [{ status: 'polling', ...phone, deviceId: 'other' }, 'busy'],
  [{ status: 'stopping', ...phone }, 'busy'],
  [{ status: 'blocked', ...phone, blockedReason: 'DEVICE_NOT_READY' }, 'consent'],
  [{ status: 'blocked', ...phone, blockedReason: 'DISCOVERY_ACTIVE' }, 'busy'],
])('a worker that is %j can take a phone on: %s', async ([state, answer]) => {
  bridge.getWorkerState.mockResolvedValue(state);
  const prepared = desktopWorkerClient.prepareStart(phone);
  if (answer === 'busy') await expect(prepared).rejects.toThrow('WORKER_BUSY');
  else expect(await prepared).toEqual(answer === 'consent' ? { ...phone, consentTicket: ticket } : null);
  expect(bridge.requestAutomationConsent).toHaveBeenCalledTimes(answer === 'consent' ? 1 : 0);
});

test('asks for consent in a language that the window can speak, and knows a no from a failure', async () => {
  localStorage.setItem('vostrel-language', 'fr');
  const request = { ...phone, purpose: 'worker' } as const;
  await askAutomationConsent(request);
  expect(bridge.requestAutomationConsent).toHaveBeenCalledWith({ ...request, language: 'ko' });

  const refusal =
    "Error invoking remote method 'automation:request-consent': Error: AUTOMATION_CONSENT_CANCELLED";
  bridge.requestAutomationConsent
    .mockRejectedValueOnce(new Error(refusal))
    .mockRejectedValueOnce(new Error('AUTOMATION_CONSENT_BUSY'));
  await expect(askAutomationConsent(request)).rejects.toBeInstanceOf(AutomationConsentCancelledError);
  await expect(askAutomationConsent(request)).rejects.toThrow('AUTOMATION_CONSENT_BUSY');
});

test("shows no run of another account, nor one whose server isn't written as its origin", () => {
  const task = {
    ...scope,
    projectId: 'p1',
    runId: 'r1',
    testCaseId: null,
    testCaseTitle: null,
    appId: null,
    appVersion: null,
    scenarioVersion: null,
  };
  const state: WorkerState = { status: 'running', ...phone };
  expect(sanitizeWorkerState({ ...state, task }, scope)).toEqual({ ...state, task });
  for (const foreign of [{ userId: 'u2' }, { serverUrl: `${scope.serverUrl}/` }]) {
    expect(sanitizeWorkerState({ ...state, task: { ...task, ...foreign } }, scope)).toEqual(state);
  }
});

test('takes the helper apps of the asked device alone, and of the present session', async () => {
  const helpers = ['settings', 'uiautomator2.server', 'uiautomator2.server.test'].map((name) => ({
    packageName: `io.appium.${name}`,
    installed: false,
    versionName: null,
    versionCode: null,
  }));
  const reply = { ok: true, data: { deviceId: phone.deviceId, helpers } };
  bridge.getAndroidAutomationHelpers.mockResolvedValueOnce(reply);
  expect(await fetchAndroidHelpers(phone.deviceId)).toEqual(reply.data);

  bridge.getAndroidAutomationHelpers.mockResolvedValueOnce(reply);
  await expect(fetchAndroidHelpers('other')).rejects.toMatchObject({ unsupported: false });
  bridge.getAndroidAutomationHelpers.mockImplementationOnce(async () => {
    advanceRequestEpoch();
    return reply;
  });
  await expect(fetchAndroidHelpers(phone.deviceId)).rejects.toMatchObject({ unsupported: false });
  vi.stubGlobal('desktopBridge', undefined);
  await expect(fetchAndroidHelpers(phone.deviceId)).rejects.toMatchObject({ unsupported: true });
});

test.for([
  [
    { success: false, code: 'BUSY', stage: 'ENGINE' },
    { code: 'BUSY', stage: 'ENGINE' },
  ],
  [
    { success: false, code: 'UNKNOWN', stage: 'ENGINE' },
    { code: 'SETUP_FAILED', stage: undefined },
  ],
  [undefined, { code: 'SETUP_FAILED' }],
])('an engine preparation answered with %j fails with a known code', async ([reply, error]) => {
  bridge.prepareAppium.mockResolvedValue(reply);
  await expect(automationEngineBridge.prepare({ platform: 'android' })).rejects.toMatchObject({ ...error });
});

test('refuses what virtual devices never answer or are asked', async () => {
  const device = { id: 'android:Pixel', name: 'Pixel', platform: 'android', deviceId: null };
  bridge.listVirtualDevices.mockResolvedValue({ devices: Array(101).fill(device), unavailable: [] });
  await expect(virtualDeviceBridge.list()).rejects.toThrow();
  const answer = { action: 'license', licenseId: 'latest', accepted: true } as const;
  await expect(virtualDeviceBridge.setup(answer)).rejects.toThrow();
  expect(bridge.openVirtualDeviceSetup).not.toHaveBeenCalled();
});

test('signing settings fail with a text of their own, and silently for an ended session', async () => {
  const messageKeyOf = (messageKey: string) => ({ status: 400, data: { messageKey } });
  bridge.getIosSigning
    .mockResolvedValueOnce({ ok: false, code: 'STORAGE_UNAVAILABLE' })
    .mockRejectedValueOnce(new Error('broken'));
  await expect(iosSigningBridge.get(scope)).rejects.toMatchObject(
    messageKeyOf('desktopIosSigning.storageUnavailable'),
  );
  await expect(iosSigningBridge.get(scope)).rejects.toMatchObject(messageKeyOf('desktopIosSigning.failed'));
  bridge.getIosSigning.mockImplementationOnce(async () => {
    advanceRequestEpoch();
    throw new Error('gone');
  });
  expect(await iosSigningBridge.get(scope).catch(isCancelled)).toBe(true);
  vi.stubGlobal('desktopBridge', undefined);
  await expect(iosSigningBridge.get(scope)).rejects.toMatchObject(
    messageKeyOf('desktopIosSigning.restartRequired'),
  );
});

test('a secret leaves the page once, and failures of its vault read like those of the service', async () => {
  const secrets = { ...scope, projectId: 'p1' };
  const saying = (messageKey: string) => ({ status: 400, data: { messageKey } });
  const request = { scope: secrets, name: 'login', value: 'hunter2' };
  const values: string[] = [];
  bridge.registerMobileSecret.mockImplementation(async ({ value }) => {
    values.push(value);
    return { ok: false, messageKey: 'desktopSecrets.duplicate' };
  });
  await expect(mobileSecretsBridge.register(request)).rejects.toMatchObject(
    saying('desktopSecrets.duplicate'),
  );
  expect(values).toEqual(['hunter2']);
  expect(request.value).toBe('');

  bridge.listMobileSecrets.mockResolvedValueOnce({ ok: true, names: Array(101).fill('login') });
  await expect(mobileSecretsBridge.list(secrets)).rejects.toMatchObject(saying('desktopSecrets.failed'));
  bridge.listMobileSecrets.mockImplementation(async () => {
    advanceRequestEpoch();
    return { ok: true, names: ['login'] };
  });
  expect(await mobileSecretsBridge.list(secrets).catch(isCancelled)).toBe(true);
});
