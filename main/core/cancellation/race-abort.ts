import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';

/**
 * Waits for `work` unless the signal fires first. Work that loses is not stopped: what becomes of it later is
 * nobody's concern.
 */
export async function raceAbort<Result>(
  signal: AbortSignal,
  work: () => Result | Promise<Result>,
): Promise<Result> {
  signal.throwIfAborted();
  const aborted = Promise.withResolvers<never>();
  const onAbort = () =>
    aborted.reject(signal.reason instanceof Error ? signal.reason : new DiscoveryContractError('LEASE_LOST'));
  signal.addEventListener('abort', onAbort);
  try {
    return await Promise.race([(async () => work())(), aborted.promise]);
  } finally {
    signal.removeEventListener('abort', onAbort);
  }
}
