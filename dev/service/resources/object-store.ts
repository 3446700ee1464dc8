import { Upload } from '../core/body.ts';
import { refuse } from '../core/refusal.ts';
import { Plain, post, type Route } from '../core/routes.ts';
import type { StoredFile } from '../records/files.ts';
import { keepContent } from './stored-files.ts';

/** How long a place for a file waits for its bytes. */
export const reservationLength = 900_000;

export function isOver(file: StoredFile, now: number): boolean {
  return file.status !== 'STORED' && Date.parse(file.expiresAt) <= now;
}

/** Where the bytes of a reserved file go, and what has to go with them. */
export function uploadForm(file: StoredFile, objectStore: string) {
  return { url: `${objectStore}/objects/${file.id}`, fields: formFields(file) };
}

/** The object store's side: a form with the reserved fields first and the file last. */
export const objectStoreRoute: Route = post(
  '/objects/:fileId',
  { caller: 'anyone' },
  ({ params, body, db, clock }) => {
    const file = db.files.find(params.fileId);
    if (!file || isOver(file, clock.now())) return refuse(403, 'api.error.file.uploadSessionExpired');
    const given = body instanceof Upload ? body : refuse(400, 'api.error.file.uploadInputInvalid');
    const isAsReserved = Object.entries(formFields(file)).every(
      (field, index) => field.join() === given.fields[index]?.join(),
    );
    if (!isAsReserved || given.file?.length !== file.size) {
      return refuse(400, 'api.error.file.uploadInputInvalid');
    }
    keepContent(db, file, given.file);
    db.files.change(file, { status: 'RECEIVED' });
    return new Plain('', {}, 204);
  },
);

function formFields({ id, key, contentType, size, checksumSha256, expiresAt }: StoredFile) {
  return {
    key,
    'Content-Type': contentType,
    success_action_status: '204',
    'x-amz-checksum-algorithm': 'SHA256',
    'x-amz-checksum-sha256': checksumSha256,
    'x-amz-meta-upload-id': id,
    Policy: Buffer.from(JSON.stringify({ size, expiration: expiresAt })).toString('base64'),
  };
}
