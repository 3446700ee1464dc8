import {
  WebCredentialError,
  WebCredentialRequestScope,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import {
  WebLocalApprovalErrorKey,
  type WebLocalApprovalReply,
  WebLocalApprovalRevocation,
} from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import { type BindEnvironment, whileAuthorized } from '../credentials/local-settings.ts';
import { isSameEnvironment, type WebProjectScope } from '../project-scope.ts';
import type { LocalApprovalStore } from './local-approval-store.ts';

type LocalApprovalIpcHandlerOptions = {
  store: LocalApprovalStore;
  bind: BindEnvironment;
  /** A web run may be relying on what is allowed. */
  isBusy: () => boolean;
  accessLost: (scope: WebProjectScope) => void;
};

/** Shows pages which local addresses are allowed for an environment, and takes that back. */
export class LocalApprovalIpcHandler {
  readonly #options: LocalApprovalIpcHandlerOptions;
  #isPending = false;

  constructor(options: LocalApprovalIpcHandlerOptions) {
    this.#options = options;
  }

  list(request: WebCredentialRequestScope): Promise<WebLocalApprovalReply> {
    return this.#reply(WebCredentialRequestScope.safeParse(request).data);
  }

  revoke(request: WebLocalApprovalRevocation): Promise<WebLocalApprovalReply> {
    const { data } = WebLocalApprovalRevocation.safeParse(request);
    return this.#reply(data?.scope, data?.origin);
  }

  async #reply(
    scope: WebCredentialRequestScope | undefined,
    revoked?: string,
  ): Promise<WebLocalApprovalReply> {
    if (this.#isPending || this.#options.isBusy()) return { ok: false, messageKey: 'webLocalApproval.busy' };
    if (!scope) return { ok: false, messageKey: 'webLocalApproval.invalid' };
    this.#isPending = true;
    try {
      return { ok: true, entries: await this.#change(scope, revoked) };
    } catch (error) {
      return { ok: false, messageKey: messageKeyOf(error) };
    } finally {
      this.#isPending = false;
    }
  }

  async #change(scope: WebCredentialRequestScope, revoked: string | undefined) {
    const { store, bind, isBusy, accessLost } = this.#options;
    const epoch = store.captureEpoch();
    return whileAuthorized(
      bind,
      scope,
      () => accessLost(scope),
      () => {
        store.assertEpoch(epoch);
        if (isBusy()) throw new WebCredentialError('webCredentials.busy');
        if (revoked) store.revoke({ ...scope, origin: revoked });
        return store
          .list(scope)
          .filter((entry) => isSameEnvironment(entry, scope))
          .map(({ origin, addresses, approvedAt }) => ({ origin, addresses, approvedAt }));
      },
    );
  }
}

function messageKeyOf(error: unknown): WebLocalApprovalErrorKey {
  const name = error instanceof WebCredentialError ? error.messageKey.split('.').at(-1) : undefined;
  return (
    WebLocalApprovalErrorKey.safeParse(`webLocalApproval.${name}`).data ??
    'webLocalApproval.storageUnavailable'
  );
}
