/*
 * Sends the two JSON calls of an upload, and turns each refusal into an `ArtifactUploadError` that
 * says whether another try makes sense. A 200 yields the `data` of the answer unchecked, as
 * `unknown`, so the caller has to parse it. Bodies are read only for 200 and 409, and only up to a
 * limit.
 */
import { z } from 'zod';
import {
  ARTIFACT_RESERVATION_EXPIRED_KEY,
  ArtifactUploadError,
} from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import { readBounded } from '../../../core/http/read-bounded.ts';

export type ArtifactApiOptions = {
  /** The server's origin and the agent's own token. */
  credential: { serverUrl: string; token: string };
  signal: AbortSignal;
  /** Reaches the server; whoever hands it in can watch its replies. */
  fetchApi: typeof fetch;
};

const largestReply = 131_072;

const Answer = z.strictObject({ code: z.literal(200), data: z.unknown() });
/**
 * Unlike `Answer`, this one tolerates further keys beside the two that matter.
 */
const Expired = z.object({ code: z.literal(409), messageKey: z.literal(ARTIFACT_RESERVATION_EXPIRED_KEY) });

/** Reserves a place for a screenshot, or completes its upload. */
export async function callArtifactApi(
  call: 'upload-url' | 'complete',
  body: object,
  { credential, signal, fetchApi }: ArtifactApiOptions,
): Promise<unknown> {
  // A redirect makes `fetch` fail, so neither the token nor the body follows it to another
  // address.
  const response = await fetchApi(`${credential.serverUrl}/api/mobile-automation/artifacts/${call}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${credential.token}` },
    body: JSON.stringify(body),
    redirect: 'error',
    signal,
  });
  if (response.status === 200) {
    const { success, data } = Answer.safeParse(await readReply(response));
    if (!success) throw new ArtifactUploadError('PROTOCOL_UNSUPPORTED');
    return data.data;
  }
  // A 409 has two meanings that only the body tells apart. A body that is not JSON ends as
  // `PROTOCOL_UNSUPPORTED` instead.
  if (response.status === 409) {
    const isExpired = Expired.safeParse(await readReply(response)).success;
    if (isExpired) throw new ArtifactUploadError('RESERVATION_EXPIRED', true);
    // The object store may not have told the server of the picture yet.
    throw new ArtifactUploadError('UPLOAD_CONFLICT', call === 'complete');
  }
  // The body is not needed here; cancelling it frees the connection.
  await response.body?.cancel();
  throw refusalOf(response.status);
}

async function readReply({ body }: Response): Promise<unknown> {
  const unsupported = () => new ArtifactUploadError('PROTOCOL_UNSUPPORTED');
  if (!body) throw unsupported();
  const bytes = await readBounded(body, largestReply, unsupported);
  try {
    return JSON.parse(bytes.toString());
  } catch {
    throw unsupported();
  }
}

function refusalOf(status: number): ArtifactUploadError {
  if (status === 401) return new ArtifactUploadError('AUTH_REQUIRED');
  if (status === 403) return new ArtifactUploadError('SCOPE_REJECTED');
  if ([400, 404, 410, 413].includes(status)) return new ArtifactUploadError('UPLOAD_CONFLICT');
  // So 429 and 503 may be tried again, while an unexpected 201 may not.
  return new ArtifactUploadError('UPLOAD_FAILED', status === 408 || status === 429 || status >= 500);
}
