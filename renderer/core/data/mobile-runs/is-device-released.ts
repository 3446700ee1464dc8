import type { MobileRun } from './mobile-run-records.ts';

/** Whether the run has certainly given its device free: its last session has ended, or it never came to a device. */
export function isDeviceReleased({ attempts }: Pick<MobileRun, 'attempts'>): boolean {
  const last = attempts.at(-1);
  if (!last || last.sessionCleanupConfirmedAt) return true;
  return last.status === 'CANCELLED' && Boolean(last.requestedDeviceId) && !last.startedAt && !last.deviceId;
}
