/*
 * Carries one web run from the start request to the end of its browser and turns whatever fails on
 * the way into a code. It binds a user to the agent's credential, claims the run, sets up its
 * authority, asks for local approvals, prepares the browser worker and only then starts the
 * execution. The stop signal and the agent's signal are joined and reach the authority and the
 * checks, so either one ends the work. The fields fill up in that order, and whether the execution
 * handle exists decides how a failure is read. An instance serves a single run, since its stop
 * controller cannot be reset.
 */
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { WebRunStartRequest } from '../../../shared/contracts/web-runs/web-run-state.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { isSameAccount, type LocalIdentity } from '../../core/session/local-identity.ts';
import type { LocalApprovalScope, LocalApprovalStore } from '../approvals/local-approval-store.ts';
import type { BrowserChoice } from '../browser/browser-launch-request.ts';
import type { BrowserWorkerBinding } from '../browser/browser-worker-binding.ts';
import { createBrowserWorkerPlan } from '../browser/worker-plan-files.ts';
import { forgetProject } from '../credentials/local-settings.ts';
import type { WebCredentialVault } from '../credentials/web-credential-vault.ts';
import { startAuthorityTicker } from '../execution/authority-ticker.ts';
import { RunAuthority } from '../execution/run-authority.ts';
import { loadDriver } from '../execution/run-resources.ts';
import type { runWebExecution } from '../execution/run-web-execution.ts';
import type { WebExecutionHandle, WebExecutionRequest } from '../execution/web-execution.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';
import type { LocalApproval } from '../network/local-approval.ts';
import { cancelRun } from './cancel-run.ts';
import { type ClaimedRun, claimRun } from './claim-run.ts';
import type { ObservedRun } from './describe-state.ts';
import { EventSender } from './event-sender.ts';
import { isAccessLost, startFailureCode } from './start-failure.ts';
import type { BindUser, WebRunUserControl } from './web-run-user-control.ts';

export type LocalWebRunOptions = {
  journal: WebRunJournal;
  vault: WebCredentialVault;
  approvals: LocalApprovalStore;
  browser: BrowserChoice;
  /** The program that guards the browser. */
  browserWorkerEntry: string;
  browserWorkerDirectory: string;
  browserProfileDirectory: string;
  approve: (
    snapshot: WebRunSnapshot,
    signal: AbortSignal,
    scope: LocalApprovalScope,
  ) => Promise<LocalApproval[]>;
  bindUser: BindUser;
  run: typeof runWebExecution;
};

type LocalWebRunHost = {
  /** Whether the pages still show the run's project. */
  isSelected: () => boolean;
  /**
   * Gets the user and the project together with the run's id, as the claim passes on the id alone.
   */
  onCreated: (run: ObservedRun) => void;
  onRunning: () => void;
  onRefused: (origin: string) => void;
};

/**
 * A run on this computer, from the page's wish to the end of its browser. The journal learns of each step before it is
 * taken.
 */
export class LocalWebRun {
  readonly #options: LocalWebRunOptions;
  readonly #wanted: WebRunStartRequest;
  readonly #host: LocalWebRunHost;
  readonly #stop = new AbortController();
  /**
   * The stop alone until carryOut begins; from then on the loss of the agent counts as well.
   */
  #ended: AbortSignal = this.#stop.signal;
  #control: WebRunUserControl | undefined;
  #authority: RunAuthority | undefined;
  /**
   * Undefined until the question about local addresses is answered. Once it is set, the checks
   * also compare it with the approval store.
   */
  #approvalEpoch: number | undefined;
  /**
   * Set as soon as the execution is started, and never cleared. From then on a browser may exist,
   * so a stop must be passed on to it and a failure is judged differently.
   */
  #handle: WebExecutionHandle | undefined;
  /**
   * Holds the one cancellation at the service, which never rejects, so that it can be awaited
   * without a catch.
   */
  #cancelling: Promise<void> | undefined;
  #events: EventSender | undefined;

