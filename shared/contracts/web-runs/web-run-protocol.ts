import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { LoweredUuid, ScopeId, Sha256Hex, Uuid } from '../primitives.ts';
import { WebRunEvent } from './web-run-event.ts';
import { WebRunSnapshot } from './web-run-snapshot.ts';

/** 64 hexadecimal digits, made on this computer for one run. */
const RunSecret = Sha256Hex;

/** Makes this computer the project's target for web test runs. */
export const LocalTargetRegistration = z.strictObject({
  localTargetId: LoweredUuid,
  evidenceProtocolVersion: z.literal(1).optional(),
});
export type LocalTargetRegistration = z.infer<typeof LocalTargetRegistration>;

export const LocalTargetRegistrationReply = z.strictObject({
  protocolVersion: z.literal(1),
  evidenceProtocolVersion: z.literal(1).optional(),
  localTargetId: Uuid,
  busy: z.boolean(),
});
export type LocalTargetRegistrationReply = z.infer<typeof LocalTargetRegistrationReply>;

export const WebRunCreateRequest = z.strictObject({
  captureEvidence: z.boolean().optional(),
  scriptId: ScopeId,
  expectedScriptVersion: z.int().min(1),
  generationId: ScopeId.optional(),
  recordId: ScopeId,
  localTargetId: LoweredUuid,
  idempotencyKey: LoweredUuid,
  expectedRecordVersion: z.int().min(0),
  expectedScriptHash: Sha256Hex,
  expectedEnvironmentVersion: z.int().min(1),
});
export type WebRunCreateRequest = z.infer<typeof WebRunCreateRequest>;

export const WebRunClaim = z.strictObject({
  claimKey: LoweredUuid,
  executionToken: RunSecret,
  cleanupToken: RunSecret,
});
export type WebRunClaim = z.infer<typeof WebRunClaim>;

/** Hands a run over to this computer, with everything that was frozen for it. */
export const WebRunGrant = z.strictObject({
  serverTime: DateTime,
  runId: ScopeId,
  inputHash: Sha256Hex,
  snapshot: WebRunSnapshot,
  /** From a script step's id to the id under which the service knows the step. */
  stepIds: z.record(ScopeId, ScopeId),
  deadlineAt: DateTime,
  leaseExpiresAt: DateTime,
  acknowledgedClientSequence: z.int().min(0),
  replayed: z.boolean(),
});
export type WebRunGrant = z.infer<typeof WebRunGrant>;

export const WebRunEventBatch = z.strictObject({
  events: z.array(WebRunEvent).min(1).max(100),
  recovery: z.literal(true).optional(),
});
export type WebRunEventBatch = z.infer<typeof WebRunEventBatch>;

export const WebRunAck = z.strictObject({
  serverTime: DateTime,
  runId: ScopeId,
  acknowledgedClientSequence: z.int().min(0),
  continueExecution: z.boolean(),
  /** Present when the service takes the events for the record but the run is over. */
  metadataOnly: z.literal(true).optional(),
  leaseExpiresAt: DateTime.nullable(),
  deadlineAt: DateTime,
});
export type WebRunAck = z.infer<typeof WebRunAck>;

/** Tells that nothing of a run is left on this computer, whether or not the run was ever claimed. */
export const LocalTargetCleanup = z.discriminatedUnion('kind', [
  z.strictObject({
    kind: z.literal('CLAIMED'),
    projectId: ScopeId,
    runId: ScopeId,
    cleanupToken: RunSecret,
    cleanupConfirmed: z.literal(true),
  }),
  z.strictObject({
    kind: z.literal('UNCLAIMED'),
    projectId: ScopeId,
    idempotencyKey: LoweredUuid,
    cleanupConfirmed: z.literal(true),
  }),
]);
export type LocalTargetCleanup = z.infer<typeof LocalTargetCleanup>;
