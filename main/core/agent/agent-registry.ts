/*
 * Answers for this computer's agent by bringing together the signed-in account, the credential
 * stored here and the server's word on it. Operations go through one queue, so no two of them
 * change the stored agent at once. Stops take effect before they queue, which lets them reach a
 * running execution and one still being admitted. After waiting for the server the account is
 * checked again, because the user may have changed meanwhile. Agents that are to be revoked stand
 * in a journal until the server has confirmed it.
 */
import { z } from 'zod';
import { AgentAuthError } from '../../../shared/contracts/channels/agent-auth-error.ts';
import {
  AgentProjectIds,
  AgentRegistration,
  type AgentState,
} from '../../../shared/contracts/channels/agent-state.ts';
import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import { createOperationQueue } from '../activity/operation-queue.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { readData } from '../http/fetch-api.ts';
import { isPassingStatus } from '../http/passing-failure.ts';
import type { EndedSession } from '../session/ended-session.ts';
import { type LocalIdentity, sameIdentity } from '../session/local-identity.ts';
import { AgentToken, type ExecutionCredential, type StoredAgentCredential } from './agent-credential.ts';
import { AgentExecutions, type ExecutionStop, type StopOptions } from './agent-executions.ts';
import { AgentFailure, failedState, refusedAgent } from './agent-failure.ts';
import type { RevocationTarget } from './agent-revocation-journal.ts';
import type { AgentStores } from './agent-stores.ts';
import { assertCurrentAccount, assertRecentAccount, readCurrentAccount } from './current-account.ts';
import { type InventoryReport, normalizeDeviceInventory, postDeviceInventory } from './device-inventory.ts';
import { fetchAsAgent, readAgentAuthFailure } from './fetch-as-agent.ts';
import { LocalAgent } from './local-agent.ts';
import { type ComputerDescription, type NewAgent, requestAgent } from './request-agent.ts';

/**
 * The stores are mixed in flat, and the constructor collects them as what remains after the named
 * options.
 */
export type AgentRegistryOptions = AgentStores &
  ComputerDescription & {
    auth: Pick<
      DesktopAuth,
      | 'getRecentSession'
      | 'getSession'
      | 'getServerUrl'
      | 'requestApi'
      | 'issueAgentConnectionCode'
      | 'whileSignedIn'
    >;
    /**
     * In whole milliseconds from 1 to 15000. Left out, it is 15000.
     */
    executionStopTimeoutMs?: number;
  };

/** What was found on this computer when it gave its agent up. */
type GivenUp = { haveEnded: boolean; hadPending: boolean; dropped: RevocationTarget | null };

/**
 * The projects are left loose here, so that an unusable list can be told apart from an unusable
 * reply: the first is ACCESS_DENIED, the second REQUEST_FAILED.
 */
const AgentSession = z.object({ agentId: z.string(), allowedProjects: z.array(z.unknown()) });
const AgentRotation = z.object({ agentId: z.string(), agentToken: AgentToken });

const disconnected: AgentState = { status: 'disconnected', projectIds: [] };
const notConnected: InventoryReport = { status: 'not-connected', deviceCount: 0 };

/**
 * Makes this computer an automation agent of the signed-in user, and lends its credential to one execution at a
 * time. An agent that the computer gives up is revoked, however long the server cannot be reached.
 */
export class AgentRegistry {
  readonly #auth: AgentRegistryOptions['auth'];
  readonly #computer: ComputerDescription;
  readonly #local: LocalAgent;
  readonly #executions: AgentExecutions;
  /**
   * A queued operation must not await another queued method of this class, since it would wait for
   * its own end.
   */
  readonly #enqueue = createOperationQueue();

  constructor({ auth, os, appVersion, executionStopTimeoutMs, ...stores }: AgentRegistryOptions) {
    this.#auth = auth;
    this.#computer = { os, appVersion };
    this.#executions = new AgentExecutions(executionStopTimeoutMs);
    // Lets the local agent abort the running execution when it finds that the agent is no longer
    // this user's.
    this.#local = new LocalAgent(auth, stores, () => this.#executions.cancel());
  }

