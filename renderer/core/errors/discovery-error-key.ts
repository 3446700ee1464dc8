import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_ERRORS } from '../../../shared/contracts/discovery/discovery-errors.ts';

const isDiscoveryCode = (code: string): code is DiscoveryErrorCode => Object.hasOwn(DISCOVERY_ERRORS, code);

/** The text of a failure that the service keeps by its code, where the code is known. */
export const discoveryErrorKey = (code: string | null | undefined) =>
  code && isDiscoveryCode(code) ? DISCOVERY_ERRORS[code] : undefined;
