import { BridgeMissingError } from '../../transport/absent-bridge.ts';
import { isOnline } from '../../transport/online-status.ts';
import { isCancelled, RequestCancelled, RequestFailure } from '../../transport/request-failure.ts';
import { withinSession } from '../../transport/within-session.ts';

type VaultFault = 'restartRequired' | 'offline' | 'failed';

/**
 * Asks one of the main process's vaults. An answer that the session or the screen no longer waits for ends as a
 * cancellation, which nobody shows.
 */
export async function askVault(
  call: () => Promise<unknown>,
  explain: (fault: VaultFault) => RequestFailure,
  signal?: AbortSignal,
): Promise<unknown> {
  if (!isOnline()) throw explain('offline');
  const cancelled = () => new RequestCancelled();
  if (signal?.aborted) throw cancelled();

  // A failure is returned like an answer, so that `withinSession` drops it too when the session has ended.
  const toFailure = (error: unknown) =>
    isCancelled(error) ? error : explain(error instanceof BridgeMissingError ? 'restartRequired' : 'failed');
  const answer = await withinSession(() => call().catch(toFailure), cancelled);
  if (signal?.aborted) throw cancelled();
  if (answer instanceof RequestFailure) throw answer;
  return answer;
}
