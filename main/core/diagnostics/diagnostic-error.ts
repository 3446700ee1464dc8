import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryDiagnostic } from '../../../shared/contracts/discovery/discovery-diagnostic.ts';

/** A failed operation, with the one event that explains the failure best. */
export class DiagnosticError extends DiscoveryContractError {
  readonly diagnostic: DiscoveryDiagnostic | undefined;

  constructor(
    code: DiscoveryContractError['code'],
    paths: DiscoveryContractError['paths'],
    diagnostic: DiscoveryDiagnostic | undefined,
  ) {
    super(code, paths);
    this.diagnostic = diagnostic;
  }
}
