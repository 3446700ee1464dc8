import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { outsideFetch } from '../../core/http/outside-fetch.ts';
import { UpdateError, type UpdateErrorCode } from './update-error.ts';

/** The body of a file on the update server. Redirects are refused: they may lead away from that server. */
export async function fetchRelease(
  url: string,
  timeoutMs: number,
  failure: UpdateErrorCode,
): Promise<ReadableStream<Uint8Array>> {
  const response = await outsideFetch(url, {
    redirect: 'error',
    signal: timeLimit(timeoutMs),
  });
  if (response.ok && response.body) return response.body;
  await response.body?.cancel();
  throw new UpdateError(failure);
}
