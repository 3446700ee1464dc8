import { z } from 'zod';
import { boundedText, MobilePlatform, Uuid } from '../primitives.ts';
import type { WorkerTask } from './mobile-run.ts';

export const WorkerBlockedReason = z.enum([
  'DEVICE_BUSY_INSPECTING',
  'DEVICE_HAS_UNCLEANED_ATTEMPT',
  'DEVICE_NOT_READY',
  /** Another emulator runs under the id of the selected one. */
  'DEVICE_REPLACED',
  'APPIUM_UNAVAILABLE',
  'IOS_SIGNING_NOT_CONFIGURED',
  'RESULT_RECOVERY_REQUIRED',
  'DISCOVERY_ACTIVE',
  'AGENT_REVOKED',
  'AGENT_AUTH_REJECTED',
  'SERVICE_UNAVAILABLE',
  'STORAGE_UNAVAILABLE',
]);
export type WorkerBlockedReason = z.infer<typeof WorkerBlockedReason>;

export const WorkerStartRequest = z.strictObject({
  deviceId: boundedText(200),
  platform: MobilePlatform,
  consentTicket: Uuid,
});
export type WorkerStartRequest = z.infer<typeof WorkerStartRequest>;

/** What the job worker is doing, on which device. */
export type WorkerState = {
  status: 'stopped' | 'polling' | 'running' | 'blocked' | 'error' | 'stopping';
  deviceId?: string;
  platform?: MobilePlatform;
  /** The run claimed last; it stays while the worker polls on. */
  task?: WorkerTask;
  /** While the worker polls: what it waits for, and what passes by itself. */
  blockedReason?: WorkerBlockedReason;
};

/** Whether another emulator has got the id of the one that the worker serves. Starting it anew chooses the other one. */
export const isDeviceReplaced = ({ blockedReason }: WorkerState): boolean =>
  blockedReason === 'DEVICE_REPLACED';
