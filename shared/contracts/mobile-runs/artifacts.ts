import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, ScopeId, Sha256Base64, Uuid } from '../primitives.ts';

const MiB = 1_048_576;

/** The files that a mobile test run may leave behind; this application makes screenshots only. */
export const ARTIFACT_KINDS = {
  SCREENSHOT: { mimeType: 'image/png', extension: 'png', maxBytes: 10 * MiB },
  HIERARCHY: { mimeType: 'application/xml', extension: 'xml', maxBytes: 10 * MiB },
  LOG: { mimeType: 'text/plain', extension: 'log', maxBytes: 10 * MiB },
  VIDEO: { mimeType: 'video/mp4', extension: 'mp4', maxBytes: 50 * MiB },
} as const;

export const ArtifactKind = z.enum(['SCREENSHOT', 'HIERARCHY', 'LOG', 'VIDEO']);
export type ArtifactKind = z.infer<typeof ArtifactKind>;

/** Whose file it is. The fencing token keeps out an attempt that another one has replaced. */
export const ArtifactScope = z.object({
  projectId: ScopeId,
  attemptId: ScopeId,
  kind: ArtifactKind,
  fencingToken: z.int().positive().optional(),
});
export type ArtifactScope = z.infer<typeof ArtifactScope>;

const ObjectKey = boundedText(512);

/** Reserves an upload. */
export const ArtifactUploadRequest = z.strictObject({
  ...ArtifactScope.shape,
  filename: boundedText(255),
  mimeType: z.string().max(64),
  fileSizeBytes: z.int().min(1).max(ARTIFACT_KINDS.VIDEO.maxBytes),
  checksumSha256: Sha256Base64,
  idempotencyKey: Uuid,
});
export type ArtifactUploadRequest = z.infer<typeof ArtifactUploadRequest>;

/** The one file that this application uploads. */
export const FinalScreenshotUploadRequest = z.strictObject({
  ...ArtifactUploadRequest.shape,
  kind: z.literal('SCREENSHOT'),
  fencingToken: z.int().positive(),
  filename: z.literal('execution-final.png'),
  mimeType: z.literal(ARTIFACT_KINDS.SCREENSHOT.mimeType),
  fileSizeBytes: z.int().min(1).max(ARTIFACT_KINDS.SCREENSHOT.maxBytes),
});
export type FinalScreenshotUploadRequest = z.infer<typeof FinalScreenshotUploadRequest>;

export const ArtifactCompletionRequest = z.strictObject({
  ...ArtifactScope.shape,
  uploadId: ScopeId,
  objectKey: ObjectKey,
});
export type ArtifactCompletionRequest = z.infer<typeof ArtifactCompletionRequest>;

/** A stored file. */
export const ArtifactRecord = z.strictObject({
  id: ScopeId,
  attemptId: ScopeId,
  kind: ArtifactKind,
  objectKey: ObjectKey,
  mimeType: boundedText(64),
  fileSizeBytes: z.int().positive(),
  expiresAt: DateTime,
  createdAt: DateTime,
});
export type ArtifactRecord = z.infer<typeof ArtifactRecord>;

export const ArtifactUploadReply = z.strictObject({
  uploadId: ScopeId,
  objectKey: ObjectKey,
  /** When the reservation ends. */
  expiresAt: DateTime,
  /** The file is stored already, as after a repeated request; then there is nothing to upload. */
  completed: z.boolean(),
  upload: z
    .strictObject({ url: z.url().max(2048), fields: z.record(boundedText(256), z.string().max(8192)) })
    .nullable(),
  artifact: ArtifactRecord.optional(),
});
export type ArtifactUploadReply = z.infer<typeof ArtifactUploadReply>;
