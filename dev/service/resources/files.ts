/*
 * Hands out addresses of stored files, serves their content and deletes files. A signed-in user
 * asks for an address by key; the right to the file is checked there, and the signature in the
 * address then stands in for the user when the content is fetched. Deletion needs the right to
 * write and is refused as long as something still refers to the file.
 */
import { z } from 'zod';
import { refuse } from '../core/refusal.ts';
import { projectFor, type Right } from '../core/rights.ts';
import { del, get, Plain, type Route } from '../core/routes.ts';
import type { StoredFile } from '../records/files.ts';
import type { User } from '../records/people.ts';
import type { Records } from '../records/records.ts';
import { contentOf, fileReference, storedFile } from './stored-files.ts';

const Place = z.object({
  key: z.string(),
  delivery: z.literal('url'),
  variant: z.literal('thumb').optional(),
});
const invalid = 'api.error.file.keyRequired';

export const fileRoutes: Route[] = [
  get('/api/file', { query: Place, invalid }, ({ query, user, db, origin, addresses }) => {
    const { key } = reachableFile(db, user, query.key, 'read');
    // The key is percent-encoded to stay one path segment: a/b becomes a%2Fb. The signature is
    // made over the plain key.
    return { url: `${origin}/stored/${encodeURIComponent(key)}?${addresses.sign(key)}` };
  }),

  get(
    '/stored/:key',
    { caller: 'anyone', query: z.record(z.string(), z.string()) },
    ({ params, query, db, addresses }) => {
      // This route knows no user, so the signed query is checked before the file is looked up.
      addresses.check(params.key, query);
      const file = storedFile(db, params.key);
      // Only the browser's own cache may keep the content, for 600 seconds, which is ten minutes.
      const headers = { 'content-type': file.contentType, 'cache-control': 'private, max-age=600' };
      return new Plain(contentOf(db, file), headers);
    },
  ),

  del('/api/file', { query: Place.pick({ key: true }), invalid }, ({ query, user, db }) => {
    const file = reachableFile(db, user, query.key, 'write');
    if (isInUse(db, file)) refuse(409, 'api.error.file.inUse');
    db.files.remove(file);
  }),
];

/** A project's files are its members'; others belong to who uploaded them. */
function reachableFile(db: Records, user: User, key: string, right: Right): StoredFile {
  const file = storedFile(db, key);
  // A file with a project is judged by the user's right there, even for its uploader.
  if (file.projectId) projectFor(db, user, file.projectId, right);
  else if (file.userId !== user.id) refuse(403, 'api.error.file.accessDenied');
  return file;
}

/** Archives show their pictures for ever, also those that no design shows any more. */
function isInUse(db: Records, { id: fileId, key, projectId }: StoredFile): boolean {
  // Some records point to a file by key, some by id, and others hold the reference text, so each
  // kind needs its own lookup. A new kind of record that shows files must be added below, or its
  // files could be deleted while in use.
  const reference = fileReference(key);
  // A file without a project gets no project condition, so archives are searched across projects.
  const archives = projectId ? { projectId } : {};
  return (
    db.designs.where({ imageKey: key }).count() > 0 ||
    db.artifacts.where({ fileId }).count() > 0 ||
    db.webPictures.where({ fileId }).count() > 0 ||
    db.projects.where({ logoKey: key }).count() > 0 ||
    db.stepResults.where({ designImageUrlSnapshot: reference }).count() > 0 ||
    db.snapshots.where(archives).containing(reference, 'designs').count() > 0 ||
    db.flowCharts.where(archives).containing(reference, 'designs', 'testCases').count() > 0
  );
}
