import { createHash } from 'node:crypto';
import { z } from 'zod';
import { realIosKey, simulatorKey } from '../../../shared/contracts/mobile-runs/execution-device.ts';
import { IosBundleId } from '../../../shared/contracts/mobile-runs/execution-targets.ts';
import { DeviceCommandError } from '../tools/device-command-error.ts';
import { readSimulatorApp } from './read-simulator-app.ts';
import { runDevicectlJson } from './run-devicectl-json.ts';
import { type XcodeTools, xcodeTools } from './xcode-tools.ts';

/** Which build of an app an iOS device has, as far as the device tells. */
export type IosAppBuild = { bundleId: string; version: string; build: string; fingerprint: string };

const AppList = z.object({
  result: z.object({
    apps: z.array(
      z.object({
        bundleIdentifier: z.string(),
        version: z.string().optional(),
        bundleVersion: z.string().optional(),
      }),
    ),
  }),
});

export async function readIosAppBuild(
  udid: string,
  bundleId: string,
  isRealDevice: boolean,
  signal: AbortSignal,
  tools = xcodeTools,
): Promise<IosAppBuild> {
  const isValid =
    (realIosKey.test(udid) || simulatorKey.test(udid)) && IosBundleId.safeParse(bundleId).success;
  if (!isValid) throw new DeviceCommandError('INVALID_OUTPUT');

  const readVersion = isRealDevice ? readDeviceVersion : readSimulatorVersion;
  const { version = '', build = '' } = await readVersion(udid, bundleId, signal, tools);
  signal.throwIfAborted();
  const identity = { bundleId, version, build };
  const fingerprint = createHash('sha256').update(JSON.stringify(identity)).digest('hex');
  return { ...identity, fingerprint };
}

type ReadVersion = (
  udid: string,
  bundleId: string,
  signal: AbortSignal,
  tools: XcodeTools,
) => Promise<{ version?: string | undefined; build?: string | undefined }>;

const readDeviceVersion: ReadVersion = async (udid, bundleId, signal, tools) => {
  const query = ['device', 'info', 'apps', '--device', udid, '--bundle-id', bundleId, '--include-all-apps'];
  const { apps } = AppList.parse(await runDevicectlJson(query, { signal }, tools)).result;
  const [app, ...others] = apps.filter(({ bundleIdentifier }) => bundleIdentifier === bundleId);
  if (!app || others.length > 0) throw new DeviceCommandError('INVALID_OUTPUT');
  return { version: app.version, build: app.bundleVersion };
};

const readSimulatorVersion: ReadVersion = async (udid, bundleId, signal, tools) => {
  const { info } = await readSimulatorApp(udid, bundleId, signal, tools);
  return { version: info.CFBundleShortVersionString, build: info.CFBundleVersion };
};
