import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import type { AndroidSessionPreparation } from '../webdriver/android-session-preparation.ts';
import type { AndroidHelperBaselines } from './android-helper-baselines.ts';

type AndroidSessionPreparationOptions = {
  activity: Pick<HostActivity, 'isBusy'>;
  auth: Pick<DesktopAuth, 'getLocalIdentity'>;
  androidHelperBaselines: Pick<AndroidHelperBaselines, 'prepare'>;
};

/** Notes a device's helper apps around each session; without that note no session may begin. */
export function createAndroidSessionPreparation({
  activity,
  auth,
  androidHelperBaselines,
}: AndroidSessionPreparationOptions): AndroidSessionPreparation {
  return {
    before: (deviceId, signal) =>
      orUnavailable(async () => {
        const scope = activity.isBusy ? null : auth.getLocalIdentity();
        if (!scope) throw new Error('No session to prepare for');
        const after = await androidHelperBaselines.prepare(scope, deviceId, signal);
        return (afterSignal) => orUnavailable(() => after(afterSignal));
      }),
  };
}

async function orUnavailable<Result>(step: () => Promise<Result>): Promise<Result> {
  try {
    return await step();
  } catch (cause) {
    throw new Error('ANDROID_HELPERS_BASELINE_UNAVAILABLE', { cause });
  }
}
