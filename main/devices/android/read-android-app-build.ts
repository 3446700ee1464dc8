import {
  AndroidAppBuild,
  AndroidAppBuildIdentity,
} from '../../../shared/contracts/devices/android-app-build.ts';
import { fingerprintAppBuild } from '../../../shared/contracts/devices/app-build-fingerprint.ts';
import type { Adb } from './adb.ts';
import { AndroidAppBuildError } from './android-app-build-error.ts';
import { apkNameOf, parsePmPathOutput, parseSha256sumLine, pmPathBytes } from './parse-apk-output.ts';

const deviceForm = /^[A-Za-z0-9][A-Za-z0-9_.:[\]-]{0,199}$/;
const longestMs = 20_000;
const digestBytes = 8 * 1024;

type ReadingOptions = { timeoutMs?: number; signal?: AbortSignal };

/** Tells exactly which build of an app a device has, so that a run can prove what it tested. */
export async function readAndroidAppBuild(
  adb: Adb,
  deviceId: string,
  packageName: string,
  { timeoutMs = 15_000, signal }: ReadingOptions = {},
): Promise<AndroidAppBuild> {
  const isValid =
    deviceForm.test(deviceId) &&
    AndroidAppBuildIdentity.shape.packageName.safeParse(packageName).success &&
    Number.isInteger(timeoutMs) &&
    timeoutMs >= 1 &&
    timeoutMs <= longestMs;
  if (!isValid) throw new AndroidAppBuildError('INVALID_INPUT');

  const deadline = performance.now() + timeoutMs;
  const shell = (args: string[], maxBytes: number) =>
    // The runner refuses a limit of 0, so nothing starts once the time is over.
    adb(['-s', deviceId, 'shell', ...args], {
      timeoutMs: Math.max(0, Math.ceil(deadline - performance.now())),
      maxBytes,
      signal,
    });
  const readPaths = async () => parsePmPathOutput(await shell(['pm', 'path', packageName], pmPathBytes));

  try {
    const paths = await readPaths();
    const apks = [];
    for (const path of paths) {
      const sha256 = parseSha256sumLine(await shell(['sha256sum', path], digestBytes), path);
      apks.push({ name: apkNameOf(path), sha256 });
    }
    // An update in between would leave digests of two builds.
    if ((await readPaths()).join() !== paths.join()) throw new AndroidAppBuildError('CHANGED');
    const identity = { schemaVersion: 1, platform: 'ANDROID', packageName, apks } as const;
    return AndroidAppBuild.parse({ ...identity, fingerprint: fingerprintAppBuild(identity) });
  } catch (error) {
    throw error instanceof AndroidAppBuildError ? error : new AndroidAppBuildError('UNAVAILABLE');
  }
}
