/*
 * Turns discovery error codes into `Refusal` objects of one shape: an HTTP status, a key from
 * `DISCOVERY_ERRORS` and an `error` object in the details. `refuseDiscovery` throws one on the
 * spot, while `asDiscoveryRefusal` reshapes a refusal raised elsewhere by going back from its
 * status to a code. The two tables are not inverses, since several codes share a status.
 */
import { randomUUID } from 'node:crypto';
import type { DiscoveryErrorCode } from '../../../../../shared/contracts/discovery/discovery-codes.ts';
import type { DiscoveryErrorReply } from '../../../../../shared/contracts/discovery/discovery-error-reply.ts';
import { DISCOVERY_ERRORS } from '../../../../../shared/contracts/discovery/discovery-errors.ts';
import { Refusal } from '../../../core/refusal.ts';

const statuses: Record<DiscoveryErrorCode, DiscoveryErrorReply['code']> = {
  ULVO_NOT_CONFIGURED: 503,
  ULVO_AUTH_INVALID: 503,
  MODEL_UNSUPPORTED: 422,
  MODEL_UNAVAILABLE: 422,
  AI_SCHEMA_INVALID: 422,
  AI_OUTPUT_TRUNCATED: 422,
  AI_REFUSED: 422,
  AI_RATE_LIMITED: 429,
  AI_TIMEOUT: 504,
  AI_UNAVAILABLE: 503,
  STALE_OBSERVATION: 409,
  VERSION_CONFLICT: 409,
  DEVICE_DISCONNECTED: 409,
  DEVICE_BUSY: 409,
  APPIUM_UNAVAILABLE: 409,
  APP_BLOCKED: 409,
  LEASE_LOST: 409,
  LEASE_RENEWAL_FAILED: 409,
  ACTION_UNKNOWN: 409,
  PRIVACY_BLOCKED: 422,
  PROTOCOL_UNSUPPORTED: 422,
  STORAGE_FAILED: 500,
  INTERNAL_ERROR: 500,
  QUOTA_EXCEEDED: 429,
  UPLOAD_INVALID: 400,
  INPUT_INVALID: 400,
  FORBIDDEN: 403,
  SESSION_EXPIRED: 401,
  PAYLOAD_TOO_LARGE: 413,
  RUN_NOT_FOUND: 404,
  FEATURE_DISABLED: 409,
};

/** A refusal as the routes around app discovery and its model word it; the field is one of the start form. */
export function discoveryRefusal(code: DiscoveryErrorCode, field?: string): Refusal {
  const error = {
    code,
    retryable: false,
    nextAction: 'STOP',
    correlationId: randomUUID(),
    retryAfterMs: null,
  } as const;
  const key = DISCOVERY_ERRORS[code];
  // `fieldErrors` exists only when a field was named, and repeats the refusal's own key under that
  // name.
  return new Refusal(statuses[code], key, { error, ...(field && { fieldErrors: { [field]: key } }) });
}

/**
 * The return type `never` lets callers put this at the end of an expression, as in `found ??
 * refuseDiscovery(code)`.
 */
export function refuseDiscovery(code: DiscoveryErrorCode, field?: string): never {
  throw discoveryRefusal(code, field);
}

const codes: { [Status in number]: DiscoveryErrorCode } = {
  400: 'INPUT_INVALID',
  401: 'SESSION_EXPIRED',
  403: 'FORBIDDEN',
  404: 'RUN_NOT_FOUND',
  409: 'VERSION_CONFLICT',
  413: 'PAYLOAD_TOO_LARGE',
};

/** What all routes refuse alike, such as a project of others, in the form of app discovery. */
export function asDiscoveryRefusal(refusal: Refusal): Refusal {
  if (refusal.details.error) return refusal;
  // A status missing from `codes` becomes `INTERNAL_ERROR`, and the status changes with it: a 422
  // without `error` leaves as 500.
  const { status, key, details } = discoveryRefusal(codes[refusal.status] ?? 'INTERNAL_ERROR');
  // No field was passed above, so `fieldErrors` of the original survive next to the new `error`.
  return new Refusal(status, key, { ...refusal.details, ...details });
}
