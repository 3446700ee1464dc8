import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { VirtualDevice, VirtualDeviceList } from '../../../shared/contracts/devices/virtual-devices.ts';
import { isTimeLimit, timeLimit } from '../../core/cancellation/cancellation.ts';
import type { Adb } from '../android/adb.ts';
import { IosManager } from '../ios/ios-manager.ts';
import { xcodeTools } from '../ios/xcode-tools.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { readAgain } from '../tools/read-again.ts';
import { resolveAdbPath, resolveSdkTool } from '../tools/resolve-sdk-tool.ts';
import { runToolText } from '../tools/run-device-command.ts';
import { bootEmulator } from './boot-emulator.ts';
import { bootSimulator } from './boot-simulator.ts';
import { openAppStore } from './open-app-store.ts';
import { parseAvdNames } from './parse-avd-names.ts';
import { runningEmulators } from './running-emulators.ts';

const bootMs = 120_000;
const mostDevices = 100;

/** Failures that tell the user something; all others only tell that the device did not boot. */
const toldFailures = ['DEVICE_NOT_FOUND', 'SESSION_CHANGED', 'BUSY'];

/** The emulators and simulators of this computer. Nothing is cached, as each of them may start or end at any moment. */
export class VirtualDeviceManager {
  readonly #xcode: typeof xcodeTools;
  readonly #adb: Adb = (args, limits) => runToolText(resolveAdbPath(), args, limits);
  #isBooting = false;

  constructor(xcode = xcodeTools) {
    this.#xcode = xcode;
  }

  async list(): Promise<VirtualDeviceList> {
    const [android, ios] = await Promise.allSettled([this.androidList(), this.iosList()]);
    const devices = [android, ios].flatMap((list) => (list.status === 'fulfilled' ? list.value : []));
    return {
      devices: devices.slice(0, mostDevices),
      unavailable: [
        ...(android.status === 'rejected' ? (['android'] as const) : []),
        ...(ios.status === 'rejected' ? (['ios'] as const) : []),
      ],
    };
  }

  async androidList(): Promise<VirtualDevice[]> {
    const [names, running] = await Promise.all([
      runToolText(resolveSdkTool('emulator', 'emulator'), ['-list-avds']).then(parseAvdNames),
      runningEmulators(this.#adb),
    ]);
    return names.map((name) => ({
      id: `android:${name}`,
      name,
      platform: 'android',
      deviceId: running.find(({ avdName }) => avdName === name)?.device.deviceId ?? null,
    }));
  }

  async iosList(): Promise<VirtualDevice[]> {
    const devices = await new IosManager(this.#xcode).listDevices();
    return devices
      .filter(({ isRealDevice }) => !isRealDevice)
      .map(({ deviceId, model = 'iOS', platformVersion = 'iOS', status }) => ({
        id: `ios:${deviceId}`,
        name: `${model} · ${platformVersion}`,
        platform: 'ios',
        deviceId: status === 'READY' ? deviceId : null,
      }));
  }

  /** One boot at a time: each takes most of the computer. */
  async start(id: string, assertSession: () => Promise<void>): Promise<DeviceInfo> {
    if (this.#isBooting) throw new Error('BUSY');
    this.#isBooting = true;
    const signal = timeLimit(bootMs);
    try {
      return await this.#boot(id, assertSession, signal);
    } catch (cause) {
      throw toBootFailure(cause, signal);
    } finally {
      this.#isBooting = false;
    }
  }

  openAppStore(deviceId: string, app: string): Promise<void> {
    return openAppStore(this.#adb, deviceId, app);
  }

  async #boot(id: string, assertSession: () => Promise<void>, signal: AbortSignal): Promise<DeviceInfo> {
    async function assertWanted(): Promise<void> {
      signal.throwIfAborted();
      await assertSession();
    }
    await assertWanted();
    const devices = await readAgain(signal, () =>
      id.startsWith('android:') ? this.androidList() : this.iosList(),
    );
    await assertWanted();
    const device = devices.find((candidate) => candidate.id === id);
    if (!device) throw new Error('DEVICE_NOT_FOUND');

    const boot = { signal, assertWanted };
    if (device.platform === 'android')
      return bootEmulator(this.#adb, device.name, device.deviceId !== null, boot);
    const tools = { ios: new IosManager(this.#xcode), run: this.#xcode.run };
    return bootSimulator(tools, id.slice('ios:'.length), boot);
  }
}

function toBootFailure(cause: unknown, signal: AbortSignal): unknown {
  const isLate =
    isTimeLimit(signal.reason) || (cause instanceof DeviceCommandError && cause.code === 'TIMEOUT');
  if (isLate) return new Error('BOOT_TIMEOUT', { cause });
  if (cause instanceof Error && toldFailures.includes(cause.message)) return cause;
  return new Error('BOOT_FAILED', { cause });
}