  constructor(options: LocalWebRunOptions, wanted: WebRunStartRequest, host: LocalWebRunHost) {
    this.#options = options;
    this.#wanted = wanted;
    this.#host = host;
  }

  /** The user for whom the run speaks to the service. */
  get identity(): LocalIdentity | undefined {
    return this.#control?.identity;
  }

  /** Fires when the run is stopped. */
  get stopSignal(): AbortSignal {
    return this.#stop.signal;
  }

  /**
   * Undefined as long as nobody has stopped the run; afterwards the code given to the first stop,
   * because a second abort does not replace the reason.
   */
  get stopCode(): LocalWebBoundaryCode | undefined {
    return this.#stop.signal.reason?.code;
  }

  /** Never fails: returns the code of what went wrong. `execution` fires when the agent is taken away. */
  async carryOut(
    credential: ExecutionCredential,
    execution: AbortSignal,
  ): Promise<LocalWebBoundaryCode | null> {
    this.#ended = joinSignals(this.#stop.signal, execution);
    try {
      await this.#execute(credential, execution);
      return null;
    } catch (error) {
      return this.#judge(error, credential);
    } finally {
      // The cancellation speaks through the control, so it has to settle before the control is
      // disposed of.
      await this.#cancelling;
      this.#authority?.dispose();
      this.#control?.dispose();
    }
  }

  stop(code: 'CANCELLED' | 'ACCESS_REVOKED'): void {
    // The abort comes first, so that its code is already the reason when the execution begins to
    // wind down. Without a handle the abort alone ends the preparations.
    this.#stop.abort(new LocalWebBoundaryError(code));
    this.#handle?.cancel();
  }

