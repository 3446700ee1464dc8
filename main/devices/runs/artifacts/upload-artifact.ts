/*
 * Carries one screenshot through up to three requests: reserve a place, send the form to the
 * object store, and report completion. If the reservation says that the picture is there already,
 * the last two are left out. Either way the server's record is compared with the screenshot at the
 * end. Whatever goes wrong leaves as an `ArtifactUploadError`.
 */
import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import { ArtifactRecord } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { joinSignals, timeLimit } from '../../../core/cancellation/cancellation.ts';
import { sendToStorage } from '../../../core/gateway/object-store.ts';
import { acceptReservation } from './accept-reservation.ts';
import { type ArtifactApiOptions, callArtifactApi } from './artifact-api.ts';
import type { QueuedScreenshot } from './queued-screenshot.ts';

export type ArtifactUploadOptions = ArtifactApiOptions & {
  /** Asked around each request; it fails when the upload must stop. */
  assertCurrent: () => void;
};

/**
 * Covers all requests of one upload together, not each by itself.
 */
const uploadLimitMs = 30_000;

/** Brings a screenshot into the object store and makes it an artifact of its attempt. */
export async function uploadArtifact(
  screenshot: QueuedScreenshot,
  options: ArtifactUploadOptions,
): Promise<void> {
  const signal = joinSignals(options.signal, timeLimit(uploadLimitMs));
  try {
    await upload(screenshot, { ...options, signal });
  } catch (cause) {
    // The order matters: a known error keeps its code even after an abort. An abort by the caller
    // or the time limit becomes `CANCELLED`, and what is left, such as a broken connection, may be
    // tried again.
    if (cause instanceof ArtifactUploadError) throw cause;
    if (signal.aborted) throw new ArtifactUploadError('CANCELLED', false, { cause });
    throw new ArtifactUploadError('UPLOAD_FAILED', true, { cause });
  }
}

async function upload(
  { request, runId, bytes }: QueuedScreenshot,
  options: ArtifactUploadOptions,
): Promise<void> {
  const { signal, assertCurrent } = options;
  const ifCurrent = async <Answer>(leg: () => Promise<Answer>): Promise<Answer> => {
    const check = () => {
      signal.throwIfAborted();
      assertCurrent();
    };
    check();
    const answer = await leg();
    // Asked again because things may have changed during the request; its answer is then dropped
    // unused.
    check();
    return answer;
  };

  const reserved = await ifCurrent(() => callArtifactApi('upload-url', request, options));
  const { upload: form, artifact, objectKey, uploadId } = acceptReservation(reserved, request, runId);
  let stored: unknown = artifact;
  if (form) {
    const file = new File([new Uint8Array(bytes)], request.filename, { type: request.mimeType });
    const status = await ifCurrent(() => sendToStorage(form, file, signal));
    // `acceptReservation` insists on a form that asks for status 204, so any other status means
    // failure.
    if (status !== 204) throw refusalOfStorage(status);
    const { projectId, attemptId, kind, fencingToken } = request;
    const completion = { projectId, attemptId, kind, fencingToken, uploadId, objectKey };
    stored = await ifCurrent(() => callArtifactApi('complete', completion, options));
  }
  // An unreadable record becomes `undefined` and fails the comparison below.
  const { data: record } = ArtifactRecord.safeParse(stored);
  const isWhole =
    record?.objectKey === objectKey &&
    record.attemptId === request.attemptId &&
    record.kind === request.kind &&
    record.mimeType === request.mimeType &&
    record.fileSizeBytes === bytes.length &&
    Date.parse(record.expiresAt) > serviceNow();
  if (!isWhole) throw new ArtifactUploadError('PROTOCOL_UNSUPPORTED');
}

function refusalOfStorage(status: number): ArtifactUploadError {
  // Some refusals of a form, such as 403, count as passing too, as the next try asks for a
  // reservation again. A 404 does not.
  return new ArtifactUploadError('UPLOAD_FAILED', status >= 500 || [400, 403, 408, 429].includes(status));
}
