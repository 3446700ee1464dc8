import { z } from 'zod';
import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DiscoveryErrorReply } from '../../../shared/contracts/discovery/discovery-error-reply.ts';
import { isTimeLimit, joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import { raceAbort } from '../cancellation/race-abort.ts';
import type { BoundUserContext } from './bound-user-api.ts';
import { readBounded } from './read-bounded.ts';

const Options = z.strictObject({
  timeoutMs: z.int().min(1).max(75_000).default(15_000),
  maxResponseBytes: z.int().min(1).max(524_288).default(16_384),
});

const SuccessReply = z.strictObject({
  code: z.union([z.literal(200), z.literal(201), z.literal(202)]),
  data: z.json(),
});
const refusals: Partial<Record<number, DiscoveryErrorCode>> = { 401: 'SESSION_EXPIRED', 403: 'FORBIDDEN' };
const modelProbe = /^\/api\/projects\/[^/]+\/app-discovery\/model-probes$/;

type JsonExchange = (
  path: string,
  method: ApiMethod,
  body?: unknown,
  signal?: AbortSignal,
) => Promise<{ status: number; data: unknown }>;

export type JsonExchangeOptions = z.input<typeof Options>;

/** Calls the server and opens its envelope, within a time and a size. Every failure has a code. */
export function createJsonExchange(
  context: Pick<BoundUserContext, 'signal' | 'assertIdentity' | 'exchange'>,
  options: JsonExchangeOptions = {},
): JsonExchange {
  const { data: limits } = Options.safeParse(options);
  if (!limits) throw new DiscoveryContractError('INPUT_INVALID');

  return async (path, method, body, callSignal) => {
    const signal = joinSignals(callSignal, context.signal, timeLimit(limits.timeoutMs));
    try {
      context.assertIdentity();
      const response = await raceAbort(signal, () => context.exchange(path, method, body, signal));
      const text = await raceAbort(signal, () => readText(response, limits.maxResponseBytes));
      context.assertIdentity();
      return openEnvelope(response.status, text);
    } catch (error) {
      if (error instanceof DiscoveryContractError) throw error;
      const isSlowModel = method === 'POST' && modelProbe.test(path) && isTimeLimit(error);
      throw new DiscoveryContractError(isSlowModel ? 'AI_TIMEOUT' : 'INTERNAL_ERROR');
    }
  };
}

async function readText({ status, redirected, body }: Response, maxBytes: number): Promise<string> {
  const refusal = refusals[status];
  if (refusal || redirected || !body) {
    await body?.cancel();
    throw new DiscoveryContractError(refusal ?? 'PROTOCOL_UNSUPPORTED');
  }
  const bytes = await readBounded(body, maxBytes, () => new DiscoveryContractError('PAYLOAD_TOO_LARGE'));
  return bytes.toString();
}

function openEnvelope(status: number, text: string): { status: number; data: unknown } {
  const reply = parseJson(text);
  const { data: success } = SuccessReply.safeParse(reply);
  if (success?.code === status) return { status, data: success.data };

  const { data: refusal } = DiscoveryErrorReply.safeParse(reply);
  if (refusal?.code !== status) throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
  throw new DiscoveryContractError(refusal.error.code, Object.keys(refusal.fieldErrors ?? {}));
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
  }
}
