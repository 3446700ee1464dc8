import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { changeChoice, type RunChoice } from './run-choice.ts';
import { isRunnable } from './run-offers.ts';

type Offers = {
  apps: MobileApp[];
  versions: ScenarioVersion[];
  /** The devices that are free. */
  devices: { value: string; deviceId: string }[];
};

type Wish = {
  deviceKey?: string;
  /** Set when the user asked for a certain device: app and version are then chosen by themselves. */
  platform?: MobileApp['platform'];
};

/** Fills in the next open field that has an obvious value; answers the same object when there is none. */
export function completeChoice(choice: RunChoice, offers: Offers, wish: Wish): RunChoice {
  const { apps, versions, devices } = offers;
  if (wish.platform && choice.testCaseId && !choice.appId) {
    const app = apps.find(({ platform }) => platform === wish.platform);
    if (app) return changeChoice(choice, 'appId', app.id);
  }
  if (wish.platform && choice.testCaseId && !choice.versionId) {
    const version = versions.find(isRunnable);
    if (version) return changeChoice(choice, 'versionId', version.id);
  }
  if (choice.deviceId === '') {
    const device = wish.deviceKey
      ? devices.find(({ deviceId }) => deviceId === wish.deviceKey)
      : devices.length === 1 && devices[0];
    if (device) return changeChoice(choice, 'deviceId', device.value);
  }
  return choice;
}
