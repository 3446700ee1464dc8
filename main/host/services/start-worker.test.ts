import { expect, test, vi } from 'vitest';
import { DeviceUse } from '../../core/activity/device-use.ts';
import type { ConsentGrant } from '../../core/consent/automation-consent-service.ts';
import { WorkerConsent } from '../../core/consent/worker-consent.ts';
import { startWorker } from './start-worker.ts';

test('does not start the worker when somebody takes a device while its ticket is checked', async () => {
  const request = {
    deviceId: 'emulator-5554',
    platform: 'android',
    consentTicket: crypto.randomUUID(),
  } as const;
  const grant = {
    ...request,
    purpose: 'worker',
    serverUrl: 'https://one.example',
    userId: 'ada',
  } as ConsentGrant;
  const deviceUse = new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'stopped' });
  const workerConsent = new WorkerConsent();
  const start = vi.fn(() => ({ status: 'polling' }) as const);
  const consume = vi.fn(async () => grant);
  const options = { deviceUse, workerConsent, jobWorker: { start }, consentService: { consume } };

  consume.mockImplementationOnce(async () => {
    deviceUse.acquireCapture();
    return grant;
  });
  await expect(startWorker(options, request)).rejects.toThrow('WORKER_BUSY');
  expect([start.mock.calls.length, workerConsent.grant]).toEqual([0, undefined]);

  deviceUse.releaseCapture();
  expect(await startWorker(options, request)).toEqual({ status: 'polling' });
  expect(workerConsent.grant).toBe(grant);
  expect([workerConsent.takeResumeArtifactUploads(), workerConsent.takeResumeArtifactUploads()]).toEqual([
    true,
    false,
  ]);
});
