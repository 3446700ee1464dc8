import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { assertXcodeReady } from './assert-xcode-ready.ts';
import { parseDevicectlDevices } from './parse-devicectl-devices.ts';
import { parseSimctlDevices } from './parse-simctl-devices.ts';
import { type IosAppBuild, readIosAppBuild } from './read-ios-app-build.ts';
import { runDevicectlJson } from './run-devicectl-json.ts';
import { type XcodeTools, xcodeTools } from './xcode-tools.ts';

/** For each of Xcode's tools. */
const listingMs = 15_000;

/** Reaches iOS simulators and physical iOS devices through Xcode's tools, which exist on macOS alone. */
export class IosManager {
  readonly #tools: XcodeTools;

  constructor(tools = xcodeTools) {
    this.#tools = tools;
  }

  async listDevices(): Promise<DeviceInfo[]> {
    if (this.#tools.platform !== 'darwin') return [];
    await assertXcodeReady(listingMs, this.#tools);
    const [simulators, devices] = await Promise.allSettled([this.#listSimulators(), this.#listRealDevices()]);
    // An older Xcode has simulators but no tool for devices, so one list is enough.
    if (simulators.status === 'rejected' && devices.status === 'rejected') throw simulators.reason;
    return [simulators, devices].flatMap((list) => (list.status === 'fulfilled' ? list.value : []));
  }

  async getDevice(deviceId: string): Promise<DeviceInfo | null> {
    const devices = await this.listDevices();
    return devices.find((device) => device.deviceId === deviceId) ?? null;
  }

  readInstalledApp(
    udid: string,
    bundleId: string,
    isRealDevice: boolean,
    signal: AbortSignal,
  ): Promise<IosAppBuild> {
    return readIosAppBuild(udid, bundleId, isRealDevice, signal, this.#tools);
  }

  async #listSimulators(): Promise<DeviceInfo[]> {
    const query = ['simctl', 'list', 'devices', 'available', '--json'];
    return parseSimctlDevices(await this.#tools.run('xcrun', query, { timeoutMs: listingMs }));
  }

  async #listRealDevices(): Promise<DeviceInfo[]> {
    const limits = { timeoutMs: listingMs };
    return parseDevicectlDevices(await runDevicectlJson(['list', 'devices'], limits, this.#tools));
  }
}
