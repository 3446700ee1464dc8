/*
 * Builds a guard that compares the account and device it is handed with the current grant, and
 * throws unless all four values agree and the worker is active.
 */
import type { WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { LocalIdentity } from '../session/local-identity.ts';
import type { WorkerConsent } from './worker-consent.ts';

type AssertWorkerConsentOptions = {
  jobWorker: { getState(): WorkerState };
  workerConsent: Pick<WorkerConsent, 'grant'>;
};

/** Lets the job worker go on only while it runs for the account and on the device that the user allowed. */
export function createAssertWorkerConsent({ jobWorker, workerConsent }: AssertWorkerConsentOptions) {
  return function assertWorkerConsent(
    { serverUrl, userId }: LocalIdentity,
    { deviceId, platform }: { deviceId: string; platform: MobilePlatform },
  ): void {
    const { grant } = workerConsent;
    // A worker that is stopping is not in this list, so its remaining work is refused even while
    // the grant is still there.
    const isRunning = ['polling', 'running'].includes(jobWorker.getState().status);
    // Without a grant the first comparison already fails, so `grant.userId` is not read on
    // undefined.
    const isAllowed =
      grant?.serverUrl === serverUrl &&
      grant.userId === userId &&
      grant.deviceId === deviceId &&
      grant.platform === platform;
    if (!isRunning || !isAllowed) throw new Error('AUTOMATION_CONSENT_REQUIRED');
  };
}
