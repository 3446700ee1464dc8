import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  DiscoveryErrorPath,
  type DiscoveryStateReply,
} from '../../../shared/contracts/discovery/discovery-state.ts';
import { DiagnosticError } from '../../core/diagnostics/diagnostic-error.ts';

type FailureReply = Extract<DiscoveryStateReply, { success: false }>['error'];

/** Tells a page what failed; the request that failed is told to the run's owner alone. */
export function describeDiscoveryFailure(error: unknown, isOwner: boolean): FailureReply {
  if (!(error instanceof DiscoveryContractError)) return { code: 'INTERNAL_ERROR' };
  const { code } = error;
  const diagnostic = isOwner && error instanceof DiagnosticError ? error.diagnostic : undefined;
  const paths = error.paths.flatMap((path) => DiscoveryErrorPath.safeParse(path).data ?? []).slice(0, 15);
  return { code, ...(diagnostic && { diagnostic }), ...(error.paths.length > 0 && { paths }) };
}
