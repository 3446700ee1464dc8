import { z } from 'zod';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { isPassingStatus } from '../../core/http/passing-failure.ts';
import { readBounded } from '../../core/http/read-bounded.ts';
import { RejectedRequestError } from './rejected-request-error.ts';
import { unlessRevoked } from './unless-revoked.ts';

export const MAX_REPLY_BYTES = 4_194_304;

const Envelope = z.strictObject({ code: z.number(), data: z.unknown() });

const invalid = () => new LocalWebBoundaryError('INPUT_INVALID');

/**
 * Reads the data of a reply. Only a reply that forbids to be stored comes from the service itself and not from
 * something on the way, which can only tell that the service is out of order.
 */
export async function readNoStoreEnvelope(
  { status, redirected, headers, body }: Response,
  signal: AbortSignal,
  expectedStatus: number,
): Promise<unknown> {
  if (redirected || !body || !headers.get('cache-control')?.includes('no-store')) {
    await body?.cancel();
    throw isPassingStatus(status) ? new RejectedRequestError(status) : invalid();
  }
  const bytes = await unlessRevoked(signal, () => readBounded(body, MAX_REPLY_BYTES, invalid));
  if (status !== expectedStatus) throw new RejectedRequestError(status);
  const { data: envelope } = Envelope.safeParse(JSON.parse(bytes.toString()));
  if (envelope?.code !== expectedStatus) throw invalid();
  return envelope.data;
}
