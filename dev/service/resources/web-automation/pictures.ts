/*
 * Keeps the screenshots of web runs as pairs of a picture record and a file record. The file holds
 * the size, checksum and upload state, the picture its run, step and viewing deadline. An upload
 * first asks knownPicture for an earlier reservation and calls reservePicture if there is none;
 * shownPicture turns a pair into what clients see.
 */
import { randomUUID } from 'node:crypto';
import type {
  EvidenceArtifact,
  EvidenceUploadRequest,
} from '../../../../shared/contracts/web-runs/web-evidence.ts';
import type { Clock } from '../../core/clock.ts';
import { refuse } from '../../core/refusal.ts';
import type { StoredFile } from '../../records/files.ts';
import type { Records } from '../../records/records.ts';
import type { StoredWebRun, WebPicture } from '../../records/web-automation.ts';
import { reservationLength } from '../object-store.ts';

/** How long pictures can be looked at. */
export const pictureLifetime = 30 * 86_400_000;
/**
 * Limits the reservations of a run and also caps the list and the counts shown to readers.
 */
export const mostPictures = 80;

/** A picture of a tested page with its file. */
export type Picture = { picture: WebPicture; file: StoredFile };

/**
 * A picture whose file is gone is left out, so callers can rely on both halves being there.
 */
export function picturesOf(db: Records, { id: runId }: { id: string }): Picture[] {
  const pictures = db.webPictures.where({ runId }).all();
  return pictures.flatMap((picture) => {
    const file = db.files.find(picture.fileId);
    return file ? [{ picture, file }] : [];
  });
}

/** A picture of the run by its own id or that of its upload. */
export function pictureOf(db: Records, run: StoredWebRun, id: string): Picture {
  const found = picturesOf(db, run).find(({ picture, file }) => picture.id === id || file.id === id);
  return found ?? refuse(404, 'api.error.webEvidence.unavailable');
}

/**
 * Returns undefined for a new idempotency key, which tells the caller to reserve. A known key must
 * come with the same run, step and checksum, or the request is refused as a conflict.
 */
export function knownPicture(
  db: Records,
  { id: runId }: StoredWebRun,
  { idempotencyKey, stepId, checksumSha256 }: EvidenceUploadRequest,
): Picture | undefined {
  const file = db.files.where({ idempotencyKey }).first();
  if (!file) return undefined;
  const picture = db.webPictures.where({ runId, fileId: file.id, stepId }).first();
  return picture && file.checksumSha256 === checksumSha256
    ? { picture, file }
    : refuse(409, 'api.error.webEvidence.conflict');
}

export function reservePicture(
  db: Records,
  clock: Clock,
  { id: runId, projectId }: StoredWebRun,
  userId: string,
  { stepId, idempotencyKey, mimeType, sizeBytes, checksumSha256 }: EvidenceUploadRequest,
): Picture {
  // A picture may belong to no step. An unknown step yields undefined here, which differs from the
  // run's id, and is refused like a step of another run.
  if (stepId && db.webSteps.find(stepId)?.runId !== runId) refuse(400, 'api.error.webEvidence.invalid');
  // With 79 pictures one more is accepted, with 80 none. Failed uploads count too, as nothing
  // filters them out.
  if (db.webPictures.where({ runId }).count() >= mostPictures) refuse(413, 'api.error.webEvidence.quota');
  // The same id names the file record and the object in the store, and it is what the client later
  // sends as the upload's id.
  const id = randomUUID();
  const file = db.files.add({
    id,
    key: `projects/${projectId}/web-runs/${runId}/screenshots/${id}.png`,
    userId,
    projectId,
    contentType: mimeType,
    size: sizeBytes,
    checksumSha256,
    idempotencyKey,
    status: 'RESERVED',
    expiresAt: clock.iso(reservationLength),
  });
  // The viewing time starts with the reservation and not with the arrival of the bytes.
  const expiresAt = clock.iso(pictureLifetime);
  return { file, picture: db.webPictures.add({ runId, stepId, fileId: id, expiresAt, hasFailed: false }) };
}

/**
 * READY says only that the viewing time is not over, not that the bytes have arrived, so callers
 * look at the file's status themselves. At the exact moment of expiresAt the picture already
 * counts as expired.
 */
export function shownPicture(clock: Clock, { picture, file }: Picture): EvidenceArtifact {
  const { id, runId, stepId, expiresAt } = picture;
  const isExpired = Date.parse(expiresAt) <= clock.now();
  return {
    id,
    runId,
    stepId,
    kind: 'SCREENSHOT',
    mimeType: 'image/png',
    sizeBytes: file.size,
    expiresAt,
    status: isExpired ? 'EXPIRED' : 'READY',
  };
}
