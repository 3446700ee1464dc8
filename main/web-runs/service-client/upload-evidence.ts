/*
 * Stores one PNG of a run in three steps: it reserves an upload at the service, sends the bytes to
 * the object store with the form from that reply, and asks the service to complete the upload. The
 * checksum taken at the start is both announced to the service and required in the storage form. A
 * failure in any step reaches the caller as OUTPUT_NOT_SAFE with its cause.
 */
import { createHash, randomUUID } from 'node:crypto';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import {
  EvidenceArtifact,
  EvidenceUploadReply,
  EvidenceUploadRequest,
} from '../../../shared/contracts/web-runs/web-evidence.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { sendToStorage } from '../../core/gateway/object-store.ts';
import type { BoundUserContext } from '../../core/session/bound-user-api.ts';
import { assertEvidenceForm } from './assert-evidence-form.ts';
import type { CallService } from './service-call.ts';
import { unlessRevoked } from './unless-revoked.ts';

type Evidence = {
  runPath: string;
  projectId: string;
  runId: string;
  stepId: string | null;
  image: Buffer;
  signal: AbortSignal;
};

/** Stores a picture of a run. Whatever goes wrong, the picture is lost and the run is not. */
export async function uploadEvidence(
  evidence: Evidence,
  call: CallService,
  context: BoundUserContext,
): Promise<{ artifactId: string }> {
  const { signal } = evidence;
  const uploads = `${evidence.runPath}/evidence/uploads`;
  // Stays undefined until the reservation has been parsed, so a failed reservation is not reported
  // to `/fail`.
  let upload: string | undefined;
  try {
    const request = describe(evidence);
    const reserved = await call(uploads, { method: 'POST', body: request, status: 201, signal });
    const reply = EvidenceUploadReply.parse(reserved);
    if (reply.artifact?.status === 'READY') return { artifactId: reply.artifact.id };
    upload = `${uploads}/${encodeURIComponent(reply.uploadId)}`;
    await store(evidence, request, reply, context);
    const completed = await call(`${upload}/complete`, { method: 'POST', body: {}, signal });
    const { id, status, runId, stepId } = EvidenceArtifact.parse(completed);
    // The finished picture must belong to this very run and step; a `stepId` of null matches only
    // null.
    if (status !== 'READY' || runId !== evidence.runId || stepId !== evidence.stepId) throw notSafe();
    return { artifactId: id };
  } catch (error) {
    // The call would join these same signals, so once either has fired the report could only be
    // rejected.
    if (upload && !signal.aborted && !context.signal.aborted) {
      const body = { code: 'EVIDENCE_UPLOAD_FAILED' };
      // A failure of the report is dropped, so that the first error stays the cause.
      await call(`${upload}/fail`, { method: 'POST', body, signal }).catch(() => {});
    }
    throw notSafe(error);
  }
}

/**
 * Each call draws a new key, so storing the same image twice makes two separate requests. The
 * checksum is base64 and not hex, because `assertEvidenceForm` compares it as text with the form's
 * field.
 */
function describe({ stepId, image }: Evidence): EvidenceUploadRequest {
  return EvidenceUploadRequest.parse({
    schemaVersion: 1,
    idempotencyKey: randomUUID(),
    stepId,
    mimeType: 'image/png',
    sizeBytes: image.length,
    checksumSha256: createHash('sha256').update(image).digest('base64'),
  });
}

/** The object store learns nothing of the session. */
async function store(
  { projectId, runId, image, signal: caller }: Evidence,
  { mimeType, checksumSha256 }: EvidenceUploadRequest,
  { upload: form, uploadId, uploadExpiresAt }: EvidenceUploadReply,
  { serverOrigin, assertIdentity, signal: session }: BoundUserContext,
): Promise<void> {
  if (!form) throw notSafe();
  assertEvidenceForm(form, { serverOrigin, projectId, runId, uploadId, uploadExpiresAt, checksumSha256 });
  assertIdentity();
  const file = new File([new Uint8Array(image)], 'web-evidence.png', { type: mimeType });
  const signal = joinSignals(session, caller);
  const status = await unlessRevoked(signal, () => sendToStorage(form, file, signal));
  // Only 204 counts as stored; even a 200 or 201 ends in the failure path.
  if (status !== 204) throw notSafe();
  assertIdentity();
}

const notSafe = (cause?: unknown) => new LocalWebBoundaryError('OUTPUT_NOT_SAFE', { cause });
