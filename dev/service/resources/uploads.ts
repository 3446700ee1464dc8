/*
 * Takes image uploads in two requests around the actual transfer. The first reserves a file record
 * and answers with a form for the object store; the second compares the bytes that arrived with
 * what was announced and marks the file as STORED. The file record carries the state between them,
 * and the idempotency key lets a client repeat the first request without making a second file.
 */
import { z } from 'zod';
import { Id, Uuid } from '../core/input.ts';
import { refuse } from '../core/refusal.ts';
import { projectFor } from '../core/rights.ts';
import { post, type Route } from '../core/routes.ts';
import type { StoredFile } from '../records/files.ts';
import { isOver, reservationLength, uploadForm } from './object-store.ts';
import { checksumOf, contentOf, fileReference } from './stored-files.ts';

const path = '/api/file/upload-sessions';

/** How the bytes of each type begin. */
const imageTypes = {
  'image/png': /^\x89PNG\r\n/,
  'image/jpeg': /^\xff\xd8\xff/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF.{4}WEBP/s,
};
type ImageType = keyof typeof imageTypes;

/**
 * The limit is 10 × 1024 × 1024 bytes. A SHA-256 checksum has 32 bytes, which in Base64 makes 43
 * characters and one equals sign. A purpose is accepted only together with a project.
 */
const Reservation = z
  .object({
    contentType: z.enum(Object.keys(imageTypes) as ImageType[], 'api.error.file.typeInvalid'),
    size: z.int().min(1).max(10_485_760, 'api.error.file.sizeInvalid'),
    checksumSha256: z.string().regex(/^[\w+/]{43}=$/, 'api.error.file.checksumInvalid'),
    idempotencyKey: Uuid,
    projectId: Id.optional(),
    purpose: z.literal('design').optional(),
  })
  .refine((request) => !request.purpose || request.projectId);

/** A file's way in: a client reserves a place, posts the bytes to the object store and confirms them. */
export const uploadRoutes: Route[] = [
  post(
    path,
    { body: Reservation, invalid: 'api.error.file.uploadInputInvalid' },
    ({ body: { purpose: _, projectId = null, ...wanted }, user, db, clock, objectStore }) => {
      // Uploads without a project need no project right, so this is checked here and not by the
      // route's options.
      if (projectId) projectFor(db, user, projectId, 'write');
      const { idempotencyKey, contentType, checksumSha256 } = wanted;
      const known = db.files.where({ idempotencyKey, userId: user.id }).first();
      // A key stands for one file: using it again with another checksum, type or project is a
      // conflict.
      const isOther =
        known &&
        (known.checksumSha256 !== checksumSha256 ||
          known.contentType !== contentType ||
          known.projectId !== projectId);
      if (isOther) refuse(409, 'api.error.file.uploadSessionIdempotencyConflict');
      // A repeated request gets the existing record with its first deadline. For a new one the
      // ending of the key comes from the type, so image/png gives png.
      const file =
        known ??
        db.files.add({
          ...wanted,
          key: `uploads/${idempotencyKey}.${contentType.slice('image/'.length)}`,
          projectId,
          userId: user.id,
          expiresAt: clock.iso(reservationLength),
          status: 'RESERVED',
        });
      // This comes before the deadline check, so a file that is already stored is still answered
      // as READY after its reservation ran out.
      if (file.status === 'STORED') return { status: 'READY', file: shownFile(file) };
      if (isOver(file, clock.now())) refuse(409, 'api.error.file.uploadSessionRestartRequired');
      const { id: uploadId, expiresAt } = file;
      return { status: 'PENDING', uploadId, ...uploadForm(file, objectStore), expiresAt };
    },
  ),

  post(`${path}/:uploadId/complete`, {}, ({ params, user, db }) => {
    const file = db.files.find(params.uploadId);
    // An unknown upload and one of another user get the same answer, so ids of others reveal
    // nothing.
    if (file?.userId !== user.id) return refuse(404, 'api.error.file.uploadSessionNotFound');
    if (file.status === 'RESERVED') refuse(409, 'api.error.file.uploadIncomplete');
    const bytes = contentOf(db, file);
    if (checksumOf(bytes) !== file.checksumSha256) {
      refuse(400, 'api.error.file.uploadVerification.integrityMismatch');
    }
    // In latin1 each byte becomes one character, so the patterns can match raw bytes. Twelve bytes
    // are enough for the longest one: RIFF, four bytes of any value and WEBP.
    if (!imageTypes[file.contentType as ImageType].test(bytes.toString('latin1', 0, 12))) {
      refuse(400, 'api.error.file.uploadVerification.formatMismatch');
    }
    return shownFile(db.files.change(file, { status: 'STORED' }));
  }),
];

function shownFile({ key }: StoredFile) {
  return { key, url: fileReference(key) };
}
