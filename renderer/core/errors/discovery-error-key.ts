import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_ERRORS } from '../../../shared/contracts/discovery/discovery-errors.ts';

const isDiscoveryCode = (code: string): code is DiscoveryErrorCode => Object.hasOwn(DISCOVERY_ERRORS, code);

/** The key of the text for a failure that the service has recorded by its code; undefined for an unknown code. */
export const discoveryErrorKey = (code: string | null | undefined) =>
  code && isDiscoveryCode(code) ? DISCOVERY_ERRORS[code] : undefined;
