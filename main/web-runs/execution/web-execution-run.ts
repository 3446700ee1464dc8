import { existsSync } from 'node:fs';
import type { Browser } from 'playwright-core';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { BrowserLaunchRequest } from '../browser/browser-launch-request.ts';
import { DestinationGuard, type ResolveHost } from '../network/destination-guard.ts';
import type { PageObserver } from '../page/page-observer.ts';
import type { WebObservation } from '../page/web-observation.ts';
import { ActionProgress } from './action-progress.ts';
import { occupyLocalTarget, releaseLocalTarget } from './active-local-targets.ts';
import { startAuthorityTicker } from './authority-ticker.ts';
import { checkExecutionRequest } from './check-execution-request.ts';
import { PageConnections } from './page-connections.ts';
import { type EventContent, RunControl } from './run-control.ts';
import {
  blocked,
  broken,
  cancelled,
  endingFor,
  endingOfExpiry,
  type RunEnding,
  timedOut,
} from './run-ending.ts';
import { openRunPage, type RunPage } from './run-page.ts';
import { loadDriver, RunResources } from './run-resources.ts';
import { ScriptRunner } from './script-runner.ts';
import type { WebExecutionRequest, WebRunOutcome } from './web-execution.ts';
import { webFailureCode } from './web-failure-code.ts';

const longestLaunchMs = 15_000;

/** One run, from its proxy and browser to the proof that neither is left. */
export class WebExecutionRun {
  readonly #request: WebExecutionRequest;
  readonly #resolve: ResolveHost | undefined;
  readonly #control: RunControl;
  readonly #connections: PageConnections;
  readonly #progress = new ActionProgress();
  readonly #resources = new RunResources();
  readonly #timers = new DisposableStack();
  #holdsTarget = false;
  #browserVersion: string | null = null;
  #runPage: RunPage | undefined;
  #runner: ScriptRunner | undefined;

