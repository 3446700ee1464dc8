import { sweepStaleAppiumSessions } from '../../devices/sessions/sweep-stale-appium-sessions.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { joinSignals, timeLimit } from '../../host/cancellation/cancellation.ts';
import { raceAbort } from '../../host/cancellation/race-abort.ts';
import { ensure } from '../run/ensure.ts';

const endLimitMs = 5000;
const startLimitMs = { android: 120_000, ios: 300_000 };

type NativeSessionOptions = {
  driver: Pick<WebDriverClient, 'getDeviceBinding' | 'startSession' | 'endSession'>;
  appiumUrl: string;
  packageSnapshot: string;
};

/** The run's session on the device. It ends while the user is asked something, and begins again after the answer. */
export class NativeSession {
  readonly #options: NativeSessionOptions;
  /** A start may go on after nobody waits for it any more. */
  #isStarting = false;
  #isSweeping = false;
  #isSuspended = false;

  constructor(options: NativeSessionOptions) {
    this.#options = options;
  }

  async start(signal: AbortSignal, { launchesApp = true } = {}): Promise<void> {
    const { platform } = this.#options.driver.getDeviceBinding();
    const limitMs = startLimitMs[platform];
    const limited = joinSignals(signal, timeLimit(limitMs));
    await raceAbort(limited, async () => {
      this.#isStarting = true;
      try {
        await this.#begin(limited, limitMs, launchesApp);
      } finally {
        this.#isStarting = false;
      }
    });
  }

  async suspend(): Promise<void> {
    ensure(!this.#isSuspended, 'VERSION_CONFLICT');
    await this.end();
    this.#isSuspended = true;
  }

  /** The app stays as the user has left it. */
  async resume(signal: AbortSignal): Promise<void> {
    ensure(this.#isSuspended, 'VERSION_CONFLICT');
    await this.start(signal, { launchesApp: false });
    this.#isSuspended = false;
  }

  /** Fails unless nothing of the run is left on the device for certain. */
  async end(): Promise<void> {
    ensure(!this.#isStarting && !this.#isSweeping, 'ACTION_UNKNOWN');
    const signal = timeLimit(endLimitMs);
    const end = () => this.#options.driver.endSession({ signal });
    // The server can't end the session of a phone that was pulled out, but can tell afterwards that it is gone.
    await raceAbort(signal, () => end().catch(end));
    ensure(!this.#isStarting, 'ACTION_UNKNOWN');
  }

  async #begin(signal: AbortSignal, sessionStartTimeoutMs: number, launchesApp: boolean): Promise<void> {
    const { driver, appiumUrl, packageSnapshot } = this.#options;
    const { deviceId, platform } = driver.getDeviceBinding();
    // Stays set after a failure: what is left there may still hold the device.
    this.#isSweeping = true;
    await sweepStaleAppiumSessions(appiumUrl, deviceId, platform, signal);
    this.#isSweeping = false;
    const capabilities = {
      'appium:noReset': true,
      'appium:fullReset': false,
      'appium:autoLaunch': launchesApp,
      'appium:forceAppLaunch': launchesApp,
      'appium:shouldTerminateApp': false,
    };
    await driver.startSession(packageSnapshot, capabilities, { signal, sessionStartTimeoutMs });
  }
}
