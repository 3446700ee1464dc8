/*
 * Checks one guard against a fixed grant and a worker state that the test swaps: the matching
 * account and device pass, while another user, another device and a stopping worker each have to
 * throw.
 */
import { expect, test } from 'vitest';
import type { WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import { createAssertWorkerConsent } from './assert-worker-consent.ts';
import type { ConsentGrant } from './automation-consent-service.ts';

const account = { userId: 'emma', serverUrl: 'https://one.example' };
const device = { deviceId: 'emulator-5554', platform: 'android' } as const;
const grant: ConsentGrant = { ...account, ...device, purpose: 'worker' };

test('the worker goes on only for the account and on the device that were allowed, while it runs', () => {
  let state: WorkerState = { status: 'running' };
  const assertWorkerConsent = createAssertWorkerConsent({
    jobWorker: { getState: () => state },
    workerConsent: { grant },
  });
  assertWorkerConsent(account, device);
  const required = 'AUTOMATION_CONSENT_REQUIRED';
  expect(() => assertWorkerConsent({ ...account, userId: 'kenji' }, device)).toThrow(required);
  expect(() => assertWorkerConsent(account, { ...device, deviceId: 'emulator-5556' })).toThrow(required);
  // The guard asks for the state at each call, so reassigning the variable is enough to make the
  // pair that passed above fail.
  state = { status: 'stopping' };
  expect(() => assertWorkerConsent(account, device)).toThrow(required);
});
