import { z } from 'zod';
import { HttpOrigin } from '../http-origin.ts';
import { ScopeId, Sha256Hex } from '../primitives.ts';
import { WebErrorCode } from './web-run-event.ts';

/** The page's wish to run a test record; the versions and hashes are what the user saw. */
export const WebRunStartRequest = z.strictObject({
  projectId: ScopeId,
  scriptId: ScopeId,
  expectedScriptVersion: z.int().min(1),
  generationId: ScopeId.optional(),
  recordId: ScopeId,
  expectedRecordVersion: z.int().min(0),
  expectedScriptHash: Sha256Hex,
  expectedEnvironmentVersion: z.int().min(1),
  captureEvidence: z.boolean().default(false),
});
export type WebRunStartRequest = z.infer<typeof WebRunStartRequest>;

/** What this computer's web test run is doing. */
export const WebRunState = z.strictObject({
  status: z.enum(['IDLE', 'PREPARING', 'RUNNING', 'STOPPING', 'RECOVERY_REQUIRED']),
  projectId: ScopeId.nullable(),
  runId: ScopeId.nullable(),
  errorCode: WebErrorCode.nullable(),
  cleanupConfirmed: z.boolean(),
  pendingEventCount: z.int().min(0).max(2000).optional(),
  undeliveredRunCount: z.int().min(0).max(20).optional(),
  /** Whom the run's site asked for although the environment does not allow it. Nothing else keeps it. */
  refusedOrigin: HttpOrigin.optional(),
  /** Runs of an earlier login, whose remaining events can never be delivered. */
  lostRunIds: z.array(ScopeId).max(20).optional(),
});
export type WebRunState = z.infer<typeof WebRunState>;

export const WebRunStartError = z.enum([
  'START_FAILED',
  'BROWSER_UNAVAILABLE',
  'LOCAL_APPROVAL_INVALID',
  'ADDRESS_FORBIDDEN',
  'DESTINATION_FORBIDDEN',
  'DESTINATION_INVALID',
  'PROTOCOL_FORBIDDEN',
  'PROTOCOL_UNSUPPORTED',
  'DNS_UNAVAILABLE',
  'NETWORK_TIMEOUT',
  'NETWORK_UNAVAILABLE',
  'PROXY_UNAVAILABLE',
  'SERVICE_UNAVAILABLE',
  'SECURE_STORAGE_UNAVAILABLE',
  'CREDENTIAL_NOT_FOUND',
  'CREDENTIAL_INPUT_INVALID',
  'CREDENTIAL_SCOPE_INVALID',
  'CREDENTIAL_STORE_INVALID',
  'CREDENTIAL_FILL_FAILED',
  'CREDENTIAL_LIMIT',
  'LOCAL_TARGET_BUSY',
  'ACCESS_REVOKED',
  'CLEANUP_UNCONFIRMED',
  'EVENT_DELIVERY_FAILED',
  'RUN_NOT_READY',
  'RUN_TIMEOUT',
  'CANCELLED',
]);
export type WebRunStartError = z.infer<typeof WebRunStartError>;

export const WebRunStartReply = z.union([
  WebRunState,
  z.strictObject({ ok: z.literal(false), errorCode: WebRunStartError }),
]);
export type WebRunStartReply = z.infer<typeof WebRunStartReply>;
