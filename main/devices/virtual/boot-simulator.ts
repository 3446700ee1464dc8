import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { IosManager } from '../ios/ios-manager.ts';
import type { XcodeTools } from '../ios/xcode-tools.ts';
import type { Boot } from './boot.ts';

type SimulatorTools = { ios: Pick<IosManager, 'listDevices'>; run: XcodeTools['run'] };

/** Boots the simulator unless it runs, and shows it. */
export async function bootSimulator(
  { ios, run }: SimulatorTools,
  udid: string,
  { assertWanted, signal }: Boot,
): Promise<DeviceInfo> {
  // Boots by itself, and only waits for a simulator that is booting, which `simctl boot` refuses.
  await run('xcrun', ['simctl', 'bootstatus', udid, '-b'], { timeoutMs: 60_000, signal });
  await assertWanted();

  const devices = await ios.listDevices();
  const device = devices.find(({ deviceId, isRealDevice }) => deviceId === udid && !isRealDevice);
  if (device?.status !== 'READY') throw new Error('BOOT_FAILED');

  await showSimulator(run, udid, { assertWanted, signal });
  await assertWanted();
  return device;
}

/** Xcode's versions differ in the program that shows simulators; one that stays hidden works all the same. */
async function showSimulator(
  run: XcodeTools['run'],
  udid: string,
  { assertWanted, signal }: Boot,
): Promise<void> {
  const open = (...program: string[]) =>
    run('/usr/bin/open', [...program, '--args', '-CurrentDeviceUDID', udid], { signal });
  try {
    await open('-a', 'Simulator');
  } catch {
    await assertWanted();
    await open('-b', 'com.apple.dt.Devices').catch(() =>
      console.warn('[Vostrel virtual device] iOS viewer unavailable; boot readiness confirmed'),
    );
  }
}
