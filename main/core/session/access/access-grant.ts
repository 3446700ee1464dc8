import type { AgentRequestHeaders } from '../../http/fetch-api.ts';
import type { BoundUserApi, BoundUserContext, BoundUserFactory } from '../bound-user-api.ts';
import { isSameAccount, type LocalIdentity } from '../local-identity.ts';

/** Lets its holder touch a resource of this computer in the name of one account. */
export type AccessGrant<Resource = void> = {
  /** Fails once the account is no longer signed in. */
  assertCurrent: () => void;
  /** Asks the server; fails when the user may not use the resource. */
  authorize: () => Promise<Resource>;
};

/** What a kind of resource asks of the scope that a caller names, and how it refuses. */
export type AccessPolicy<Scope extends LocalIdentity, Grant extends object> = {
  parseScope: (scope: unknown) => Scope | undefined;
  createGrant: (scope: Scope, context: BoundUserContext) => Grant;
  invalid: () => Error;
  sessionChanged: () => Error;
};

export type BindUser = <Operations extends object>(
  factory: BoundUserFactory<Operations>,
  signal: AbortSignal,
  agentHeaders?: () => AgentRequestHeaders,
) => BoundUserApi<Operations>;

/** Grants access only while the account that the scope names is the one signed in. */
export function openAccess<Scope extends LocalIdentity, Grant extends object>(
  bindUser: BindUser,
  policy: AccessPolicy<Scope, Grant>,
  requested: unknown,
  signal: AbortSignal,
): BoundUserApi<Grant> {
  const scope = policy.parseScope(requested);
  if (!scope) throw policy.invalid();
  try {
    return bindTo(scope, bindUser, (context) => policy.createGrant(scope, context), signal);
  } catch {
    throw policy.sessionChanged();
  }
}

export function bindTo<Operations extends object>(
  identity: LocalIdentity,
  bindUser: BindUser,
  factory: BoundUserFactory<Operations>,
  signal: AbortSignal,
): BoundUserApi<Operations> {
  const handle = bindUser(factory, signal);
  if (isSameAccount(handle.identity, identity)) return handle;
  handle.dispose();
  throw new Error('SESSION_CHANGED');
}
