import type { z } from 'zod';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { ScopeId } from '../../../shared/contracts/primitives.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { raceAbort } from '../../core/cancellation/race-abort.ts';
import { diagnosticFetch } from '../../core/diagnostics/diagnostic-fetch.ts';
import { ownReply } from '../../core/http/own-reply.ts';
import { readEnvelope } from '../../core/http/read-envelope.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import { isServiceFault } from '../run/passing-refusal.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';

/** Who drives a run, and what carries the calls. */
export type RunCaller = {
  credential: Pick<ExecutionCredential, 'serverUrl' | 'token'>;
  runId: string;
  transport?: Transport | undefined;
  /**
   * Whether a call comes again, word for word, until the service answers and past a fault of its own. Who ends a run,
   * makes its results or recovers it repeats his calls himself.
   */
  sendsAgain?: boolean;
};

type Limits = {
  timeoutMs?: number;
  maxRequestBytes?: number;
  maxReplyBytes?: number;
  /** What a status means here, whatever the reply says. */
  refusals?: Partial<Record<number, DiscoveryErrorCode>>;
};

/** Sends a call about a run in the agent's name. */
export async function sendToRun(
  { credential, runId, transport = diagnosticFetch }: RunCaller,
  path: string,
  text: string,
  signal: AbortSignal,
): Promise<Response> {
  ensure(ScopeId.safeParse(runId).success, 'INPUT_INVALID');
  const address = `${credential.serverUrl}/api/mobile-automation/agents/discovery-runs/${runId}/${path}`;
  const response = await transport(address, {
    method: 'POST',
    headers: { Authorization: `Bearer ${credential.token}`, 'Content-Type': 'application/json' },
    body: text,
    redirect: 'error',
    signal,
  });
  return ownReply(response);
}

/**
 * Calls the service about a run and opens its reply. Refusals have the service's code; a call that was cut off
 * fails as the network or the signal says, so that the caller can tell what ended it.
 */
export async function callRun(
  caller: RunCaller,
  path: string,
  body: unknown,
  signal: AbortSignal,
  {
    timeoutMs = 15_000,
    maxRequestBytes = Number.POSITIVE_INFINITY,
    maxReplyBytes = 16_384,
    refusals = {},
  }: Limits = {},
): Promise<{ status: number; data: unknown }> {
  const text = JSON.stringify(body);
  ensure(Buffer.byteLength(text) <= maxRequestBytes, 'PAYLOAD_TOO_LARGE');
  const ask = async () => {
    const limited = joinSignals(signal, timeLimit(timeoutMs));
    limited.throwIfAborted();
    const response = await sendToRun(caller, path, text, limited);
    const refusal = refusals[response.status];
    if (!refusal) return raceAbort(limited, () => readEnvelope(response, maxReplyBytes));
    await response.body?.cancel();
    throw new DiscoveryContractError(refusal);
  };
  return caller.sendsAgain ? sendPastBusy(signal, ask, isServiceFault) : ask();
}

/** As `callRun`, for the calls whose success is a 200 with one kind of record. */
export async function postToRun<Schema extends z.ZodType>(
  caller: RunCaller,
  path: string,
  body: unknown,
  schema: Schema,
  signal: AbortSignal,
  limits?: Limits,
): Promise<z.output<Schema>> {
  const { status, data } = await callRun(caller, path, body, signal, limits);
  ensure(status === 200, 'PROTOCOL_UNSUPPORTED');
  return parseOrFail(schema, data, 'PROTOCOL_UNSUPPORTED');
}
