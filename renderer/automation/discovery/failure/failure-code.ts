import type { DiscoveryErrorCode } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';

/** The code that explains a failure to the user: a start that conflicts over the device has found it in use. */
export function failureCode(error: unknown): DiscoveryErrorCode | undefined {
  if (!(error instanceof DiscoveryContractError)) return undefined;
  const isOverDevice = error.code === 'VERSION_CONFLICT' && error.paths.includes('deviceId');
  return isOverDevice ? 'DEVICE_BUSY' : error.code;
}
