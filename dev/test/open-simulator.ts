import { randomUUID } from 'node:crypto';
import { vi } from 'vitest';
import { IosManager } from '../../main/devices/ios/ios-manager.ts';

/** The simulator of an iPhone on this computer, until the mocks are restored. */
export function openSimulator(): string {
  const deviceId = randomUUID().toUpperCase();
  const simulator = { deviceId, platform: 'ios', status: 'READY', isRealDevice: false } as const;
  vi.spyOn(IosManager.prototype, 'listDevices').mockResolvedValue([simulator]);
  vi.spyOn(IosManager.prototype, 'readInstalledApp').mockImplementation(
    async (_, bundleId) => ({ bundleId }) as never,
  );
  return deviceId;
}
