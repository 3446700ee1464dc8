import { z } from 'zod';
import { Upload } from '../core/body.ts';
import { Id, Uuid } from '../core/input.ts';
import { refuse } from '../core/refusal.ts';
import { projectFor } from '../core/rights.ts';
import { del, get, Plain, post, type Route } from '../core/routes.ts';
import type { StoredFile } from '../records/files.ts';
import type { User } from '../records/people.ts';
import type { Records } from '../records/records.ts';
import { checksumOf, contentOf, fileReference, keepContent, storedFile } from './stored-files.ts';

const fifteenMinutes = 900_000;

const beginnings = {
  'image/png': /^\x89PNG\r\n/,
  'image/jpeg': /^\xff\xd8\xff/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF.{4}WEBP/s,
};
const ImageType = z.enum(
  Object.keys(beginnings) as (keyof typeof beginnings)[],
  'api.error.file.typeInvalid',
);

const UploadRequest = z
  .object({
    contentType: ImageType,
    size: z.int().min(1).max(10_485_760, 'api.error.file.sizeInvalid'),
    checksumSha256: z.string().regex(/^[\w+/]{43}=$/, 'api.error.file.checksumInvalid'),
    idempotencyKey: Uuid,
    projectId: Id.optional(),
    purpose: z.literal('design').optional(),
  })
  .refine((request) => !request.purpose || request.projectId);

export const fileRoutes: Route[] = [
  post(
    '/api/file/upload-sessions',
    { body: UploadRequest, invalid: 'api.error.file.uploadInputInvalid' },
    ({ body: { purpose: _, projectId = null, ...wanted }, user, db, clock, objectStore }) => {
      if (projectId) projectFor(db, user, projectId, 'write');
      const known = db.files.where({ idempotencyKey: wanted.idempotencyKey, userId: user.id }).first();
      const same = known?.checksumSha256 === wanted.checksumSha256 && known.projectId === projectId;
      if (known && !same) refuse(409, 'api.error.file.uploadSessionIdempotencyConflict');
      const expiresAt = clock.iso(fifteenMinutes);
      const key = `uploads/${wanted.idempotencyKey}.${wanted.contentType.slice('image/'.length)}`;
      const file =
        known ?? db.files.add({ ...wanted, key, projectId, userId: user.id, expiresAt, status: 'RESERVED' });
      if (file.status === 'STORED') return { status: 'READY', file: shownFile(file) };
      if (isOver(file, clock.now())) refuse(409, 'api.error.file.uploadSessionRestartRequired');
      const url = `${objectStore}/objects/${file.id}`;
      return {
        status: 'PENDING',
        uploadId: file.id,
        url,
        fields: formFields(file),
        expiresAt: file.expiresAt,
      };
    },
  ),

  /** The object store's side: a form with the reserved fields first and the file last. */
  post('/objects/:fileId', { caller: 'anyone' }, ({ params, body, db, clock }) => {
    const file = db.files.find(params.fileId);
    if (!file || isOver(file, clock.now())) return refuse(403, 'api.error.file.uploadSessionExpired');
    const given = body instanceof Upload ? body : refuse(400, 'api.error.file.uploadInputInvalid');
    const expected = Object.entries(formFields(file));
    const sameFields = expected.every(([name, value], index) => {
      const [givenName, givenValue] = given.fields[index] ?? [];
      return name === givenName && value === givenValue;
    });
    if (!sameFields || given.file?.length !== file.size)
      return refuse(400, 'api.error.file.uploadInputInvalid');
    keepContent(db, file, given.file);
    db.files.change(file, { status: 'RECEIVED' });
    return new Plain('', {}, 204);
  }),

  post('/api/file/upload-sessions/:uploadId/complete', {}, ({ params, user, db }) => {
    const file = db.files.find(params.uploadId);
    if (file?.userId !== user.id) return refuse(404, 'api.error.file.uploadSessionNotFound');
    if (file.status === 'RESERVED') refuse(409, 'api.error.file.uploadIncomplete');
    const bytes = contentOf(db, file);
    if (checksumOf(bytes) !== file.checksumSha256)
      refuse(400, 'api.error.file.uploadVerification.integrityMismatch');
    const beginning = beginnings[file.contentType as keyof typeof beginnings];
    if (!beginning.test(bytes.toString('latin1', 0, 12))) {
      refuse(400, 'api.error.file.uploadVerification.formatMismatch');
    }
    return shownFile(db.files.change(file, { status: 'STORED' }));
  }),

  get(
    '/api/file',
    {
      query: z.object({
        key: z.string(),
        delivery: z.literal('url'),
        variant: z.literal('thumb').optional(),
      }),
      invalid: 'api.error.file.keyRequired',
    },
    ({ query, user, db, origin, addresses }) => {
      const file = storedFile(db, query.key);
      mustReach(db, user, file, 'read');
      return { url: `${origin}/stored/${encodeURIComponent(file.key)}?${addresses.sign(file.key)}` };
    },
  ),

  get(
    '/stored/:key',
    { caller: 'anyone', query: z.record(z.string(), z.string()) },
    ({ params, query, db, addresses }) => {
      addresses.check(params.key, query);
      const file = storedFile(db, params.key);
      const headers = { 'content-type': file.contentType, 'cache-control': 'private, max-age=600' };
      return new Plain(contentOf(db, file), headers);
    },
  ),

  del(
    '/api/file',
    { query: z.object({ key: z.string() }), invalid: 'api.error.file.keyRequired' },
    ({ query, user, db }) => {
      const file = storedFile(db, query.key);
      mustReach(db, user, file, 'write');
      if (isInUse(db, file)) refuse(409, 'api.error.file.inUse');
      db.files.remove(file);
    },
  ),
];

function mustReach(db: Records, user: User, file: StoredFile, right: 'read' | 'write'): void {
  if (file.projectId) projectFor(db, user, file.projectId, right);
  else if (file.userId !== user.id) refuse(403, 'api.error.file.accessDenied');
}

/** Archives show their pictures for ever, also those that no design shows any more. */
function isInUse(db: Records, { key, projectId }: StoredFile): boolean {
  const reference = fileReference(key);
  const archives = projectId ? { projectId } : {};
  return (
    db.designs.where({ imageKey: key }).count() > 0 ||
    db.projects.where({ logoKey: key }).count() > 0 ||
    db.stepResults.where({ designImageUrlSnapshot: reference }).count() > 0 ||
    db.snapshots.where(archives).containing(reference, 'designs').count() > 0 ||
    db.flowCharts.where(archives).containing(reference, 'designs', 'testCases').count() > 0
  );
}

function isOver(file: StoredFile, now: number): boolean {
  return file.status !== 'STORED' && Date.parse(file.expiresAt) <= now;
}

function shownFile({ key }: StoredFile) {
  return { key, url: fileReference(key) };
}

function formFields(file: StoredFile): Record<string, string> {
  const policy = Buffer.from(JSON.stringify({ size: file.size, expiration: file.expiresAt })).toString(
    'base64',
  );
  return { key: file.key, 'Content-Type': file.contentType, policy };
}
