import {
  WebCredentialError,
  type WebCredentialRequestScope,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import type { WebEnvironment } from '../../../shared/contracts/web-runs/web-environment.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import type { AccessGrant } from '../../core/session/access/access-grant.ts';
import type { BoundUserApi } from '../../core/session/bound-user-api.ts';
import { whileGranted } from '../../core/vaults/while-granted.ts';
import type { WebProjectScope } from '../project-scope.ts';

type Store = { revokeProject: (scope: WebProjectScope) => void; clear: () => void };

/** Asks the service in the user's name whether he may touch what is kept for an environment. */
export type BindEnvironment = (
  scope: WebCredentialRequestScope,
  signal: AbortSignal,
) => BoundUserApi<AccessGrant<WebEnvironment>>;

const replyLimitMs = 10_000;

/** Forgets the logins and allowed addresses of a project. If the logins can't be forgotten, the addresses still are. */
export function forgetProject(stores: { vault: Store; approvals: Store }, scope: WebProjectScope): void {
  try {
    stores.vault.revokeProject(scope);
  } finally {
    stores.approvals.revokeProject(scope);
  }
}

/** Runs the action if the user may edit the environment. Whoever has lost that right also loses what is kept here. */
export function whileAuthorized<Result>(
  bind: BindEnvironment,
  scope: WebCredentialRequestScope,
  accessLost: () => void,
  action: (environment: WebEnvironment) => Result,
): Promise<Result> {
  const signal = timeLimit(replyLimitMs);
  const access = bind(scope, signal);
  const authorize = async () => {
    try {
      return await access.authorize();
    } catch (error) {
      if (error instanceof WebCredentialError && error.messageKey === 'webCredentials.accessDenied')
        accessLost();
      throw error;
    }
  };
  return whileGranted({ ...access, authorize }, signal, action);
}