  constructor(request: WebExecutionRequest, resolve?: ResolveHost) {
    this.#request = request;
    this.#resolve = resolve;
    this.#control = new RunControl(request);
    this.#connections = new PageConnections(this.#control, request.countSilences);
    this.#control.signal.addEventListener('abort', () => {
      this.#runPage?.observer.privacy.end();
      this.#resources.beginClosing();
    });
  }

  /** Never rejects: every failure is part of the outcome. */
  async run(): Promise<WebRunOutcome> {
    const ending = await this.#execute().catch((error) => this.#noteFailure(error));
    this.#control.finish();
    this.#timers.dispose();
    const cleanupConfirmed = await this.#resources.confirmClosed();
    if (cleanupConfirmed && this.#holdsTarget) releaseLocalTarget(this.#request.scope.localTargetId);
    const { expiryReason } = this.#resources;
    const isUndone = ending.status === 'ERROR' || ending.status === 'TIMED_OUT';
    const outcome: WebRunOutcome = {
      ...(isUndone && expiryReason ? endingOfExpiry(expiryReason) : ending),
      cleanupConfirmed,
      browserVersion: this.#browserVersion,
      steps: this.#runner?.results ?? [],
      evidence: this.#runner?.evidence.records ?? [],
    };
    return this.#reportEnd(outcome).then(
      () => outcome,
      () => ({ ...outcome, ...broken('EVENT_DELIVERY_FAILED') }),
    );
  }

  cancel(): void {
    this.#control.end(cancelled);
  }

  async observe(): Promise<WebObservation> {
    const { steps } = this.#request.snapshot.script.definition;
    const targets = steps.flatMap((step) => ('target' in step && step.target ? [step.target] : []));
    return this.#readyObserver().observe(targets);
  }

  async screenshot(): Promise<Buffer> {
    return this.#readyObserver().screenshot();
  }

  #readyObserver(): PageObserver {
    if (!this.#runPage || this.#control.isFinished) throw new LocalWebBoundaryError('RUN_NOT_READY');
    return this.#runPage.observer;
  }

  async #execute(): Promise<RunEnding> {
    const snapshot = checkExecutionRequest(this.#request);
    assertCanStart(this.#request);
    occupyLocalTarget(this.#request.scope.localTargetId);
    this.#holdsTarget = true;
    this.#control.followAuthority();
    const { runTimeoutMs } = snapshot.script.definition.limits;
    const timer = setTimeout(() => this.#control.end(timedOut), runTimeoutMs);
    this.#timers.defer(() => clearTimeout(timer));
    await this.#control.assertAuthority();
    // From here on: a slow computer may need longer for its browser than the service lets a run go on unasked.
    this.#timers.defer(startAuthorityTicker(() => this.#control.assertAuthority()));

    const { environment } = snapshot;
    const { localApprovals } = this.#request;
    const guard = new DestinationGuard({ environment, localApprovals }, this.#resolve);
    const proxy = await this.#startProxy(guard);
    const browser = await this.#openBrowser(proxy, runTimeoutMs);
    await this.#control.assertAuthority();
    const control = this.#control;
    this.#runPage = await openRunPage(browser, {
      control,
      guard,
      connections: this.#connections,
      proxy,
      definition: snapshot.script.definition,
      onPageLost: (code) => this.#endByFault(code),
    });
    this.#runner = new ScriptRunner({
      request: this.#request,
      snapshot,
      control,
      progress: this.#progress,
      guard,
      connections: this.#connections,
      runPage: this.#runPage,
    });
    await this.#control.emit({ type: 'RUN_STATE', stepId: null, payload: { status: 'RUNNING' } });
    const verdict = await this.#runner.run();
    // What happens from here on changes the result no more.
    const ending = control.settle({ status: 'COMPLETED', verdict, errorCode: null });
    await this.#runPage.requests.finishAction(this.#request.signal);
    return ending;
  }

  async #startProxy(guard: DestinationGuard): Promise<BrowserLaunchRequest['proxy']> {
    const { server, username, password } = await this.#resources.startProxy({
      policy: guard,
      assertActive: this.#connections.assertActive,
      onDenied: (code) => this.#judgeDenial(code),
      onBroken: (code, address) => {
        if (!guard.isWithheld(address)) this.#connections.noteFailure(code);
      },
    });
    return { server, username, password };
  }

  async #openBrowser(proxy: BrowserLaunchRequest['proxy'], runTimeoutMs: number): Promise<Browser> {
    const { browser: choice, browserProfileDirectory, browserWorker, onBrowserProcess } = this.#request;
    const control = this.#control;
    await control.emit({ type: 'RUN_STATE', stepId: null, payload: { status: 'PREPARING' } });
    await control.assertAuthority();

    await loadDriver();
    const launch = {
      browser: choice,
      timeoutMs: Math.min(runTimeoutMs, longestLaunchMs),
      overallTimeoutMs: runTimeoutMs,
      proxy,
      profile: await this.#resources.createProfile(browserProfileDirectory),
    };
    const launching = this.#resources.startBrowser(launch, browserWorker, control.signal);
    launching.signal.addEventListener('abort', () =>
      control.end(endingOfExpiry(launching.signal.reason.code)),
    );
    const { endpoint, owner } = await launching.ready;
    await onBrowserProcess?.(owner);
    await control.assertAuthority();

    const browser = await this.#resources.connect(endpoint);
    this.#browserVersion = browser.version();
    browser.on('disconnected', () => control.end(broken('NETWORK_UNAVAILABLE')));
    return browser;
  }

  async #noteFailure(error: unknown): Promise<RunEnding> {
    const code = webFailureCode(error, this.#progress);
    const ending = this.#control.settle(code === 'ACCESS_REVOKED' ? blocked(code) : endingFor(code));
    await this.#runner?.noteFailure(ending);
    return ending;
  }

  /** None may be missing because the one before could not be delivered. */
  async #reportEnd({ status, verdict, errorCode, cleanupConfirmed }: WebRunOutcome): Promise<void> {
    const stepId = this.#runner?.runningStepId;
    const events: EventContent[] = [];
    if (stepId && errorCode) {
      const stepStatus = status === 'TIMED_OUT' ? 'ERROR' : status;
      events.push({ type: 'STEP_STATE', stepId, payload: { status: stepStatus, verdict, errorCode } });
    }
    const failure = errorCode ? { errorCode } : {};
    const doubt = cleanupConfirmed ? {} : { errorCode: 'CLEANUP_UNCONFIRMED' };
    events.push(
      { type: 'RUN_STATE', stepId: null, payload: { status, verdict, ...failure } },
      { type: 'CLEANUP', stepId: null, payload: { cleanupConfirmed, ...doubt } },
    );
    const failures: unknown[] = [];
    for (const event of events) await this.#control.emit(event).catch((error) => failures.push(error));
    if (failures.length > 0) throw failures[0];
  }

  /** The browser asks for addresses of its own, too: what was refused there is no fault of the site. */
  #judgeDenial(code: LocalWebBoundaryCode): void {
    if (code !== 'DESTINATION_FORBIDDEN') this.#endByFault(code);
  }

  #endByFault(code: LocalWebBoundaryCode): void {
    const ending = endingFor(code);
    const isOutcomeUnknown = ending.status === 'ERROR' && this.#progress.isOutcomeUnknown;
    this.#control.end(isOutcomeUnknown ? broken('ACTION_OUTCOME_UNKNOWN') : ending);
  }
}

function assertCanStart({ browser }: WebExecutionRequest): void {
  // The browser driver would write all that is typed to this process's output.
  if (process.env.DEBUG || process.env.PWDEBUG)
    throw new LocalWebBoundaryError('DIAGNOSTIC_MODE_UNSUPPORTED');
  if ('executablePath' in browser && !existsSync(browser.executablePath)) {
    throw new LocalWebBoundaryError('BROWSER_UNAVAILABLE');
  }
}