  /** Cancels the run at the service too. If that fails, nothing changes here. */
  cancelAtService(runId: string): void {
    // Does nothing before a user is bound. A second call keeps the cancellation that is already
    // under way.
    if (this.#control) this.#cancelling ??= cancelRun(this.#control, runId).catch(() => {});
  }

  async #execute(credential: ExecutionCredential, execution: AbortSignal): Promise<void> {
    const { journal, run } = this.#options;
    const { projectId } = this.#wanted;
    if (!credential.projectIds.includes(projectId)) throw new LocalWebBoundaryError('ACCESS_REVOKED');
    this.#ended.throwIfAborted();
    const { localTargetId, targetProof } = journal.identity(credential.serverUrl);
    // Read anew at each call, because the control is bound before the claim exists and the token
    // appears in the journal only later.
    const executionToken = () => journal.current()?.claim?.executionToken;
    const caller = { projectId, credential, targetProof, executionToken };
    const control = this.#options.bindUser(caller, execution);
    this.#control = control;
    // The login may have changed since the agent was lent, so the bound user is compared with the
    // credential before anything is claimed. The control is stored first, which lets carryOut
    // dispose of it when this throws.
    if (!isSameAccount(control.identity, credential)) throw new LocalWebBoundaryError('ACCESS_REVOKED');

    // Ends with the stop, the loss of the agent or the end of the control, whichever comes first.
    const signal = joinSignals(this.#ended, control.signal);
    const assertCurrent = () => this.#assertCurrent(signal);
    const { identity } = control;
    const onCreated = (runId: string) => this.#host.onCreated({ ...identity, projectId, runId });
    const claimer = { journal, control, credential, localTargetId, assertCurrent, onCreated };
    // Loaded before the claim, from which the run's time counts: it can take a second on a busy machine.
    await loadDriver();
    const claimed = await claimRun(claimer, this.#wanted);
    const authority = this.#authorize(claimed, control, signal);
    const localApprovals = await this.#approve(claimed, authority);
    const request = await this.#prepare(claimed, authority, control);
    // Written before the start, so that a process that dies between the two lines leaves a record
    // of a possible browser and not a browser without a record.
    journal.resourcesPossible(claimed.key);
    this.#handle = run({ ...request, localApprovals });
    this.#host.onRunning();

    const { errorCode, refusedOrigin, cleanupConfirmed } = await this.#handle.finished;
    if (refusedOrigin) this.#host.onRefused(refusedOrigin);
    // The execution's code alone does not prove a refusal: a stop or a change of project can give
    // ACCESS_REVOKED too. The reason for which the authority ended has to confirm it.
    const isLost = errorCode === 'ACCESS_REVOKED' && this.#isAccessLost(authority.signal.reason);
    // An unconfirmed clean-up leaves the journal entry open for a later recovery. What is stored
    // for a lost project is still forgotten before the error is thrown.
    if (cleanupConfirmed) journal.resourcesClosed(claimed.key);
    if (isLost) this.#forgetProject(credential);
    if (!cleanupConfirmed) throw new LocalWebBoundaryError('CLEANUP_UNCONFIRMED');
    await this.#cancelling;
    // The last events go straight through the control and not through the authority, and stay
    // bound to the stop and the agent. Without a sender there is nothing to finish.
    await this.#events?.finish((events) => control.events(claimed.grant.runId, events), this.#ended);
  }

  #assertCurrent(signal: AbortSignal): void {
    signal.throwIfAborted();
    // Epoch 0 would be as valid as any other, hence the comparison with undefined.
    if (this.#approvalEpoch !== undefined) this.#options.approvals.assertEpoch(this.#approvalEpoch);
    if (!this.#host.isSelected()) throw new LocalWebBoundaryError('ACCESS_REVOKED');
  }

  #authorize(
    { grant, requestStartedAt, scope }: ClaimedRun,
    control: WebRunUserControl,
    signal: AbortSignal,
  ): RunAuthority {
    const { runId, deadlineAt } = grant;
    this.#authority = new RunAuthority({
      runId,
      scope,
      deadlineAt,
      initialGrant: grant,
      claimRequestStartedAt: requestStartedAt,
      signal,
      // The authority runs the same check as the claim, so a change of project or of the approvals
      // also ends a run that is well under way.
      assertLocalCurrent: () => this.#assertCurrent(signal),
      heartbeat: () => control.heartbeat(runId),
      appendEvents: (events) => control.events(runId, events),
    });
    return this.#authority;
  }

