import type { DeviceBridge } from '../../connected/device-bridge.ts';
import type { ClaimMemory } from './claim-memory.ts';
import { type WorkerCycleResult, waitingFor } from './worker-cycle-result.ts';
import type { WorkerSelection } from './worker-selection.ts';

export type EmulatorAccess = {
  deviceBridge: Pick<DeviceBridge, 'readEmulatorName'>;
  claimMemory: Pick<ClaimMemory, 'emulators'>;
};

/** Keeps tests from an emulator that has got the id of the one for which the worker was started. */
export async function findEmulatorObstacle(
  { deviceBridge, claimMemory: { emulators } }: EmulatorAccess,
  selection: WorkerSelection,
  signal: AbortSignal,
): Promise<WorkerCycleResult | undefined> {
  if (!selection.deviceId.startsWith('emulator-')) return undefined;
  const name = await deviceBridge.readEmulatorName(selection.deviceId, signal).catch(() => undefined);
  signal.throwIfAborted();
  const chosen = emulators.get(selection);
  if (chosen === undefined && name) emulators.set(selection, name);
  if (chosen === undefined || name === chosen) return undefined;
  return waitingFor(name ? 'DEVICE_REPLACED' : 'DEVICE_NOT_READY');
}
