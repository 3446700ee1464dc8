/*
 * Runs `beginDiscovery` with a stubbed desktop bridge, a spied model probe and mocked operations.
 * The setup before each test describes a start in which everything succeeds, and each test changes
 * only what it is about. What counts in the end is whether `send` was called and with what.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { idleDiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { discoveryClient } from '../../../core/data/discovery/discovery-client.ts';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { beginDiscovery, type StartChoice } from './begin-discovery.ts';

const device = {
  id: 'd1',
  agentId: 'a1',
  deviceKey: 'R58M',
  platform: 'ANDROID',
  status: 'READY',
  model: null,
} as const;
const onPhone = {
  projectId: 'p1',
  agentId: 'a1',
  platform: 'ANDROID',
  appId: 'example.app',
  target: { device },
} as const;
const virtualDevice = { id: 'android:Pixel', name: 'Pixel', platform: 'android', deviceId: null } as const;
/**
 * Replaces the whole target, so that the start has to boot a device instead of using a running
 * one.
 */
const onEmulator = { ...onPhone, target: { virtualDevice } };
const proof = {
  model: DISCOVERY_MODEL_ID,
  actualModel: 'm',
  contractVersion: '1',
  probeId: 'proof',
} as const;

const bridge = { prepareAppium: vi.fn(), requestAutomationConsent: vi.fn() };
const help = {
  onStep: vi.fn(),
  readState: vi.fn(),
  installEngine: vi.fn(),
  bootDevice: vi.fn(),
  send: vi.fn(),
};
const probe = vi.spyOn(discoveryClient, 'probe');

beforeEach(() => {
  // Drops the results set by an earlier test as well as the recorded calls, which is why the
  // successful ones are set again below. `installEngine` gets none and so answers undefined, which
  // counts as declined.
  vi.resetAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
  bridge.prepareAppium.mockResolvedValue({ success: true });
  bridge.requestAutomationConsent.mockResolvedValue('ticket');
  // Valid for ten minutes from now, far longer than a test takes.
  probe.mockResolvedValue({ ...proof, expiresAt: Date.now() + 600_000 });
  help.readState.mockResolvedValue(idleDiscoveryState);
  // Differs from `device` in id and key, so the assertions can tell the booted device from the
  // running one.
  help.bootDevice.mockResolvedValue({ ...device, id: 'd2', deviceKey: 'emulator-5554' });
});

/**
 * The default signal never fires; a test that wants to abort passes its own.
 */
const start = (choice: StartChoice, signal = new AbortController().signal) =>
  beginDiscovery(choice, 'en', { ...help, signal });
const missingEngine = { success: false, code: 'INSTALL_REQUIRED' };

test('a virtual device runs before its app is explored, and the user allows just that', async () => {
  await start(onEmulator);
  // The last entry is undefined because no preparation step is shown while the user is asked for
  // consent. An engine that starts at once adds no entry for an installation.
  expect(help.onStep.mock.calls.flat()).toEqual(['state', 'engine', 'device', 'model', undefined]);
  // The consent names the device by its key and the platform in lower case. The selection sent
  // below has the id 'd2' next to the key, and the platform in upper case.
  const target = { deviceId: 'emulator-5554', platform: 'android', projectId: 'p1', appId: 'example.app' };
  expect(bridge.requestAutomationConsent).toHaveBeenCalledWith(
    expect.objectContaining({ ...target, purpose: 'discovery' }),
  );
  expect(help.send).toHaveBeenCalledWith({
    selection: {
      projectId: 'p1',
      agentId: 'a1',
      deviceId: 'd2',
      deviceKeySnapshot: 'emulator-5554',
      platform: 'ANDROID',
      packageSnapshot: 'example.app',
    },
    intent: expect.objectContaining({ probeId: 'proof', consentTicket: 'ticket' }),
    locale: 'en',
  });
});

// Each row names a situation, the change that brings it about and the expected error. Null means
// that the start ends quietly, without an error.
test.for<[string, (() => unknown) | undefined, failure: string | null]>([
  ['while an app is being explored', () => help.readState.mockResolvedValue({ phase: 'STARTING' }), null],
  ['with an engine that nobody wants', () => bridge.prepareAppium.mockResolvedValue(missingEngine), null],
  ['with an engine that fails', () => bridge.prepareAppium.mockRejectedValue(new Error()), 'SETUP_FAILED'],
  [
    'on a device that is not there',
    () => help.bootDevice.mockResolvedValue(undefined),
    'DEVICE_DISCONNECTED',
  ],
  [
    'after the proof of the model has expired',
    () => probe.mockResolvedValue({ ...proof, expiresAt: 1 }),
    'MODEL_UNAVAILABLE',
  ],
])('nothing starts %s', async ([, spoil, failure]) => {
  // Runs after the shared setup, so it overrides just one of the successful results.
  spoil?.();
  if (failure) await expect(start(onEmulator)).rejects.toThrow(failure);
  else await start(onEmulator);
  expect(help.send).not.toHaveBeenCalled();
});

test('what no longer holds when the user has said yes is not started', async () => {
  const leaving = new AbortController();
  // Aborts while the consent is being asked for. The promise itself still resolves, so the
  // rejection comes from the check of the signal that follows the wait.
  bridge.requestAutomationConsent.mockImplementation(async () => leaving.abort());
  await expect(start(onPhone, leaving.signal)).rejects.toThrow();
  expect(help.send).not.toHaveBeenCalled();
});
