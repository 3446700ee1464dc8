import {
  ArtifactUploadError,
  type ArtifactUploadErrorCode,
} from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import type { ArtifactQueue } from './artifact-queue.ts';
import type { ClaimedArtifact } from './queued-screenshot.ts';
import { type ArtifactUploadOptions, uploadArtifact } from './upload-artifact.ts';

/** What one flush has done; screenshots that cannot be counted are `null`. */
export type ArtifactFlushResult = {
  sent: number;
  pending: number | null;
  blocked: number | null;
  /** Why the flush ended early. */
  errorCode?: ArtifactUploadErrorCode;
};

const sentAtOnce = 2;

/** Uploads the next screenshots that are due, until one fails; never fails itself. */
export async function flushArtifactQueue(
  queue: ArtifactQueue,
  options: ArtifactUploadOptions,
): Promise<ArtifactFlushResult> {
  let sent = 0;
  try {
    // An empty queue needs no keychain.
    const isEmpty = queue.counts().pending === 0;
    while (!isEmpty && sent < sentAtOnce && !options.signal.aborted) {
      if (!(await sendNext(queue, options))) break;
      sent += 1;
    }
    return { sent, ...queue.counts() };
  } catch (error) {
    return { sent, ...countIfPossible(queue), errorCode: toUploadError(error).code };
  }
}

/** Returns whether there was a screenshot to send. */
async function sendNext(queue: ArtifactQueue, options: ArtifactUploadOptions): Promise<boolean> {
  const item = await queue.claim();
  if (!item) return false;
  try {
    queue.acknowledge(await uploadInTime(queue, item, options));
    return true;
  } catch (error) {
    queue.failed(item, toUploadError(error));
    throw error;
  }
}

/** A reservation may have ended while its screenshot waited; then a second one is asked for. */
async function uploadInTime(
  queue: ArtifactQueue,
  item: ClaimedArtifact,
  options: ArtifactUploadOptions,
): Promise<ClaimedArtifact> {
  try {
    await uploadArtifact(item, options);
    return item;
  } catch (error) {
    const renewed = toUploadError(error).code === 'RESERVATION_EXPIRED' && queue.renewExpired(item);
    if (!renewed) throw error;
    await uploadArtifact(renewed, options);
    return renewed;
  }
}

function countIfPossible(queue: ArtifactQueue): Pick<ArtifactFlushResult, 'pending' | 'blocked'> {
  try {
    return queue.counts();
  } catch {
    return { pending: null, blocked: null };
  }
}

function toUploadError(error: unknown): ArtifactUploadError {
  return error instanceof ArtifactUploadError ? error : new ArtifactUploadError('STORAGE_UNAVAILABLE');
}