  getState(): Promise<AgentState> {
    return this.#answer(async () => {
      const { identity, credential } = await this.#local.open();
      if (!credential) return disconnected;
      const reply = await this.#ask(identity, credential, 'auth/agent-session', 'GET');
      const { data: session } = AgentSession.safeParse(reply);
      // A reply that does not parse leaves the session undefined, so it fails here just as a
      // foreign agent id does.
      if (session?.agentId !== credential.agentId) throw new AgentFailure('REQUEST_FAILED', credential);
      const { data: projectIds } = AgentProjectIds.safeParse(session.allowedProjects);
      if (!projectIds) throw new AgentFailure('ACCESS_DENIED', credential);
      // Shows the projects that the server allows now. The stored list is not changed by this.
      return registered({ ...credential, projectIds });
    });
  }

  register(request: AgentRegistration): Promise<AgentState> {
    return this.#answer(async () => {
      // Comes before the input check, so during an execution even an invalid request gets this
      // answer.
      if (this.#executions.isRunning) throw new AgentFailure('REQUEST_FAILED');
      const { data: registration } = AgentRegistration.safeParse(request);
      if (!registration) throw new AgentFailure('INVALID_INPUT');
      const { identity, credential } = await this.#local.open();
      if (credential) throw new AgentFailure('ALREADY_REGISTERED', credential);
      const agent = await requestAgent(this.#auth, identity, registration, this.#computer);
      return registered(await this.#adopt(agent, identity));
    });
  }

  rotate(): Promise<AgentState> {
    // Outside the queue, so that the running execution is aborted at once and one still in line is
    // refused when its turn comes.
    this.#executions.cancel();
    return this.#answer(async () => {
      // An execution that has not ended still uses the old token, which a rotation would make
      // useless to it.
      if (!(await this.#executions.waitUntilEnded())) throw new AgentFailure('REQUEST_FAILED');
      const { identity, credential } = await this.#local.open();
      if (!credential) return disconnected;
      const reply = await this.#ask(identity, credential, 'auth/agent-rotate', 'POST');
      const { data: rotation } = AgentRotation.safeParse(reply);
      if (rotation?.agentId !== credential.agentId) throw new AgentFailure('REQUEST_FAILED', credential);
      try {
        // The server has already replaced the token, so from here on the stored one must be
        // overwritten or the agent given up.
        this.#local.save({ ...credential, token: rotation.agentToken });
      } catch (error) {
        // The stored token is dead and the new one is lost: this agent can only be revoked.
        await this.#local.revoke(this.#local.discard(credential));
        throw error;
      }
      // This credential still has the old token, which does no harm because the state carries no
      // token.
      return registered(credential);
    });
  }

  /**
   * Gives the agent up and has the server revoke it. With the `session` of a user who has just signed out, the next
   * user does not wait for the server.
   */
  disconnect(session?: EndedSession): Promise<AgentState> {
    this.#executions.cancel();
    if (!session) return this.#answer(async () => this.#revokeAll(await this.#giveUp()));
    // Only the local part stands in the queue. The revocation uses the ended session and needs
    // nothing from the next user's, so it can run beside their work.
    return this.#enqueue(() => this.#giveUp())
      .then((given) => this.#revokeAll(given, session))
      .catch(failedState);
  }

  /** Whether nothing is left to revoke for the agent. */
  retryPendingRevocation(agentId: string): Promise<boolean> {
    // Queued without the conversion into a state: a failure to read the account rejects the
    // promise.
    return this.#enqueue(async () => {
      const identity = await readCurrentAccount(this.#auth);
      if (!identity) return false;
      // An agent that is not in this account's journal counts as done, so repeating a successful
      // call answers true again.
      const target = this.#local.journal.forIdentity(identity).find((pending) => pending.agentId === agentId);
      return !target || this.#local.revoke(target);
    });
  }

  async reportDeviceInventory(devices: DeviceInfo[]): Promise<InventoryReport> {
    // Stands before the queue and outside the try, so an error from it reaches the caller as it
    // is.
    const inventory = normalizeDeviceInventory(devices);
    return this.#enqueue(async () => {
      try {
        const { identity, credential } = await this.#local.open();
        if (!credential) return notConnected;
        await assertRecentAccount(this.#auth, identity);
        const report = await this.#auth.whileSignedIn((signal) =>
          postDeviceInventory(credential, inventory, signal),
        );
        // The account may have changed while the report was under way, and then its result must
        // not pass for the new user's.
        await assertRecentAccount(this.#auth, identity);
        return report;
      } catch (error) {
        // Unknown errors are wrapped first, with their cause kept. What is left has a code, and a
        // missing login is no failure here.
        if (!(error instanceof AgentFailure)) throw new Error('INVENTORY_REPORT_FAILED', { cause: error });
        if (error.code === 'LOGIN_REQUIRED') return notConnected;
        throw error;
      }
    });
  }

  /** Runs the task as the one execution of this computer; its signal fires when the agent is taken from it. */
  async withExecutionCredential<Result>(
    task: (credential: ExecutionCredential, signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    // Read at the call and not in the queue, so that a cancellation during the wait is noticed.
    // With 0 read here and a stop raising it to 1, the start refuses with ACCOUNT_CHANGED.
    const { epoch } = this.#executions;
    const { execution } = await this.#enqueue(async () => {
      const credential = await this.#admit();
      // The promise is wrapped in an object because an async function would await a bare one, and
      // the queue would stand still until the execution ended.
      return { execution: this.#executions.start(epoch, (signal) => task(credential, signal)) };
    });
    return execution;
  }

  stopExecution({ shutdown = false }: StopOptions = {}): Promise<ExecutionStop> {
    // Taken at the call, since the execution may be over by the time the queue gets to the answer.
    const hadExecution = this.#executions.isRunning;
    if (shutdown) this.#executions.shutDown();
    else this.#executions.cancel();
    // An admission that stood in line earlier runs first and fails on its old epoch, so nothing
    // can begin behind this answer.
    return this.#enqueue(async () => ({ hadExecution, stopped: await this.#executions.waitUntilEnded() }));
  }

  async #giveUp(): Promise<GivenUp> {
    // A false result does not end the method: the agent is given up even when its execution
    // ignores the stop.
    const haveEnded = await this.#executions.waitUntilEnded();
    // Asked before the drop, so it speaks only of agents that were waiting already.
    const hadPending = this.#local.journal.hasPending();
    return { haveEnded, hadPending, dropped: this.#local.drop() };
  }

  async #revokeAll({ haveEnded, hadPending, dropped }: GivenUp, session?: EndedSession): Promise<AgentState> {
    // An account that cannot be read counts as none, which is an error only if there is something
    // to revoke.
    const identity = session?.identity ?? (await readCurrentAccount(this.#auth).catch(() => null));
    if (!identity && (dropped || hadPending)) throw new AgentFailure('REVOCATION_UNCONFIRMED');
    if (!identity) return disconnected;
    // The first refusal ends the loop, and the targets not yet confirmed stay for a later attempt.
    for (const target of this.#local.journal.forIdentity(identity)) {
      const isRevoked = await this.#local.revoke(target, session);
      if (!isRevoked) throw new AgentFailure('REVOCATION_UNCONFIRMED', target);
    }
    // An agent of another account was not among the targets above, so its revocation is still
    // open.
    if (dropped && !sameIdentity(dropped, identity)) throw new AgentFailure('REVOCATION_UNCONFIRMED');
    // Reported last, so that a stubborn execution does not hold the revocation back.
    if (!haveEnded) throw new AgentFailure('REQUEST_FAILED');
    return disconnected;
  }

  async #ask(
    identity: LocalIdentity,
    credential: StoredAgentCredential,
    path: string,
    method: ApiMethod,
  ): Promise<unknown> {
    const response = await this.#auth.whileSignedIn((signal) =>
      fetchAsAgent(credential, path, { method, signal }),
    );
    // The body is read before the account is checked because reading waits too. The status comes
    // last: after a change of account, the server's answer no longer matters.
    const reply = await readData(response);
    await assertRecentAccount(this.#auth, identity);
    if (!response.ok) throw refusedAgent(response, credential);
    return reply;
  }

  async #admit(): Promise<ExecutionCredential> {
    // Checked inside the queue. Of two calls made together the second gets here after the first
    // has started, and is refused as busy.
    this.#executions.assertFree();
    const identity = await this.#local.identify();
    const credential = this.#local.load(identity);
    if (!credential) throw new AgentFailure('LOGIN_REQUIRED');
    const response = await this.#auth.whileSignedIn((signal) =>
      fetchAsAgent(credential, 'auth/agent-session', { method: 'GET', signal }),
    );
    if (!response.ok) {
      // A reason given by the server goes to the caller as such. Without one the status decides
      // whether the failure may pass or the agent is denied.
      const refusal = await readAgentAuthFailure(response);
      if (refusal) throw new AgentAuthError(refusal);
      throw new AgentFailure(isPassingStatus(response.status) ? 'REQUEST_FAILED' : 'ACCESS_DENIED');
    }
    const { data: session } = AgentSession.safeParse(await readData(response));
    const { data: projectIds } = AgentProjectIds.safeParse(session?.allowedProjects);
    if (session?.agentId !== credential.agentId || !projectIds) throw new AgentFailure('ACCESS_DENIED');
    // The last wait before the start, so a credential is not lent for an account that was left
    // during the check.
    await assertCurrentAccount(this.#auth, identity);
    // Freezing is shallow, so the list is frozen on its own. The spread makes a separate object
    // and leaves the loaded credential as it was.
    return Object.freeze({ ...credential, projectIds: Object.freeze(projectIds) });
  }

  /** Keeps the agent that the server has just made, or revokes it; a crash on the way leaves it in the journal. */
  async #adopt({ target, credential }: NewAgent, identity: LocalIdentity): Promise<StoredAgentCredential> {
    const { journal } = this.#local;
    try {
      // Noted before anything can fail, since the agent already exists on the server.
      journal.remember(target);
      // The server made an agent that cannot be kept, for instance one with fewer projects than
      // asked for.
      if (!credential) throw new AgentFailure('REQUEST_FAILED');
      await assertCurrentAccount(this.#auth, identity);
      this.#local.save(credential);
    } catch (error) {
      // If this fails too, the target stays in the journal, and the caller still gets the first
      // error.
      await this.#local.revoke(target);
      throw error;
    }
    // Only after the save. A crash in between leaves the agent in both places, whereas the other
    // order could leave it in neither.
    journal.forget(target);
    return credential;
  }

  /**
   * Errors become states inside the queue, so callers get an answer to show and not a rejection.
   */
  #answer(operation: () => Promise<AgentState>): Promise<AgentState> {
    return this.#enqueue(() => operation().catch(failedState));
  }
}

/**
 * Picks the fields one by one, which keeps the token out of what callers receive.
 */
function registered({ agentId, name, projectIds }: StoredAgentCredential): AgentState {
  return { status: 'registered', agentId, name, projectIds };
}
