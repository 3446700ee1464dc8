import type { ApiMethod } from '../../../shared/contracts/channels/api-proxy.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import type { BoundUserContext } from '../../core/session/bound-user-api.ts';
import { readNoStoreEnvelope } from './read-no-store-envelope.ts';
import { unlessRevoked } from './unless-revoked.ts';

export const CALL_LIMIT_MS = 10_000;

/** Heartbeats and events wait for each other, and several have to fit into the time that a run has. */
export const LIVE_CALL_LIMIT_MS = 4000;

type ServiceCall = {
  method: ApiMethod;
  body?: unknown;
  status?: number;
  signal?: AbortSignal;
  limitMs?: number;
};

export type CallService = (path: string, call: ServiceCall) => Promise<unknown>;

/** Calls the service for the signed-in user; a reply that comes after his session is never used. */
export function createServiceCall({
  signal: session,
  assertIdentity,
  exchange,
}: BoundUserContext): CallService {
  return async (path, { method, body, status = 200, signal: caller, limitMs = CALL_LIMIT_MS }) => {
    assertIdentity();
    const signal = joinSignals(session, caller, timeLimit(limitMs));
    const data = await unlessRevoked(signal, async () =>
      readNoStoreEnvelope(await exchange(path, method, body, signal), signal, status),
    );
    assertIdentity();
    signal.throwIfAborted();
    return data;
  };
}
