import type { ImageUploadRequest } from '../../../../shared/contracts/channels/image-upload.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { getRequestEpoch } from '../../transport/request-epoch.ts';
import { RequestCancelled, RequestFailure } from '../../transport/request-failure.ts';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import { createSlotGate } from '../../transport/slot-gate.ts';
import type { StoredFile } from './file-references.ts';
import type { UploadHandler } from './file-uploads.ts';

const acquireUploadSlot = createSlotGate(2);

/** Hands a file to the main process, which stores it with the user's session. */
export const desktopUploadFile: UploadHandler = async (file, options, idempotencyKey) => {
  const epoch = getRequestEpoch();
  const requireSameSession = () => {
    if (getRequestEpoch() !== epoch) throw new RequestCancelled();
  };

  const releaseSlot = await acquireUploadSlot();
  try {
    requireSameSession();
    const bytes = new Uint8Array(await file.arrayBuffer());
    requireSameSession();
    const reply = await getDesktopBridge().uploadFile({
      ...options,
      bytes,
      // The main process checks the type and names what it refuses.
      contentType: file.type as ImageUploadRequest['contentType'],
      idempotencyKey,
    });
    requireSameSession();
    if (reply.status < 200 || reply.status > 299) {
      throw new RequestFailure('Desktop file upload failed', reply);
    }
    return reply.data as ApiEnvelope<StoredFile>;
  } finally {
    releaseSlot();
  }
};
