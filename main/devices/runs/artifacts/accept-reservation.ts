/*
 * Decides whether the server's answer to an upload request may be followed before any picture
 * leaves. The reply is parsed, its object key is tied to the project, run and attempt of the
 * request, and then expiry and the upload form are looked at. A wrong shape, place or form ends as
 * `PROTOCOL_UNSUPPORTED`; a form that came too late ends as `RESERVATION_EXPIRED`, which may be
 * tried again.
 */
import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import {
  ArtifactUploadReply,
  type FinalScreenshotUploadRequest,
} from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { isPublicStorageAddress, type StorageForm } from '../../../core/gateway/object-store.ts';

/** The place that the server keeps for a screenshot. Without a form the picture is there already. */
export type Reservation = Pick<ArtifactUploadReply, 'uploadId' | 'objectKey' | 'artifact'> & {
  upload: StorageForm | null;
};

const mostFields = 32;

/** Makes sure that a picture goes where it belongs and nowhere else. */
export function acceptReservation(
  answer: unknown,
  request: FinalScreenshotUploadRequest,
  runId: string,
): Reservation {
  const { data: reply } = ArtifactUploadReply.safeParse(answer);
  const { projectId, attemptId } = request;
  const folder = `projects/${projectId}/runs/${runId}/attempts/${attemptId}/screenshot/`;
  // What follows the folder has to be 36 hex digits or hyphens and `.png`, so no further slash or
  // dot can lead elsewhere.
  const isOwnPlace =
    reply?.objectKey.startsWith(folder) && /^[0-9a-f-]{36}\.png$/.test(reply.objectKey.slice(folder.length));
  // Either the picture is there, or there is a way to bring it.
  const isWhole =
    reply && reply.completed === (reply.upload === null) && reply.completed === Boolean(reply.artifact);
  if (!reply || !isOwnPlace || !isWhole) throw new ArtifactUploadError('PROTOCOL_UNSUPPORTED');
  // Only a form can be too old. A picture that is there already needs none.
  if (reply.upload && Date.parse(reply.expiresAt) <= serviceNow()) {
    throw new ArtifactUploadError('RESERVATION_EXPIRED', true);
  }
  if (reply.upload && !isSafeForm(reply.upload, reply, request)) {
    throw new ArtifactUploadError('PROTOCOL_UNSUPPORTED');
  }
  return reply;
}

function isSafeForm(
  { url, fields }: StorageForm,
  { objectKey, uploadId }: Pick<ArtifactUploadReply, 'objectKey' | 'uploadId'>,
  { mimeType, checksumSha256 }: FinalScreenshotUploadRequest,
): boolean {
  // The checksum ties the form to these very bytes. Other fields may come along, up to
  // `mostFields` in all.
  const expected = {
    'Content-Type': mimeType,
    success_action_status: '204',
    'x-amz-checksum-algorithm': 'SHA256',
    'x-amz-checksum-sha256': checksumSha256,
    'x-amz-meta-upload-id': uploadId,
  };
  // The key may have folders before `objectKey`: `a/b/` passes, while `../` fails because the
  // pattern has no dots.
  const { key = '' } = fields;
  return (
    isPublicStorageAddress(url) &&
    Object.keys(fields).length <= mostFields &&
    key.endsWith(objectKey) &&
    /^(?:[\w-]+\/)*$/.test(key.slice(0, -objectKey.length)) &&
    Object.entries(expected).every(([name, value]) => fields[name] === value)
  );
}
