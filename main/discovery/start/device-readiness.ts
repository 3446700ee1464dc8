import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import { isDiscoveryDevice } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import { coded, ensure, parseOrFail } from '../run/ensure.ts';

/** Each of Xcode's tools has a limit of its own, and on a busy Mac some take nearly as long. */
const deviceLimitMs = { ANDROID: 15_000, IOS: 60_000 };
const appLimitMs = { ANDROID: 20_000, IOS: 200_000 };

type DeviceReadinessOptions = {
  deviceBridge: Pick<
    DeviceBridge,
    'listAndroidDevices' | 'listIosDevices' | 'isAppiumReady' | 'hasAndroidApp' | 'readInstalledIosApp'
  >;
  /** Whether something else on this computer holds a device. */
  isLocallyBusy: () => boolean;
};

/** Tells before a run touches a device whether device, automation server and app are as they have to be. */
export class DeviceReadiness {
  readonly #options: DeviceReadinessOptions;

  constructor(options: DeviceReadinessOptions) {
    this.#options = options;
  }

  /** The device is there and free. */
  async checkDevice(given: DiscoverySelection, signal: AbortSignal): Promise<void> {
    const selection = parseOrFail(DiscoverySelection, given);
    return this.#check(deviceLimitMs[selection.platform], signal, 'DEVICE_DISCONNECTED', (limited) =>
      this.#assertDevice(selection, limited),
    );
  }

  /** The device is there and free, and the app can be explored on it. */
  async checkReadiness(given: DiscoverySelection, signal: AbortSignal): Promise<void> {
    const { deviceBridge } = this.#options;
    const selection = parseOrFail(DiscoverySelection, given);
    await this.#check(appLimitMs[selection.platform], signal, 'APP_BLOCKED', async (limited) => {
      const isReady = await this.#unlessBusy(() => deviceBridge.isAppiumReady(limited));
      ensure(isReady, 'APPIUM_UNAVAILABLE');
      await this.#assertDevice(selection, limited);
      await this.#assertApp(selection, limited);
      // Whoever took the device meanwhile would be disturbed.
      await this.#assertDevice(selection, limited);
    });
  }

  async #assertDevice(
    { deviceKeySnapshot, platform }: DiscoverySelection,
    signal: AbortSignal,
  ): Promise<void> {
    const { deviceBridge } = this.#options;
    const list = () =>
      platform === 'IOS' ? deviceBridge.listIosDevices(signal) : deviceBridge.listAndroidDevices(signal);
    const devices = await this.#unlessBusy(() =>
      list().catch((error): DeviceInfo[] => {
        signal.throwIfAborted();
        throw coded(error, 'DEVICE_DISCONNECTED');
      }),
    );
    const [device, ...others] = devices.filter(({ deviceId }) => deviceId === deviceKeySnapshot);
    ensure(device?.status === 'READY' && others.length === 0, 'DEVICE_DISCONNECTED');
    const isEligible = isDiscoveryDevice({ ...device, deviceKey: device.deviceId });
    ensure(isEligible, platform === 'IOS' ? 'DEVICE_DISCONNECTED' : 'PROTOCOL_UNSUPPORTED');
  }

  async #assertApp(
    { deviceKeySnapshot, platform, packageSnapshot }: DiscoverySelection,
    signal: AbortSignal,
  ): Promise<void> {
    const { deviceBridge } = this.#options;
    if (platform === 'IOS') {
      const { bundleId } = await this.#unlessBusy(() =>
        deviceBridge.readInstalledIosApp(deviceKeySnapshot, packageSnapshot, signal),
      );
      ensure(bundleId === packageSnapshot, 'APP_BLOCKED');
      return;
    }
    const isInstalled = await this.#unlessBusy(() =>
      deviceBridge.hasAndroidApp(deviceKeySnapshot, packageSnapshot, signal),
    );
    ensure(isInstalled, 'APP_BLOCKED');
  }

  async #unlessBusy<Result>(query: () => Promise<Result>): Promise<Result> {
    const { isLocallyBusy } = this.#options;
    ensure(!isLocallyBusy(), 'DEVICE_BUSY');
    const result = await query();
    ensure(!isLocallyBusy(), 'DEVICE_BUSY');
    return result;
  }

  async #check(
    limitMs: number,
    signal: AbortSignal,
    fallback: DiscoveryErrorCode,
    check: (signal: AbortSignal) => Promise<void>,
  ): Promise<void> {
    const limited = joinSignals(signal, timeLimit(limitMs));
    try {
      await raceAbort(limited, () => check(limited));
    } catch (error) {
      throw coded(error, limited.aborted ? 'LEASE_LOST' : fallback);
    }
  }
}
