import { raceAbort } from '../cancellation/race-abort.ts';
import type { AccessGrant } from '../session/access/access-grant.ts';
import type { BoundUserApi } from '../session/bound-user-api.ts';

/** Runs the action at the very moment when the account is known to be signed in and allowed. */
export async function whileGranted<Resource, Result>(
  grant: BoundUserApi<AccessGrant<Resource>>,
  signal: AbortSignal,
  action: (resource: Resource) => Result,
): Promise<Result> {
  try {
    const resource = await raceAbort(signal, grant.authorize);
    grant.assertCurrent();
    return action(resource);
  } finally {
    grant.dispose();
  }
}
