/*
 * Keeps file records and their bytes in two tables, tied together by the file's id. Lookups by key
 * accept a file only once its status is STORED, and the content is held as base64 text.
 */
import { createHash, randomUUID } from 'node:crypto';
import { type RefusalKey, refuse } from '../core/refusal.ts';
import type { StoredFile } from '../records/files.ts';
import type { Records } from '../records/records.ts';

/** The form in which records keep a file; pages turn it into an address that loads. */
export function fileReference(key: string): string {
  // Encoding keeps the key one query value: the slash in "pictures/x.png" becomes %2F.
  return `/api/file?key=${encodeURIComponent(key)}`;
}

export function storedFile(db: Records, key: string): StoredFile {
  // An unknown key and a file that is not yet stored get the same 404.
  const file = db.files.where({ key }).first();
  return file?.status === 'STORED' ? file : refuse(404, 'api.error.file.notFound');
}

/** A picture that a record of this project may name. */
export function mustBeUploaded(db: Records, project: { id: string }, key: string, invalid: RefusalKey): void {
  // A file of another project is refused just like a missing one, with the caller's own key.
  const file = db.files.where({ key }).first();
  if (file?.status !== 'STORED' || file.projectId !== project.id) refuse(400, invalid);
}

export function keepContent(db: Records, file: StoredFile, bytes: Buffer): void {
  // Former contents go first, so a file has one content at most; removing after the add would
  // delete the new bytes too.
  for (const former of db.fileContents.where({ fileId: file.id }).all()) db.fileContents.remove(former);
  db.fileContents.add({ fileId: file.id, base64: bytes.toString('base64') });
}

export function contentOf(db: Records, file: StoredFile): Buffer {
  // A file without content yields an empty buffer, not an error.
  return Buffer.from(db.fileContents.where({ fileId: file.id }).first()?.base64 ?? '', 'base64');
}

export const checksumOf = (bytes: Buffer) => createHash('sha256').update(bytes).digest('base64');

/** Stores a picture that did not come through the object store. */
export function addPicture(
  db: Records,
  project: { id: string },
  userId: string,
  contentType: 'image/png' | 'image/webp',
  bytes: Buffer,
): StoredFile {
  const idempotencyKey = randomUUID();
  // The record comes before the content because keepContent needs its id. The extension is cut
  // from the type: "image/png" gives "png".
  const file = db.files.add({
    key: `pictures/${idempotencyKey}.${contentType.slice('image/'.length)}`,
    userId,
    projectId: project.id,
    contentType,
    size: bytes.length,
    checksumSha256: checksumOf(bytes),
    status: 'STORED',
    idempotencyKey,
    expiresAt: new Date().toISOString(),
  });
  keepContent(db, file, bytes);
  return file;
}
