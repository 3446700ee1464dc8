import type { ExecutionResult } from '../../../../shared/contracts/mobile-runs/execution-result.ts';
import {
  MobileScenario,
  type ScenarioStep,
} from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { StepErrorCode } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import { firstSessionMs, resolveSessionStartTimeout } from '../../webdriver/session-start-timeout.ts';
import type { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import type { ReadAndroidBuild } from './assert-expected-build.ts';
import { messageOf } from './classify-step-error.ts';
import { describeIosFailure } from './describe-ios-failure.ts';
import { endSession, type ProveSessionGone } from './end-session.ts';
import { executeStep } from './execute-step.ts';
import { blockedRun, cancelledRun, judgeRun } from './judge-run.ts';
import { notReached, toPreconditionBlocked } from './preconditions.ts';
import { type DeliverEvent, RunReport } from './run-report.ts';
import { describeStartFailure, type StartFailure, startSession } from './start-session.ts';
import { type ResolveSecret, TypedValues } from './typed-values.ts';

export type ExecutionOptions = {
  /** Stops the run. */
  signal?: AbortSignal;
  /** Bounds the reading of secrets, and then the start of the session. */
  sessionStartTimeoutMs?: number;
  cleanupTimeoutMs?: number;
  resolveSecret?: ResolveSecret;
  readAndroidBuild?: ReadAndroidBuild;
  /** Whether an app is on the Android device; asked when its session could not begin, as that may be why. */
  hasAndroidApp?: (appId: string, signal: AbortSignal) => Promise<boolean>;
  /** Called while the session is still there, as for a last picture; its failure is ignored. */
  beforeSessionCleanup?: (signal: AbortSignal) => Promise<unknown>;
  /** Called when the end of the session is in doubt; the run's result waits for it up to 30 s. */
  proveSessionGone?: ProveSessionGone;
  onEvent?: DeliverEvent;
};

type Run = ExecutionOptions & {
  sessionStartTimeoutMs: number;
  scenario: MobileScenario;
  typed: TypedValues;
  report: RunReport;
};

const hookLimitMs = 15_000;
const appCheckMs = 5000;

/** After these the device may answer no more, or show something else than the app. */
const codesOfLostDevices: ReadonlySet<StepErrorCode> = new Set<StepErrorCode>([
  'COMMAND_TIMEOUT',
  'DEVICE_UNAUTHORIZED',
  'DEVICE_DISCONNECTED',
  'APP_CRASHED',
  'UNKNOWN_ERROR',
  'EXECUTION_CANCELLED',
]);

/** Carries out scenarios on one device, step by step. */
export class ScenarioExecutor {
  readonly #driver: WebDriverClient;

  constructor(driver: WebDriverClient) {
    this.#driver = driver;
  }

  /** Fails only when the scenario is malformed or an event cannot be delivered; anything else is a result. */
  async execute(input: unknown, options: ExecutionOptions = {}): Promise<ExecutionResult> {
    const { platform } = this.#driver.getDeviceBinding();
    const { sessionStartTimeoutMs: limitMs = firstSessionMs[platform] } = options;
    const sessionStartTimeoutMs = resolveSessionStartTimeout(limitMs, platform);
    const scenario = MobileScenario.parse(input);
    const typed = new TypedValues(scenario.steps);
    const report = new RunReport(scenario, typed, options.onEvent);
    try {
      return await this.#run({ ...options, sessionStartTimeoutMs, scenario, typed, report });
    } catch (error) {
      // Whatever has failed may quote what was typed.
      throw typed.hasSecrets ? new Error('MOBILE_EXECUTION_FAILED') : error;
    } finally {
      typed.clear();
    }
  }

  async #run(run: Run): Promise<ExecutionResult> {
    const { scenario, signal, report, typed } = run;
    if (typed.needsSecrets) {
      const result = await this.#resolveSecrets(run);
      if (result) return result;
    }
    const failure = await startSession(this.#driver, scenario, run);
    if (failure) return this.#finishWithoutSession(run, failure);

    let cleanupFailure: string | undefined;
    try {
      await this.#carryOut(run);
      await this.#callHook(run);
    } finally {
      cleanupFailure = await endSession(this.#driver, run);
    }
    if (cleanupFailure !== undefined) {
      const errorMessage = `세션 정리 실패: ${typed.mask(cleanupFailure)}`;
      return report.finish({ ...blockedRun, errorMessage, sessionCleanupConfirmed: false });
    }
    const verdict = signal?.aborted ? cancelledRun : judgeRun(report.events);
    return report.finish({ ...verdict, sessionCleanupConfirmed: true });
  }

  /** Reads the secrets that the run types. Returns a result only if the run ends here, for lack of one or by a stop. */
  async #resolveSecrets({
    scenario,
    report,
    typed,
    signal,
    ...run
  }: Run): Promise<ExecutionResult | undefined> {
    const limited = joinSignals(signal, timeLimit(run.sessionStartTimeoutMs));
    const errorMessage = await typed.resolveSecrets(run.resolveSecret, limited);
    if (signal?.aborted) return report.finishUnstarted({ ...cancelledRun, sessionCleanupConfirmed: true });
    if (!errorMessage) return undefined;
    for (const step of scenario.steps) {
      await report.addUnbegun(step, { errorCode: 'PRECONDITION_FAILED', errorMessage });
    }
    return report.finishUnstarted({ ...blockedRun, errorMessage, sessionCleanupConfirmed: true });
  }

  async #finishWithoutSession(run: Run, { error, wasAttempted }: StartFailure): Promise<ExecutionResult> {
    const { scenario, report, typed, signal } = run;
    const cleanupFailure = wasAttempted ? await endSession(this.#driver, run) : undefined;
    const sessionCleanupConfirmed = cleanupFailure === undefined;
    const isCancelled = signal?.aborted === true;
    const end = { ...(isCancelled ? cancelledRun : blockedRun), sessionCleanupConfirmed };
    if (scenario.platform === 'ios') {
      return report.finishUnstarted({ ...end, ...describeIosFailure(error, isCancelled) });
    }
    const isAppMissing = !isCancelled && (await this.#isAppMissing(run));
    const reason = isAppMissing ? 'APP_NOT_INSTALLED' : typed.mask(messageOf(error));
    const reasons = [describeStartFailure(reason)];
    if (cleanupFailure !== undefined) reasons.push(`세션 정리 실패: ${typed.mask(cleanupFailure)}`);
    return report.finishUnstarted({ ...end, errorMessage: reasons.join('; ') });
  }

  async #isAppMissing({ scenario, hasAndroidApp }: Run): Promise<boolean> {
    if (!hasAndroidApp) return false;
    const signal = timeLimit(appCheckMs);
    const isThere = await raceAbort(signal, () => hasAndroidApp(scenario.appId, signal)).catch(() => true);
    return !isThere;
  }

  async #carryOut({ scenario, report, typed, signal }: Run): Promise<void> {
    let stoppedBy: ScenarioStep | undefined;
    for (const step of scenario.steps) {
      if (signal?.aborted) return;
      if (stoppedBy) {
        await report.addUnbegun(step, notReached(stoppedBy));
        continue;
      }
      const outcome = await executeStep({ driver: this.#driver, step, typed, signal });
      const isUnmet = step.phase === 'PRECONDITION' && outcome.verdict === 'FAILED';
      await report.add(step, isUnmet ? toPreconditionBlocked(outcome) : outcome);
      if (outcome.verdict !== 'PASSED') stoppedBy = step;
    }
  }

  async #callHook({ beforeSessionCleanup, report, signal }: Run): Promise<void> {
    const isUsable = report.events.every(({ errorCode }) => !errorCode || !codesOfLostDevices.has(errorCode));
    if (!beforeSessionCleanup || signal?.aborted || !isUsable) return;
    const limited = joinSignals(signal, timeLimit(hookLimitMs));
    await raceAbort(limited, () => beforeSessionCleanup(limited)).catch(() => {});
  }
}
