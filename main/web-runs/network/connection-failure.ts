import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';

const ownCodes: readonly LocalWebBoundaryCode[] = ['DNS_UNAVAILABLE', 'NETWORK_TIMEOUT'];

/**
 * The code of what went wrong between this computer and a site, as it does on every network. Nothing for a refusal,
 * or for a failure that nobody knows.
 */
export function connectionFailure(error: unknown): LocalWebBoundaryCode | undefined {
  if (error instanceof LocalWebBoundaryError) return ownCodes.find((code) => code === error.code);
  const { code } = error as NodeJS.ErrnoException;
  // ECONNREFUSED and its like come from the system. Node's own codes begin with ERR_ or HPE_.
  return code && /^E[A-Z]+$/.test(code) ? 'NETWORK_UNAVAILABLE' : undefined;
}
