import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { readBounded } from '../../core/http/read-bounded.ts';

const replyBytes = 1024 * 1024;

/** Reads one value from the local automation server. If the server refuses, the value is null. */
export async function fetchAppiumValue(
  url: string,
  { timeoutMs = 2000, signal }: { timeoutMs?: number; signal?: AbortSignal } = {},
): Promise<{ status: number; value: unknown }> {
  const { ok, status, body } = await fetch(url, {
    // Whoever answers with a redirect is no automation server.
    redirect: 'error',
    signal: joinSignals(signal, timeLimit(timeoutMs)),
  });
  if (!ok || !body) {
    await body?.cancel();
    return { status, value: null };
  }
  const bytes = await readBounded(body, replyBytes, unavailable);
  return { status, value: parseReply(bytes.toString()) };
}

function parseReply(text: string): unknown {
  try {
    const reply: unknown = JSON.parse(text);
    if (reply && typeof reply === 'object' && 'value' in reply) return reply.value;
  } catch {}
  throw unavailable();
}

const unavailable = () => new Error('SESSION_STATUS_UNAVAILABLE');
