import { z } from 'zod';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DiscoveryErrorReply } from '../../../shared/contracts/discovery/discovery-error-reply.ts';
import { isPassingStatus } from './passing-failure.ts';
import { readBounded } from './read-bounded.ts';

const SuccessReply = z.strictObject({
  code: z.union([z.literal(200), z.literal(201), z.literal(202)]),
  data: z.json(),
});
/** A gateway answers with these while it finds no service, as when a new version starts. */
const gatewayStatuses = [502, 503, 504];
const refusals: Partial<Record<number, DiscoveryErrorCode>> = { 401: 'SESSION_EXPIRED', 403: 'FORBIDDEN' };

/**
 * Opens the envelope of a reply, whose status it must repeat. A refusal fails with the server's code; a gateway's error
 * page counts as a broken connection.
 */
export async function readEnvelope(
  response: Response,
  maxBytes: number,
): Promise<{ status: number; data: unknown }> {
  const { status } = response;
  const reply = parseJson(await readText(response, maxBytes), status);
  const { data: success } = SuccessReply.safeParse(reply);
  if (success?.code === status) return { status, data: success.data };

  const { data: refusal } = DiscoveryErrorReply.safeParse(reply);
  if (refusal?.code !== status) throw withoutReason(status);
  throw new DiscoveryContractError(refusal.error.code, Object.keys(refusal.fieldErrors ?? {}));
}

async function readText({ status, redirected, body }: Response, maxBytes: number): Promise<string> {
  const refusal = refusals[status];
  if (refusal || redirected || !body) {
    await body?.cancel();
    throw refusal ? new DiscoveryContractError(refusal) : withoutReason(status);
  }
  const bytes = await readBounded(body, maxBytes, () => new DiscoveryContractError('PAYLOAD_TOO_LARGE'));
  return bytes.toString();
}

function parseJson(text: string, status: number): unknown {
  try {
    return JSON.parse(text);
  } catch {
    if (gatewayStatuses.includes(status))
      throw new TypeError(`A gateway answered ${status}`, { cause: status });
    throw withoutReason(status);
  }
}

/** A service that breaks down may not find its own form any more, and a gateway before it knows none. */
const withoutReason = (status: number) =>
  new DiscoveryContractError(isPassingStatus(status) ? 'INTERNAL_ERROR' : 'PROTOCOL_UNSUPPORTED');
