import type { IncomingHttpHeaders } from 'node:http';

const hopByHop = new Set([
  'connection',
  'proxy-connection',
  'proxy-authorization',
  'proxy-authenticate',
  'keep-alive',
  'upgrade',
  'te',
  'trailer',
  'transfer-encoding',
]);

/** Leaves out what concerns one connection only, the proxy's password among it. */
export function stripHopByHopHeaders(headers: IncomingHttpHeaders): IncomingHttpHeaders {
  const listed = (headers.connection ?? '').split(',').map((name) => name.trim().toLowerCase());
  return Object.fromEntries(
    Object.entries(headers).filter(([name]) => !hopByHop.has(name) && !listed.includes(name)),
  );
}
