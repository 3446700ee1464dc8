import {
  IosSessionStartError,
  iosSessionFailureCodeOf,
} from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { AppObstacleError } from '../webdriver/app-obstacle-error.ts';
import { firstSessionMs } from '../webdriver/session-start-timeout.ts';
import type { WebDriverClient } from '../webdriver/webdriver-client.ts';
import type { RegisteredApp } from './find-registered-app.ts';

/** Opens the app without resetting it: it keeps its data and, if it runs, its present screen. */
export async function openRegisteredApp(
  client: WebDriverClient,
  app: RegisteredApp,
  signal: AbortSignal,
): Promise<void> {
  const { platform } = client.getDeviceBinding();
  try {
    await client.startSession(
      app.appIdentifier,
      {
        'appium:noReset': true,
        'appium:fullReset': false,
        ...(app.launchActivity && { 'appium:appActivity': app.launchActivity }),
      },
      { signal, sessionStartTimeoutMs: firstSessionMs[platform] },
    );
  } catch (cause) {
    if (signal.aborted || platform !== 'ios') throw cause;
    if (cause instanceof AppObstacleError) throw new InspectorError('APP_NOT_INSTALLED', { cause });
    const code = iosSessionFailureCodeOf(cause) ?? 'IOS_SESSION_FAILURE_UNKNOWN';
    throw new IosSessionStartError(code, false, { cause });
  }
}
