import { IosSessionStartError } from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { freeDevice, sweepDevice } from '../../devices/sessions/free-device.ts';
import { proveSessionGone } from '../../devices/sessions/prove-session-gone.ts';
import type { SessionStarts } from '../../devices/sessions/session-starts.ts';
import { AppiumCommandError } from '../../devices/webdriver/appium-command-error.ts';
import { firstSessionMs } from '../../devices/webdriver/session-start-timeout.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { coded, ensure } from '../run/ensure.ts';

const endLimitMs = 5000;
const proofLimitMs = 30_000;

type NativeSessionOptions = {
  driver: Pick<WebDriverClient, 'getDeviceBinding' | 'startSession' | 'endSession' | 'confirmNotCreated'>;
  /** The driver's calls must go through its transport. */
  sessionStarts: SessionStarts;
  appiumUrl: string;
  packageSnapshot: string;
};

/** The run's session on the device. It ends while the user is asked something, and begins again after the answer. */
export class NativeSession {
  readonly #options: NativeSessionOptions;
  /** Fails or completes with the latest start, which may go on after nobody waits for it any more. */
  #start: Promise<void> = Promise.resolve();
  /** Whether something may be on the device of which the driver does not know. */
  #isDoubtful = false;
  #isSuspended = false;

  constructor(options: NativeSessionOptions) {
    this.#options = options;
  }

  async start(signal: AbortSignal, { launchesApp = true } = {}): Promise<void> {
    const { platform } = this.#options.driver.getDeviceBinding();
    const limitMs = firstSessionMs[platform];
    const limited = joinSignals(signal, timeLimit(limitMs));
    await raceAbort(limited, () => {
      this.#start = this.#begin(limited, limitMs, launchesApp);
      return this.#start;
    });
  }

  /** Also works after a session that could not begin again. */
  async suspend(): Promise<void> {
    await this.end();
    this.#isSuspended = true;
  }

  /** The app stays as the user has left it. */
  async resume(signal: AbortSignal): Promise<void> {
    ensure(this.#isSuspended, 'VERSION_CONFLICT');
    await this.start(signal, { launchesApp: false });
    this.#isSuspended = false;
  }

  /** The app begins anew, too. */
  async restart(signal: AbortSignal): Promise<void> {
    await this.end();
    await this.start(signal);
  }

  /** Ends the session. Fails unless it is certain that nothing of the run is left on the device. */
  async end(): Promise<void> {
    if (!this.#isDoubtful && (await this.#endOwn())) return;
    const { sessionStarts, driver } = this.#options;
    const limit = timeLimit(proofLimitMs);
    // A session can still come of a start that was given up.
    await raceAbort(limit, () => this.#start.catch(() => {}));
    await sessionStarts.haveBeenAnswered(limit);
    await proveSessionGone(
      (signal) => freeDevice(this.#device, sessionStarts, signal).catch(unlessServerHasEnded),
      limit,
    );
    this.#isDoubtful = false;
    // The driver begins no other session before it knows that its last one is gone.
    driver.confirmNotCreated();
    await this.#endOwn();
  }

  async #endOwn(): Promise<boolean> {
    const signal = timeLimit(endLimitMs);
    const end = () => this.#options.driver.endSession({ signal });
    try {
      // Ending the session of a phone that was pulled out fails, but a second try learns that the session is gone.
      await raceAbort(signal, () => end().catch(end));
      return true;
    } catch {
      return false;
    }
  }

  async #begin(signal: AbortSignal, sessionStartTimeoutMs: number, launchesApp: boolean): Promise<void> {
    const { driver, packageSnapshot } = this.#options;
    this.#isDoubtful = true;
    const use = await sweepDevice(this.#device, signal);
    // A second session would break the one of the other program.
    ensure(use !== 'taken', 'APPIUM_UNAVAILABLE');
    // One that an earlier server has taken with it is only known to be gone once the next one says so.
    await this.#endOwn();
    const capabilities = {
      'appium:noReset': true,
      'appium:fullReset': false,
      'appium:autoLaunch': launchesApp,
      'appium:forceAppLaunch': launchesApp,
      'appium:shouldTerminateApp': false,
    };
    try {
      await driver.startSession(packageSnapshot, capabilities, { signal, sessionStartTimeoutMs });
    } catch (error) {
      // The phone is not free, and what holds it there only its own user can end.
      if (use !== 'free' && isRefusal(error)) throw coded(error, 'APPIUM_UNAVAILABLE');
      throw error;
    }
    this.#isDoubtful = false;
  }

  get #device() {
    const { driver, appiumUrl } = this.#options;
    return { ...driver.getDeviceBinding(), serverUrl: appiumUrl };
  }
}

/** A server that has ended has taken its sessions with it. */
function unlessServerHasEnded(error: unknown): void {
  for (let cause = error; cause instanceof Error; cause = cause.cause)
    if ('code' in cause && cause.code === 'ECONNREFUSED') return;
  throw error;
}

/** An iPhone's server tells by other codes what hinders it, such as a missing signature. */
const isRefusal = (error: unknown) =>
  error instanceof AppiumCommandError ||
  (error instanceof IosSessionStartError && error.code === 'IOS_SESSION_FAILURE_UNKNOWN');
