import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, ScopeId, Sha256Base64, Uuid } from '../primitives.ts';

export const MAX_EVIDENCE_BYTES = 10_485_760;

const evidenceFields = {
  mimeType: z.literal('image/png'),
  sizeBytes: z.int().min(1).max(MAX_EVIDENCE_BYTES),
};

export const EvidenceUploadRequest = z.strictObject({
  schemaVersion: z.literal(1),
  idempotencyKey: Uuid,
  stepId: ScopeId.nullable(),
  ...evidenceFields,
  checksumSha256: Sha256Base64,
});
export type EvidenceUploadRequest = z.infer<typeof EvidenceUploadRequest>;

/** A stored screenshot of a web test run. */
export const EvidenceArtifact = z.strictObject({
  id: ScopeId,
  runId: ScopeId,
  stepId: ScopeId.nullable(),
  kind: z.literal('SCREENSHOT'),
  ...evidenceFields,
  expiresAt: DateTime,
  status: z.enum(['READY', 'EXPIRED', 'UNAVAILABLE']),
});
export type EvidenceArtifact = z.infer<typeof EvidenceArtifact>;

export const EvidenceUploadReply = z.strictObject({
  uploadId: ScopeId,
  expiresAt: DateTime,
  uploadExpiresAt: DateTime,
  /** Ready when the upload had been done before; then there is nothing to send. */
  artifact: EvidenceArtifact.nullable(),
  upload: z
    .strictObject({ url: z.url().max(8192), fields: z.record(boundedText(100), z.string().max(8192)) })
    .nullable(),
});
export type EvidenceUploadReply = z.infer<typeof EvidenceUploadReply>;

const EvidenceCount = z.int().min(0).max(80);

/** The screenshots of a run, or of one step of its test case. */
export const WebEvidenceList = z.strictObject({
  sourceStepId: ScopeId.optional(),
  artifacts: z.array(EvidenceArtifact).max(80),
  pendingCount: EvidenceCount,
  failedCount: EvidenceCount,
  blockedCount: EvidenceCount.optional(),
});
export type WebEvidenceList = z.infer<typeof WebEvidenceList>;

/** A short-lived address of one screenshot. */
export const WebEvidenceAccess = z.strictObject({
  artifactId: ScopeId,
  url: z.url().max(8192),
  expiresAt: DateTime,
});
export type WebEvidenceAccess = z.infer<typeof WebEvidenceAccess>;