  async #approve({ snapshot, scope }: ClaimedRun, authority: RunAuthority): Promise<LocalApproval[]> {
    const { approvals, approve } = this.#options;
    const { signal } = authority;
    // Approvals are kept for the environment and do not name the local target, so it is taken out
    // of the scope.
    const { localTargetId: _, ...approvalScope } = scope;
    // Captured before the question and checked after the answer. Taken afterwards, it would hide a
    // change made to the approvals while the user was reading.
    const epoch = approvals.captureEpoch();
    // The lease is shorter than a user may take to read the question.
    const stopTicker = startAuthorityTicker(() => authority.assertCurrent('EXECUTE', scope));
    try {
      // The question may never be answered. The race lets the run end with the authority even if
      // approve does not heed its signal.
      const allowed = await raceAbort(signal, () => approve(snapshot, signal, approvalScope));
      this.#approvalEpoch = epoch;
      this.#assertCurrent(signal);
      return allowed;
    } finally {
      stopTicker();
    }
  }

  async #prepare(
    { key, grant, snapshot, scope }: ClaimedRun,
    authority: RunAuthority,
    control: WebRunUserControl,
  ): Promise<Omit<WebExecutionRequest, 'localApprovals'>> {
    const { journal, vault, browser, browserProfileDirectory } = this.#options;
    const { runId, inputHash, stepIds } = grant;
    // Exactly one stored login is usable. With none, or with two, a script that fills in a
    // credential fails with CREDENTIAL_NOT_FOUND, since nothing here could choose between them; a
    // script without such a step goes on in either case.
    const [login, ...others] = vault.list(scope);
    const needsLogin = snapshot.script.definition.steps.some(
      (step) => step.action === 'fill' && step.value.kind === 'credential',
    );
    if (needsLogin && (!login || others.length > 0)) throw new LocalWebBoundaryError('CREDENTIAL_NOT_FOUND');
    const awaitService = () => authority.assertCurrent('EXECUTE', scope);
    const events = new EventSender({ journal, key, authority, awaitService });
    this.#events = events;

    // The worker's plan is created while this object is built, which is after the login check, so
    // a run that lacks its login creates none.
    return {
      runId,
      snapshot,
      inputHash,
      stepIds,
      scope,
      browser,
      browserProfileDirectory,
      browserWorker: await this.#planBrowser(key, authority),
      ...(needsLogin && login && { vault, credentialRef: login.ref }),
      ...(this.#wanted.captureEvidence && {
        // Handed on only if the request asked for evidence; otherwise the execution finds no such
        // callback.
        onEvidence: (stepId, image, signal) => control.uploadEvidence(runId, stepId, image, signal),
      }),
      onBrowserProcess: (identity) => void journal.recordBrowserProcess(key, identity),
      signal: authority.signal,
      assertCurrent: (purpose, of) => authority.assertCurrent(purpose, of),
      countSilences: () => authority.silences,
      onEvent: async (event) => events.send(event),
    };
  }

  async #planBrowser(key: string, authority: RunAuthority): Promise<BrowserWorkerBinding> {
    const { journal, browserWorkerEntry, browserWorkerDirectory } = this.#options;
    const plan = await createBrowserWorkerPlan(browserWorkerDirectory);
    // The journal knows the plan before the worker can be started from it, so that a later process
    // can find what this one left.
    journal.prepareBrowserWorker(key, plan);
    return {
      entry: browserWorkerEntry,
      plan,
      registered: (identity) => void journal.recordBrowserWorker(key, identity),
      authorityBudget: () => authority.authorityBudget(),
      allowLaunch: () => void journal.allowBrowserLaunch(key),
    };
  }

  #judge(error: unknown, credential: ExecutionCredential): LocalWebBoundaryCode {
    // Before the execution has started, a stop explains any failure: a stop with CANCELLED during
    // the question gives CANCELLED, whatever error the interrupted step threw. A reason from
    // elsewhere, such as the agent being taken away, also reads as CANCELLED unless it carries a
    // code of its own.
    if (this.#ended.aborted && !this.#handle) {
      const { reason } = this.#ended;
      return reason instanceof LocalWebBoundaryError ? reason.code : 'CANCELLED';
    }
    // After the start the error stands as it is. Replacing it by the authority's reason would hide
    // an unconfirmed clean-up.
    const failure = this.#handle ? error : this.#originOf(error);
    if (!this.#isAccessLost(failure)) return startFailureCode(failure);
    try {
      this.#forgetProject(credential);
      return 'ACCESS_REVOKED';
    } catch {
      // If the stored data could not be removed, the user must hear of that rather than of the
      // lost access.
      return 'SECURE_STORAGE_UNAVAILABLE';
    }
  }

  /** Once the run's authority is over, all else fails because of it. */
  #originOf(error: unknown): unknown {
    const authority = this.#authority?.signal;
    return authority?.aborted ? authority.reason : error;
  }

  /** A stop and a change of the project cost nothing, whatever the service has answered meanwhile. */
  #isAccessLost(failure: unknown): boolean {
    return !this.#ended.aborted && this.#host.isSelected() && isAccessLost(failure);
  }

  #forgetProject({ serverUrl, userId }: ExecutionCredential): void {
    const { projectId } = this.#wanted;
    try {
      forgetProject(this.#options, { serverUrl, userId, projectId });
    } catch (cause) {
      throw new LocalWebBoundaryError('SECURE_STORAGE_UNAVAILABLE', { cause });
    }
  }
}
