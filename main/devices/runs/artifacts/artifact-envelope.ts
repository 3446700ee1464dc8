/*
 * Turns a screenshot into one encrypted envelope and back. `sealScreenshot` validates and encrypts
 * picture, request and owner together; `openScreenshot` decrypts them and compares the envelope
 * with the plain columns of its row. `assertPicture` checks bytes against their request, both
 * after decryption and, called by the queue, before sealing.
 */
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { FinalScreenshotUploadRequest } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import { ScopeId, Uuid } from '../../../../shared/contracts/primitives.ts';
import type { OsCipher } from '../../../core/storage/os-cipher.ts';
import { assertCanonicalPng } from '../../capture/canonical-png.ts';
import { identityKeyOf, OutboxIdentity } from '../outbox/outbox-identity.ts';
import { type ClaimedArtifact, type QueuedScreenshot, refuseScreenshot } from './queued-screenshot.ts';

const MiB = 1_048_576;
const largestCiphertext = 20 * MiB;
const largestEnvelope = 16 * MiB;
/**
 * Counted in base64 characters, four for three bytes: 14 MiB of text hold a picture of 10.5 MiB.
 */
const longestPicture = 14 * MiB;

/** A screenshot with all that belongs to it. It is encrypted as a whole. */
const ArtifactEnvelope = z.strictObject({
  schemaVersion: z.literal(1),
  identity: OutboxIdentity,
  captureId: Uuid,
  runId: ScopeId,
  request: FinalScreenshotUploadRequest,
  createdAt: z.int().min(0),
  /** In base64. */
  png: z
    .string()
    .max(longestPicture)
    .regex(/^[A-Za-z0-9+/]*={0,2}$/),
});

/** A screenshot's row in the table, where only `ciphertext` is encrypted. */
export type ArtifactRow = {
  capture_id: string;
  /**
   * Equals `capture_id` at first. A renewed reservation changes this one, while `capture_id`
   * stays.
   */
  reservation_id: string;
  attempt_id: string;
  run_id: string;
  project_id: string;
  fencing_token: number;
  file_size_bytes: number;
  request_json: string;
  ciphertext: Uint8Array;
  created_at: number;
  lease_token: string;
};

export function sealScreenshot(
  cipher: OsCipher,
  identity: OutboxIdentity,
  { captureId, runId, request, createdAt, bytes }: Omit<ClaimedArtifact, 'leaseToken'>,
): Buffer {
  const png = bytes.toString('base64');
  const content = { schemaVersion: 1, identity, captureId, runId, request, createdAt, png };
  // Parsing before encryption keeps out an envelope that `openScreenshot` would refuse later.
  const ciphertext = cipher.encrypt(JSON.stringify(ArtifactEnvelope.parse(content)));
  if (ciphertext.length === 0 || ciphertext.length > largestCiphertext) refuseScreenshot();
  return ciphertext;
}

/** Decrypts a screenshot. Refuses one that was moved here from elsewhere: no run may get the picture of another. */
export async function openScreenshot(
  cipher: OsCipher,
  owner: OutboxIdentity,
  row: ArtifactRow,
): Promise<ClaimedArtifact> {
  // The limits come before the costly steps: this one before decryption, the next before the JSON
  // is parsed.
  if (row.ciphertext.length > largestCiphertext) refuseScreenshot();
  const text = cipher.decrypt(Buffer.from(row.ciphertext));
  if (Buffer.byteLength(text) > largestEnvelope) refuseScreenshot();
  const { identity, captureId, runId, request, createdAt, png } = ArtifactEnvelope.parse(JSON.parse(text));
  // The request is compared as text, so the order of its keys counts. Both sides come from the
  // same schema, and a renewal replaces the idempotency key in place, which keeps that order.
  const isInPlace =
    identityKeyOf(identity) === identityKeyOf(owner) &&
    captureId === row.capture_id &&
    runId === row.run_id &&
    createdAt === row.created_at &&
    JSON.stringify(request) === row.request_json &&
    request.idempotencyKey === row.reservation_id &&
    request.attemptId === row.attempt_id &&
    request.projectId === row.project_id &&
    request.fencingToken === row.fencing_token;
  if (!isInPlace) refuseScreenshot();
  const bytes = Buffer.from(png, 'base64');
  await assertPicture({ bytes, request });
  // The lease token comes from the row, as the envelope has none. A new lease therefore needs no
  // new encryption.
  return { captureId, leaseToken: row.lease_token, runId, request, createdAt, bytes };
}

/** Makes sure that a picture is the announced one, and holds its pixels alone. */
export async function assertPicture({ bytes, request }: Omit<QueuedScreenshot, 'runId'>): Promise<void> {
  // The length is compared first, so bytes of another size are never hashed.
  const isAnnounced =
    bytes.length === request.fileSizeBytes &&
    createHash('sha256').update(bytes).digest('base64') === request.checksumSha256;
  if (!isAnnounced) refuseScreenshot();
  await assertCanonicalPng(bytes);
}
