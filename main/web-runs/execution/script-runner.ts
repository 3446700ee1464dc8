import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebVerdict } from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { WebAction } from '../../../shared/contracts/web-runs/web-script.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isSingle } from '../actions/is-single.ts';
import { type ActionTools, type Find, performAction } from '../actions/perform-action.ts';
import { late, until } from '../actions/until.ts';
import type { DestinationGuard } from '../network/destination-guard.ts';
import { leaveOpenList } from '../page/open-list.ts';
import type { ActionProgress } from './action-progress.ts';
import { findTarget } from './find-target.ts';
import type { PageConnections } from './page-connections.ts';
import type { RunControl } from './run-control.ts';
import type { RunEnding } from './run-ending.ts';
import type { RunPage } from './run-page.ts';
import { StepEvidence } from './step-evidence.ts';
import type { WebExecutionRequest, WebStepResult } from './web-execution.ts';

export type ScriptRunnerInput = {
  request: WebExecutionRequest;
  snapshot: WebRunSnapshot;
  control: RunControl;
  progress: ActionProgress;
  guard: DestinationGuard;
  connections: PageConnections;
  runPage: RunPage;
};

/** Leaves the driver time to tell of its own limit, and the page to show why, which says more. */
const graceMs = 2000;
/** By then a busy computer has told what is wrong, too. Nothing succeeds so late. */
const longestGraceMs = 10_000;

/** These actions judge what is there now, or wait by themselves, so their element need not be visible before. */
const unprepared: ReadonlySet<WebAction['action']> = new Set([
  'assertVisible',
  'assertText',
  'assertUrl',
  'waitFor',
]);

/** Carries out a script's steps on the run's page and reports each. */
export class ScriptRunner {
  readonly results: WebStepResult[] = [];
  readonly evidence: StepEvidence;
  readonly #input: ScriptRunnerInput;
  readonly #tools: ActionTools;
  #runningStepId: string | undefined;

  constructor(input: ScriptRunnerInput) {
    this.#input = input;
    this.evidence = new StepEvidence(input.control, input.request);
    this.#tools = {
      page: input.runPage.page,
      guard: input.guard,
      baseUrl: input.snapshot.environment.baseUrl,
      redactor: input.runPage.observer.redactor,
      start: () => {
        input.runPage.requests.beginAction();
        input.progress.start();
      },
      patience: (ms = this.#actionTimeoutMs) => joinSignals(input.control.signal, timeLimit(ms)),
      actionTimeoutMs: this.#actionTimeoutMs,
      isWaiting: () => input.runPage.requests.areAwaited,
      fillCredential: (field, fill) => this.#fillCredential(field, fill),
    };
  }

  /** The service's id of the step that is neither done nor reported as failed. */
  get runningStepId(): string | undefined {
    return this.#runningStepId;
  }

  async run(): Promise<WebVerdict> {
    for (const step of this.#input.snapshot.script.definition.steps) await this.#runStep(step);
    await this.#input.control.assertAuthority();
    return this.results.some(({ verdict }) => verdict === 'PASSED') ? 'PASSED' : 'NOT_EVALUATED';
  }

  async noteFailure({ verdict, errorCode }: RunEnding): Promise<void> {
    const { progress, control, request } = this.#input;
    const scriptStepId = progress.step?.id;
    if (scriptStepId && !this.results.some((result) => result.scriptStepId === scriptStepId)) {
      this.results.push({ scriptStepId, verdict, errorCode });
    }
    if (this.#runningStepId && !control.signal.aborted && !request.signal?.aborted) {
      // The step has failed for its own reason, with or without a picture of it.
      await this.#captureEvidence(this.#runningStepId).catch(() => {});
    }
  }

  async #runStep(step: WebAction): Promise<void> {
    const { progress, control, request } = this.#input;
    const { login } = this.#input.runPage;
    progress.begin(step);
    await login.checkLoginAndChallenges();
    const startedAt = performance.now();
    const stepId = request.stepIds[step.id] ?? '';
    this.#runningStepId = stepId;
    await control.emit({ type: 'STEP_STATE', stepId, payload: { status: 'RUNNING' } });

    if (step.action === 'navigate') await this.#input.runPage.requests.finishAction(control.signal);
    const find = await this.#inTime(step, () => this.#prepareTarget(step).catch(this.#explain));
    await control.assertAuthority();
    const perform = () => performAction(step, find, this.#tools).catch(this.#explain);
    // Typing a stored login also waits for the service, and the driver limits the rest of it.
    const verdict = await (step.action === 'fill' ? perform() : this.#inTime(step, perform));
    this.#input.runPage.requests.endAction();

    await login.checkLoginAndChallenges();
    this.results.push({ scriptStepId: step.id, verdict, errorCode: null });
    const durationMs = Math.round(performance.now() - startedAt);
    await control.emit({
      type: 'STEP_STATE',
      stepId,
      payload: { status: 'COMPLETED', verdict, durationMs },
    });
    this.#runningStepId = undefined;
    await this.#captureEvidence(stepId);
  }

  /** Not all that the driver does has a limit of its own, and a page that hangs never answers. */
  async #inTime<Result>(step: WebAction, work: () => Promise<Result>): Promise<Result> {
    const ownMs = (step.action === 'waitFor' && step.timeoutMs) || 0;
    const limitMs = Math.max(this.#actionTimeoutMs, ownMs);
    const startedAt = performance.now();
    const result = await raceAbort(timeLimit(limitMs + longestGraceMs), work);
    if (performance.now() - startedAt > limitMs + graceMs) throw late();
    return result;
  }

  get #actionTimeoutMs(): number {
    return this.#input.snapshot.script.definition.limits.actionTimeoutMs;
  }

  /**
   * A page that lacks something for want of a connection proves nothing about the site, and neither does one that has
   * come up with a puzzle instead.
   */
  readonly #explain = async (error: unknown): Promise<never> => {
    const { connections, runPage } = this.#input;
    const isUnmet = error instanceof LocalWebBoundaryError && error.code === 'ASSERTION_MISMATCH';
    const isLate = error instanceof Error && error.name === 'TimeoutError';
    if (isUnmet || isLate) await runPage.login.assertNoChallenge();
    throw isUnmet && connections.failure ? new LocalWebBoundaryError(connections.failure) : error;
  };

  async #prepareTarget(step: WebAction): Promise<Find | undefined> {
    if (!('target' in step) || !step.target) return undefined;
    const { target: wanted } = step;
    const find = () => findTarget(step.action, wanted, this.#input.runPage, this.#actionTimeoutMs);
    if (unprepared.has(step.action)) return find;
    // While one page fades into the next, an element may be there twice.
    const target = await until(async () => {
      const found = await find();
      if (!(await isSingle(found)) || (await leaveOpenList(found))) throw late();
      return found;
    }, this.#tools.patience());
    return async () => target;
  }

  async #fillCredential(
    field: 'username' | 'password',
    fillNative: (value: string) => Promise<void>,
  ): Promise<void> {
    const { runPage, request, control } = this.#input;
    const { vault, credentialRef: ref, scope } = request;
    runPage.login.enterLogin();
    if (!vault || !ref) throw new LocalWebBoundaryError('CREDENTIAL_NOT_FOUND');
    const assertCurrent = () => control.assertAuthority();
    await vault.use({ ref, scope, field, assertCurrent, signal: control.signal, fillNative });
  }

  #captureEvidence(stepId: string): Promise<void> {
    const { login, observer } = this.#input.runPage;
    const takeScreenshot = login.isComplete ? () => observer.screenshot() : undefined;
    return this.evidence.captureStepEvidence(stepId, takeScreenshot);
  }
}
