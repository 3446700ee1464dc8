/*
 * Answers requests to save, list or remove an environment's login with the names of the stored
 * fields or a message key. All three take one path: #reply refuses what cannot run now, #change
 * waits for authorization, and then the change and the new listing run without a pause between
 * them. clear stays outside that path and raises a generation count, by which a request still
 * waiting for authorization finds out that it is outdated.
 */
import {
  WebCredentialError,
  type WebCredentialReply,
  WebCredentialRequestScope,
  WebCredentialSaveRequest,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { LocalApprovalStore } from '../approvals/local-approval-store.ts';
import type { WebExecutionScope } from '../execution/web-execution-scope.ts';
import { contentHash } from '../snapshot/content-hash.ts';
import { type BindEnvironment, forgetProject, whileAuthorized } from './local-settings.ts';
import type { WebCredentialVault } from './web-credential-vault.ts';

type WebCredentialIpcHandlerOptions = {
  vault: WebCredentialVault;
  approvals: Pick<LocalApprovalStore, 'revokeProject' | 'clear'>;
  bind: BindEnvironment;
  /** The id by which a server knows this computer. */
  localTarget: (serverUrl: string) => string;
  /** A web run may be using what is stored. */
  isBusy: () => boolean;
};

/** Lets pages store and remove test logins, and never read one. */
export class WebCredentialIpcHandler {
  readonly #options: WebCredentialIpcHandlerOptions;
  #generation = 0;
  /**
   * One flag for all environments: a second request is refused, not queued.
   */
  #isPending = false;
  #isSealed = false;

  constructor(options: WebCredentialIpcHandlerOptions) {
    this.#options = options;
  }

  register(request: WebCredentialSaveRequest): Promise<WebCredentialReply> {
    // A malformed request leaves data undefined, which #reply turns into webCredentials.invalid
    // after its checks for sealed and busy.
    const { data } = WebCredentialSaveRequest.safeParse(request);
    return this.#reply(data?.scope, (scope) => data && this.#options.vault.replace(scope, data.values));
  }

  list(request: WebCredentialRequestScope): Promise<WebCredentialReply> {
    return this.#reply(WebCredentialRequestScope.safeParse(request).data, () => {});
  }

  remove(request: WebCredentialRequestScope): Promise<WebCredentialReply> {
    const { data } = WebCredentialRequestScope.safeParse(request);
    return this.#reply(data, (scope) => this.#options.vault.revokeEnvironment(scope));
  }

  /** Forgets every login and every allowed address. Until that has worked, every request is refused. */
  clear(): void {
    const { vault, approvals } = this.#options;
    this.#generation += 1;
    this.#isSealed = true;
    asStorage(() => {
      try {
        vault.clear();
      } finally {
        approvals.clear();
      }
    });
    // Skipped when either store throws, which keeps the handler sealed until a later clear gets
    // through.
    this.#isSealed = false;
  }

  async #reply(
    request: WebCredentialRequestScope | undefined,
    change: (scope: WebExecutionScope) => void,
  ): Promise<WebCredentialReply> {
    try {
      if (this.#isSealed) throw new WebCredentialError('webCredentials.storageUnavailable');
      if (this.#isPending) throw new WebCredentialError('webCredentials.busy');
      this.#assertIdle();
      if (!request) throw new WebCredentialError('webCredentials.invalid');
      // Set only after the refusals, so that a refused request cannot reset the flag of the one
      // under way.
      this.#isPending = true;
      try {
        return { ok: true, fields: await this.#change(request, change) };
      } finally {
        this.#isPending = false;
      }
    } catch (error) {
      const isKnown = error instanceof WebCredentialError;
      return { ok: false, messageKey: isKnown ? error.messageKey : 'webCredentials.failed' };
    }
  }

  #change(request: WebCredentialRequestScope, change: (scope: WebExecutionScope) => void) {
    const { vault, bind, localTarget } = this.#options;
    const { serverUrl, userId, projectId, environmentId } = request;
    const generation = this.#generation;
    // The whole project is forgotten, not just this environment. If that fails, the storage error
    // replaces the refusal of access.
    const accessLost = () => asStorage(() => forgetProject(this.#options, request));
    return whileAuthorized(bind, request, accessLost, (environment) => {
      // Without this, a request authorized after a clear would store its login again.
      if (generation !== this.#generation) throw new WebCredentialError('webCredentials.sessionChanged');
      // A run may have started while the authorization was awaited.
      this.#assertIdle();
      return asStorage((): [] | ['username', 'password'] => {
        // The hash is taken from the environment just authorized, so a login saved for version 1
        // is not listed for version 2.
        const environmentHash = contentHash(environment);
        const localTargetId = localTarget(serverUrl);
        const scope = { serverUrl, userId, projectId, environmentId, environmentHash, localTargetId };
        change(scope);
        return vault.list(scope).length === 1 ? ['username', 'password'] : [];
      });
    });
  }

  #assertIdle(): void {
    if (this.#options.isBusy()) throw new WebCredentialError('webCredentials.busy');
  }
}

/**
 * Hides the cause of a failure: a full vault, too, is reported as
 * webCredentials.storageUnavailable.
 */
function asStorage<Result>(work: () => Result): Result {
  try {
    return work();
  } catch {
    throw new WebCredentialError('webCredentials.storageUnavailable');
  }
}
