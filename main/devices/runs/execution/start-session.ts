import type { MobileScenario, StartMode } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import type { SessionOptions } from '../../webdriver/session-capabilities.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import { assertExpectedBuild, type ReadAndroidBuild } from './assert-expected-build.ts';

/**
 * A clean start only clears the app's data: without an app to install, a full reset would remove the app and then fail.
 * The other starts keep the data.
 */
const startModes: Record<StartMode, SessionOptions> = {
  CLEAN_START: { 'appium:noReset': false, 'appium:fullReset': false },
  PREPARED_STATE: { 'appium:noReset': true, 'appium:fullReset': false, 'appium:forceAppLaunch': true },
  CURRENT_STATE: { 'appium:noReset': true, 'appium:fullReset': false },
};

type StartOptions = {
  signal?: AbortSignal | undefined;
  sessionStartTimeoutMs: number;
  readAndroidBuild?: ReadAndroidBuild | undefined;
};

/** Why a run has no session. */
export type StartFailure = {
  error: unknown;
  /** Whether the device was touched, so that something may be left on it. */
  wasAttempted: boolean;
};

/** What a run reports that has no session. Pages know it by its beginning, and the reason by its code. */
export const describeStartFailure = (reason: string) => `세션 시작 실패 (전제 불충족): ${reason}`;

/** Begins the session in which a scenario wants its app. */
export async function startSession(
  driver: WebDriverClient,
  scenario: MobileScenario,
  { signal, sessionStartTimeoutMs, readAndroidBuild }: StartOptions,
): Promise<StartFailure | undefined> {
  let wasAttempted = false;
  try {
    if (signal?.aborted) throw new Error('Execution cancelled before session creation');
    if (scenario.expectedAppBuild) {
      await assertExpectedBuild(scenario.expectedAppBuild, readAndroidBuild, signal);
    }
    wasAttempted = true;
    const limited = joinSignals(signal, timeLimit(sessionStartTimeoutMs));
    await raceAbort(limited, () =>
      driver.startSession(scenario.appId, startModes[scenario.startMode], {
        signal: limited,
        sessionStartTimeoutMs,
      }),
    );
    return undefined;
  } catch (error) {
    return { error, wasAttempted };
  }
}
