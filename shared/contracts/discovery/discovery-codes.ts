/*
 * Lists the fixed words that discovery messages use for errors, run states, platforms and actions.
 * Each list is a Zod enum from which its type is derived, so a word added to the list widens both
 * at once. The run statuses take in the outcomes, and `isFinalStatus` tells the two groups apart.
 */
import { z } from 'zod';

/** Why discovery failed, as the desktop, the service and the pages report it to one another. */
export const DiscoveryErrorCode = z.enum([
  'ULVO_NOT_CONFIGURED',
  'ULVO_AUTH_INVALID',
  'MODEL_UNSUPPORTED',
  'MODEL_UNAVAILABLE',
  'AI_SCHEMA_INVALID',
  'AI_OUTPUT_TRUNCATED',
  'AI_REFUSED',
  'AI_RATE_LIMITED',
  'AI_TIMEOUT',
  'AI_UNAVAILABLE',
  'STALE_OBSERVATION',
  'VERSION_CONFLICT',
  'DEVICE_DISCONNECTED',
  'APPIUM_UNAVAILABLE',
  'DEVICE_BUSY',
  'LEASE_LOST',
  'LEASE_RENEWAL_FAILED',
  'ACTION_UNKNOWN',
  'PRIVACY_BLOCKED',
  'APP_BLOCKED',
  'STORAGE_FAILED',
  'QUOTA_EXCEEDED',
  'UPLOAD_INVALID',
  'FORBIDDEN',
  'SESSION_EXPIRED',
  'INPUT_INVALID',
  'PAYLOAD_TOO_LARGE',
  'PROTOCOL_UNSUPPORTED',
  'INTERNAL_ERROR',
  'RUN_NOT_FOUND',
  'FEATURE_DISABLED',
]);
export type DiscoveryErrorCode = z.infer<typeof DiscoveryErrorCode>;

/** How a run has ended. */
export const DiscoveryOutcome = z.enum(['COMPLETED', 'PARTIAL', 'FAILED', 'CANCELLED']);
export type DiscoveryOutcome = z.infer<typeof DiscoveryOutcome>;

/** What the service says a run is doing. */
export const DiscoveryRunStatus = z.enum([
  'CREATED',
  'PREPARING',
  'EXPLORING',
  'WAITING_USER',
  'CANCEL_REQUESTED',
  'FINALIZING',
  ...DiscoveryOutcome.options,
]);
export type DiscoveryRunStatus = z.infer<typeof DiscoveryRunStatus>;

/**
 * Membership in the outcomes decides, so an outcome added there becomes final without a change
 * here. PARTIAL gives true, FINALIZING and CANCEL_REQUESTED give false. `safeParse` reports a
 * mismatch instead of throwing, and a true result narrows the type.
 */
export const isFinalStatus = (status: DiscoveryRunStatus): status is DiscoveryOutcome =>
  DiscoveryOutcome.safeParse(status).success;

export const DiscoveryPlatform = z.enum(['ANDROID', 'IOS']);
export type DiscoveryPlatform = z.infer<typeof DiscoveryPlatform>;

export const ActionType = z.enum(['TAP', 'SCROLL', 'BACK', 'WAIT']);
export type ActionType = z.infer<typeof ActionType>;

export const DiscoveryScrollDirection = z.enum(['UP', 'DOWN', 'LEFT', 'RIGHT']);
export type DiscoveryScrollDirection = z.infer<typeof DiscoveryScrollDirection>;

export const DecisionKind = z.enum(['ACTION', 'ASK_USER', 'COMPLETE']);
export type DecisionKind = z.infer<typeof DecisionKind>;
