import { AndroidAppBuild } from '../../../../shared/contracts/devices/android-app-build.ts';
import { fingerprintAppBuild } from '../../../../shared/contracts/devices/app-build-fingerprint.ts';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';

/** Reads which build of an app is on the device. */
export type ReadAndroidBuild = (appId: string, signal: AbortSignal) => Promise<AndroidAppBuild>;

const readLimitMs = 20_000;

/** Makes sure that the device has the very build that a scenario was written for. */
export async function assertExpectedBuild(
  expected: AndroidAppBuild,
  read: ReadAndroidBuild | undefined,
  signal: AbortSignal | undefined,
): Promise<void> {
  const limited = joinSignals(signal, timeLimit(readLimitMs));
  let isExpected: boolean;
  try {
    if (!read) throw new Error('Nobody reads builds');
    const installed = AndroidAppBuild.parse(
      await raceAbort(limited, () => read(expected.packageName, limited)),
    );
    isExpected =
      isGenuine(expected) && isGenuine(installed) && expected.fingerprint === installed.fingerprint;
  } catch {
    throw new Error('APP_BUILD_UNAVAILABLE');
  }
  if (!isExpected) throw new Error('APP_BUILD_MISMATCH');
}

/** Whether the fingerprint that a build states is really its own. */
function isGenuine({ fingerprint, ...identity }: AndroidAppBuild): boolean {
  return fingerprintAppBuild(identity) === fingerprint;
}
