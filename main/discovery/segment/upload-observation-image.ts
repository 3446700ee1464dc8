import {
  ObservationImageUploadReply,
  ObservationImageUploadRequest,
} from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { diagnosticFetch } from '../../core/diagnostics/diagnostic-fetch.ts';
import { isPublicStorageAddress, sendToStorage } from '../../core/gateway/object-store.ts';
import { isPassingStatus } from '../../core/http/passing-failure.ts';
import { parseFramePng } from '../../devices/capture/parse-frame-png.ts';
import { sha256Hex } from '../run/discovery-scope.ts';
import { ensure, parseOrFail, withCodes } from '../run/ensure.ts';
import { isServiceFault } from '../run/passing-refusal.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

const uploadLimitMs = 20_000;
/** Longer than a lease lasts while the network is away, so that the lease decides about the run. */
const allTriesMs = 60_000;
const largestReply = 65_536;
const mostFields = 32;

type UploadForm = NonNullable<ObservationImageUploadReply['upload']>;

/** Brings an observation's picture to the store, unless the service has it already. Returns its name there. */
export async function uploadObservationImage(
  agent: RunCaller,
  given: ObservationImageUploadRequest,
  screenshotBase64: string,
  callSignal: AbortSignal,
  storage: typeof fetch = diagnosticFetch,
): Promise<{ uploadId: string; imageChecksum: string; width: number; height: number }> {
  const request = parseOrFail(ObservationImageUploadRequest, given);
  const { imageChecksum, width, height } = request;
  const image = decodeImage(request, screenshotBase64);
  // The whole upload comes again, as a form for the store may not last.
  const caller = { ...agent, sendsAgain: false };
  const ask = async (path: string, body: object, signal: AbortSignal) => {
    const refusals = { 429: 'QUOTA_EXCEEDED' } as const;
    const limits = { timeoutMs: uploadLimitMs, maxReplyBytes: largestReply, refusals };
    const reply = await postToRun(caller, path, body, ObservationImageUploadReply, signal, limits);
    ensure(isAnswer(reply, request), 'PROTOCOL_UNSUPPORTED');
    return reply;
  };
  const send = async () => {
    const signal = joinSignals(callSignal, timeLimit(uploadLimitMs));
    const { uploadId, upload, expiresAt } = await ask('images/upload-url', request, signal);
    if (upload) {
      ensure(Date.parse(expiresAt) > serviceNow(), 'UPLOAD_INVALID');
      assertSafeForm(upload, uploadId, imageChecksum);
      const file = new File([new Uint8Array(image)], 'observation.png', { type: 'image/png' });
      const status = await raceAbort(signal, () => sendToStorage(upload, file, signal, storage));
      ensure(!isPassingStatus(status), 'INTERNAL_ERROR');
      ensure(status === 204, 'STORAGE_FAILED');
      const done = await ask('images/complete', { ...request, uploadId }, signal);
      ensure(done.uploadId === uploadId && done.completed, 'PROTOCOL_UNSUPPORTED');
    }
    return { uploadId, imageChecksum, width, height };
  };
  try {
    const limit = joinSignals(callSignal, timeLimit(allTriesMs));
    return await withCodes('STORAGE_FAILED', () => sendPastBusy(limit, send, isServiceFault));
  } finally {
    image.fill(0);
  }
}

const isAnswer = (reply: ObservationImageUploadReply, request: ObservationImageUploadRequest) =>
  reply.runVersion === request.expectedRunVersion &&
  reply.executionEpoch === request.executionEpoch &&
  reply.observationRef === request.observationRef &&
  reply.imageChecksum === request.imageChecksum;

/** The picture, once it is certain that it is the announced one. */
function decodeImage(request: ObservationImageUploadRequest, screenshotBase64: string): Buffer {
  const { sizeBytes, imageChecksum, width, height } = request;
  const frame = parseFramePng(screenshotBase64);
  ensure(frame?.width === width && frame.height === height, 'UPLOAD_INVALID');
  const image = Buffer.from(screenshotBase64, 'base64');
  const isAnnounced =
    image.length === sizeBytes &&
    image.toString('base64') === screenshotBase64 &&
    sha256Hex(image) === imageChecksum;
  ensure(isAnnounced, 'UPLOAD_INVALID');
  return image;
}

/** Refuses an upload form that leads to a private address or was made for another picture. */
function assertSafeForm({ url, fields }: UploadForm, uploadId: string, checksum: string): void {
  const isSafe =
    isPublicStorageAddress(url) &&
    Object.keys(fields).length <= mostFields &&
    fields['Content-Type'] === 'image/png' &&
    fields['x-amz-meta-upload-id'] === uploadId &&
    fields['x-amz-checksum-sha256'] === Buffer.from(checksum, 'hex').toString('base64');
  ensure(isSafe, 'PROTOCOL_UNSUPPORTED');
}
