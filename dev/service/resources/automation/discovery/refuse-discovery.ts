import { randomUUID } from 'node:crypto';
import type { DiscoveryErrorCode } from '../../../../../shared/contracts/discovery/discovery-codes.ts';
import type { DiscoveryErrorReply } from '../../../../../shared/contracts/discovery/discovery-error-reply.ts';
import { DISCOVERY_ERRORS } from '../../../../../shared/contracts/discovery/discovery-errors.ts';
import { refuse } from '../../../core/refusal.ts';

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

/** Refuses as the routes around app discovery and its model do. */
export function refuseDiscovery(code: DiscoveryErrorCode): never {
  const error = {
    code,
    retryable: false,
    nextAction: 'STOP',
    correlationId: randomUUID(),
    retryAfterMs: null,
  } as const;
  return refuse(statuses[code], DISCOVERY_ERRORS[code], { error });
}
