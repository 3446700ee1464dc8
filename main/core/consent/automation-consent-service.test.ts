/*
 * Drives a real AutomationConsentService with a made-up account, device, clock and user, each held
 * in a variable that a test can change midway. `request` puts the question to `answer` and gives a
 * ticket id, which `consume` trades for a grant after reading the account and device again. Before
 * each test the variables are set anew and a new service is built, so no ticket passes from one
 * test to the next.
 */
import { beforeEach, expect, test } from 'vitest';
import type { AutomationConsentRequest } from '../../../shared/contracts/devices/automation-consent.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { AutomationConsentService } from './automation-consent-service.ts';
import { createConsumeInspectorConsent } from './consume-inspector-consent.ts';

const binding = {
  deviceId: 'emulator-5554',
  platform: 'android',
  purpose: 'inspect',
  projectId: 'project-1',
  appId: 'app-1',
} as const;
const inspect: AutomationConsentRequest = { ...binding, language: 'en' };
const runTests: AutomationConsentRequest = {
  deviceId: binding.deviceId,
  platform: 'android',
  purpose: 'worker',
  language: 'en',
};
const required = 'AUTOMATION_CONSENT_REQUIRED';
const unavailable = 'AUTOMATION_DEVICE_UNAVAILABLE';

let account: { userId: string; serverUrl: string };
let device: DeviceInfo;
let now: number;
let timesAsked: number;
/** What the user answers, and what happens until then. */
let answer: (signal: AbortSignal, deviceName: string | undefined) => boolean | Promise<boolean>;

/**
 * Looks at `device` only when called, so a test that changes the device midway changes what the
 * service finds next.
 */
const deviceBridge = { listDevices: async () => [device] };
let service: AutomationConsentService;

beforeEach(() => {
  account = { userId: 'emma', serverUrl: 'https://one.example' };
  device = { deviceId: binding.deviceId, platform: 'android', status: 'READY', isRealDevice: false };
  now = 0;
  timesAsked = 0;
  answer = () => true;
  service = new AutomationConsentService({
    readAccount: async () => account,
    deviceBridge,
    // Counts only the questions that get as far as the user; `model` is the name as the service
    // prepared it, with the id added where needed.
    confirm: async (_request, { model }, signal) => {
      timesAsked += 1;
      return answer(signal, model);
    },
    now: () => now,
  });
});

test('a ticket serves one consumer, for a minute', async () => {
  const ticket = await service.request(inspect);
  // The ticket was issued at 0 and expires at 60,000, so this is the last millisecond at which it
  // still counts.
  now = 59_999;
  // Both calls start before either has finished. The first takes the ticket out before its first
  // await, so the second finds none while the first is still reading the account.
  const [first, second] = await Promise.allSettled([
    service.consume(ticket, binding),
    service.consume(ticket, binding),
  ]);
  expect(first).toEqual({ status: 'fulfilled', value: { ...binding, ...account } });
  expect(second).toMatchObject({ reason: { message: required } });

  const late = await service.request(inspect);
  // Issued at 59,999, this ticket expires at 119,999, which is exactly the time now; the moment of
  // expiry itself is already too late.
  now += 60_000;
  await expect(service.consume(late, binding)).rejects.toThrow(required);
});

test.each([{ purpose: 'design-capture' }, { appId: 'app-2' }, { projectId: undefined }] as const)(
  'a ticket presented for other work is used up: %o',
  async (difference) => {
    const ticket = await service.request(inspect);
    await expect(service.consume(ticket, { ...binding, ...difference })).rejects.toThrow(required);
    // The binding is right this time, but the call before took the ticket out before it compared
    // the fields.
    await expect(service.consume(ticket, binding)).rejects.toThrow(required);
  },
);

/**
 * Each row holds a title, the expected message and the change. An unplugged device fails when the
 * service looks for a READY one, hence its different message.
 */
const changes: [string, string, () => void][] = [
  ['another user signs in', required, () => signIn('kenji', 'https://one.example')],
  ['the server changes', required, () => signIn('emma', 'https://two.example')],
  ['everything is stopped', required, () => service.clear()],
  ['the device is unplugged', unavailable, () => Object.assign(device, { status: 'DISCONNECTED' })],
];

test.each(changes)('a ticket is worth nothing once %s', async (_change, failure, happen) => {
  const ticket = await service.request(inspect);
  happen();
  await expect(service.consume(ticket, binding)).rejects.toThrow(failure);
});

test.each(changes)('there is no ticket when %s while the user decides', async (_change, failure, happen) => {
  // The change falls between the two times that `request` reads the account and device, so what
  // was true before the question is not enough.
  answer = () => {
    happen();
    return true;
  };
  await expect(service.request(inspect)).rejects.toThrow(failure);
});

test('one question at a time, and each ends the ticket before it', async () => {
  const ticket = await service.request(inspect);
  const decision = Promise.withResolvers<boolean>();
  answer = () => decision.promise;
  // Not awaited, because the question has to stay open: `request` marks itself as asking before
  // its first await, so the next call is turned away as busy.
  const open = service.request(runTests);
  await expect(service.request(inspect)).rejects.toThrow('AUTOMATION_CONSENT_BUSY');
  decision.resolve(false);
  await expect(open).rejects.toThrow('AUTOMATION_CONSENT_CANCELLED');
  await expect(service.consume(ticket, binding)).rejects.toThrow(required);

  // A question that fails must also free the service, or the last request here would be refused as
  // busy.
  answer = () => Promise.reject(new Error('The server cannot be reached'));
  await expect(service.request(inspect)).rejects.toThrow('The server cannot be reached');
  answer = () => true;
  await service.request(runTests);
});

test.each<[string, string, Partial<AutomationConsentRequest>]>([
  ['queued tests of one project', required, { purpose: 'worker' }],
  ['an inspection of no app', required, { appId: undefined }],
  [
    'an exploration on what is no emulator',
    unavailable,
    { purpose: 'discovery', deviceId: 'emulator-123456' },
  ],
])('does not even ask about %s', async (_request, failure, difference) => {
  // The connected device takes the id of the row, so the last row fails because the device does
  // not suit the purpose, not because it is missing.
  device.deviceId = difference.deviceId ?? device.deviceId;
  await expect(service.request({ ...inspect, ...difference })).rejects.toThrow(failure);
  expect(timesAsked).toBe(0);
});

test('an inspector request is answered without its ticket, which fits the connected device', async () => {
  const consume = createConsumeInspectorConsent({ deviceBridge, consentService: service });
  const { deviceId, projectId, appId } = binding;
  const request = { deviceId, projectId, appId, consentTicket: await service.request(inspect) };
  expect(await consume(request)).toEqual({ deviceId, projectId, appId });
  await expect(consume(request)).rejects.toThrow(required);
});

function signIn(userId: string, serverUrl: string): void {
  account = { userId, serverUrl };
}

test('a question goes with whatever ends it, and names a phone so that no other is meant', async () => {
  device.model = 'Pixel 8';
  deviceBridge.listDevices = async () => [device, { ...device, deviceId: 'emulator-5556' }];
  const names: unknown[] = [];
  // `clear` aborts the signal while the question is open, so the answer turns into false and the
  // request ends as cancelled before the generation is compared.
  answer = (signal, name) => {
    names.push(name);
    service.clear();
    return !signal.aborted;
  };
  await expect(service.request(inspect)).rejects.toThrow('AUTOMATION_CONSENT_CANCELLED');
  expect(names).toEqual(['Pixel 8 (emulator-5554)']);
});
