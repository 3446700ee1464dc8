import { beforeEach, expect, test, vi } from 'vitest';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { startCapture } from './start-capture.ts';

const device: DeviceInfo = { deviceId: 'R58M', platform: 'android', status: 'READY', isRealDevice: true };
const choice = { projectId: 'p', platform: 'ANDROID', device, appId: 'example.app' } as const;
const session = { sessionId: crypto.randomUUID() };
const bridge = {
  getWorkerState: vi.fn(),
  prepareAppium: vi.fn(),
  ensureProjectAgent: vi.fn(),
  requestAutomationConsent: vi.fn(),
  startDesignCapture: vi.fn(),
  readDesignCaptureFrame: vi.fn(),
  snapshotDesignCapture: vi.fn(),
  stopDesignCapture: vi.fn(),
};
const installEngine = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
  bridge.getWorkerState.mockResolvedValue({ status: 'stopped' });
  bridge.prepareAppium.mockResolvedValue({ success: true });
  bridge.ensureProjectAgent.mockResolvedValue({ status: 'registered', projectIds: ['p'] });
  bridge.requestAutomationConsent.mockResolvedValue('ticket');
  bridge.startDesignCapture.mockResolvedValue({ success: true, session });
  bridge.stopDesignCapture.mockResolvedValue(undefined);
});

const start = (signal = new AbortController().signal) => startCapture(choice, { installEngine, signal });
const missingEngine = { success: false, code: 'INSTALL_REQUIRED' };

test.for<[string, () => unknown, outcome: string | null]>([
  ['an engine that fails', () => bridge.prepareAppium.mockRejectedValue(new Error()), 'ENGINE_UNAVAILABLE'],
  ['an engine that nobody wants', () => bridge.prepareAppium.mockResolvedValue(missingEngine), null],
  [
    'a computer without Node.js, which the dialog of the engine names',
    () => bridge.prepareAppium.mockResolvedValue({ success: false, code: 'NODE_REQUIRED' }),
    null,
  ],
  [
    'an agent of another project',
    () => bridge.ensureProjectAgent.mockResolvedValue({ status: 'registered', projectIds: [] }),
    'BUSY',
  ],
  [
    'a phone that the worker holds',
    () => bridge.getWorkerState.mockResolvedValue({ status: 'running' }),
    'BUSY',
  ],
  ['no agent', () => bridge.ensureProjectAgent.mockRejectedValue(new Error()), 'BUSY'],
])('asks for no consent with %s', async ([, spoil, outcome]) => {
  spoil();
  if (outcome) await expect(start()).rejects.toThrow(outcome);
  else expect(await start()).toBeNull();
  expect(bridge.requestAutomationConsent).not.toHaveBeenCalled();
});

test('goes on when the engine has been installed, and ends silently when the user refuses', async () => {
  bridge.prepareAppium.mockResolvedValue(missingEngine);
  installEngine.mockResolvedValue(true);
  expect(await start()).toEqual(session);
  bridge.requestAutomationConsent.mockRejectedValue(new Error('Error: AUTOMATION_CONSENT_CANCELLED'));
  expect(await start()).toBeNull();
});

test('an app that opens after the dialog has closed is left at once', async () => {
  const closed = new AbortController();
  bridge.startDesignCapture.mockImplementation(async () => {
    closed.abort();
    return { success: true, session };
  });
  await expect(start(closed.signal)).rejects.toThrow();
  expect(bridge.stopDesignCapture).toHaveBeenCalledWith({ sessionId: 'ticket' });
});
