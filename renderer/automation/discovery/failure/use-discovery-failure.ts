import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { pickDiagnosticEvent } from '../../../../shared/contracts/discovery/pick-diagnostic-event.ts';
import { DiscoveryDiagnosticError } from '../../../core/data/discovery/discovery-bridge.ts';
import { useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { describeApiError } from '../../../core/errors/describe-api-error.ts';
import { isLiveDiscovery } from '../live-discovery.ts';
import { isSilence, reasonOfSilence } from './is-silence.ts';

type Readings = Parameters<typeof useStandingFailure>;

/** The lasting failure of an exploration: something can't be read, or the run says why it failed. */
export function useDiscoveryFailure(state: DiscoveryState | undefined, readings: Readings) {
  const standing = useStandingFailure(...readings);
  // A run goes on without the service for a while, and says itself when it can't.
  const isServiceSilent = isLiveDiscovery(state) && isSilence(standing);
  const readFailure = isServiceSilent ? null : standing;
  const error = readFailure ?? failureOf(state);
  const name = error instanceof DiscoveryContractError ? error.code : describeApiError(error).message;
  return {
    error,
    key: error ? JSON.stringify([state?.runId, name]) : undefined,
    canRetry: Boolean(readFailure),
    /** Why the service is silent about a run that goes on. */
    silence: isServiceSilent ? reasonOfSilence(standing) : undefined,
  };
}

/** A run with partial results shows its error together with them. */
function failureOf(state: DiscoveryState | undefined): DiscoveryDiagnosticError | null {
  if (!state?.errorCode || state.outcome === 'PARTIAL' || state.exploredElsewhere) return null;
  return new DiscoveryDiagnosticError(state.errorCode, [], pickDiagnosticEvent(state.diagnostics ?? []));
}
