import { z } from 'zod';
import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { isTimeLimit, joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import { raceAbort } from '../cancellation/race-abort.ts';
import { readEnvelope } from '../http/read-envelope.ts';
import { sendAgainWhenBroken } from '../http/send-again.ts';
import type { BoundUserContext } from './bound-user-api.ts';

const Options = z.strictObject({
  timeoutMs: z.int().min(1).max(75_000).default(15_000),
  maxResponseBytes: z.int().min(1).max(524_288).default(16_384),
  /** After a broken connection. */
  sendsAgain: z.boolean().default(false),
});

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
      const ask = async () => {
        const response = await raceAbort(signal, () => context.exchange(path, method, body, signal));
        return raceAbort(signal, () => readEnvelope(response, limits.maxResponseBytes));
      };
      const reply = await (limits.sendsAgain ? sendAgainWhenBroken(signal, ask) : ask());
      context.assertIdentity();
      return reply;
    } catch (error) {
      if (error instanceof DiscoveryContractError) throw error;
      const isSlowModel = method === 'POST' && modelProbe.test(path) && isTimeLimit(error);
      throw isSlowModel
        ? new DiscoveryContractError('AI_TIMEOUT')
        : new DiscoveryContractError('INTERNAL_ERROR', [], { cause: error });
    }
  };
}
