import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';

/** Waits for `work`. Once the signal has fired, every failure means that the right to it is gone. */
export async function unlessRevoked<Result>(
  signal: AbortSignal,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  try {
    return await raceAbort(signal, work);
  } catch (error) {
    if (!signal.aborted) throw error;
    throw new LocalWebBoundaryError('ACCESS_REVOKED', { cause: error });
  }
}
