import { redacted, redactText } from './redact-text.ts';

const deepest = 4;
const longestList = 20;
const mostEntries = 50;

const secretNames =
  /access.?key|api.?key|private.?key|connection.?string|authorization|cookie|credential|dsn|email|password|secret|session|signature|token|webhook/i;
const payloadNames =
  /^(?:(?:raw)?(?:request|response)?(?:body|payload|headers)(?:text|json|html|data|fields)?|(?:request|response)data|formdata|formfields)$/i;

export function isSensitiveLogKey(key: string): boolean {
  return secretNames.test(key) || payloadNames.test(key.replace(/[^A-Za-z0-9]/g, ''));
}

/** Reduces a value to what may be logged: nothing secret, nothing endless. `met` holds the objects seen so far. */
export function sanitizeLogValue(value: unknown, key: string, depth: number, met: Set<object>): unknown {
  if (isSensitiveLogKey(key)) return redacted;
  if (value === null || value === undefined) return null;
  if (typeof value === 'string') return redactText(value);
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  if (typeof value === 'bigint') return value.toString();
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? String(value) : value.toISOString();
  if (value instanceof URL) return redactText(value.origin + value.pathname);
  if (depth >= deepest) return '[MAX_DEPTH]';
  if (typeof value !== 'object') return redactText(String(value));
  if (met.has(value)) return '[CIRCULAR]';
  met.add(value);
  if (Array.isArray(value)) {
    return value.slice(0, longestList).map((item) => sanitizeLogValue(item, key, depth + 1, met));
  }
  const entries = Object.entries(value).slice(0, mostEntries);
  return Object.fromEntries(
    entries.map(([name, entry]) => [redactText(name), sanitizeLogValue(entry, name, depth + 1, met)]),
  );
}
