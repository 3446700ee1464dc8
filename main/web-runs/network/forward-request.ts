import type { ClientRequest, IncomingMessage, ServerResponse } from 'node:http';
import { pipeline } from 'node:stream';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { request } from '../../core/http/node-http.ts';
import { connectTo } from './connect-to.ts';
import { stripHopByHopHeaders } from './proxy-headers.ts';
import type { ProxyTraffic } from './proxy-traffic.ts';

/** Carries a plain HTTP request to the address that was checked. */
export async function forwardRequest(
  traffic: ProxyTraffic,
  asked: IncomingMessage,
  answer: ServerResponse,
): Promise<void> {
  try {
    const upstream = await openUpstream(traffic, asked, answer);
    if (upstream) connect(traffic, upstream, asked, answer);
  } catch (error) {
    if (traffic.deny(error)) answer.destroy();
    else answer.writeHead(403).end();
  }
}

async function openUpstream(
  { policy, assertActive, track, connectionTimeoutMs }: ProxyTraffic,
  { url: target = '', method, headers }: IncomingMessage,
  answer: ServerResponse,
): Promise<ClientRequest | undefined> {
  await assertActive();
  if (headers.upgrade !== undefined) throw new LocalWebBoundaryError('PROTOCOL_FORBIDDEN');
  const destination = await policy.authorize(target);
  const { url } = destination;
  if (url.protocol !== 'http:' || headers.host !== url.host) {
    throw new LocalWebBoundaryError('PROTOCOL_FORBIDDEN');
  }
  await assertActive();
  if (answer.destroyed) return undefined;
  const upstream = request({
    ...connectTo(destination),
    agent: false,
    method,
    path: url.pathname + url.search,
    headers: { ...stripHopByHopHeaders(headers), host: url.host },
    timeout: connectionTimeoutMs,
  });
  return upstream.on('socket', (socket) => {
    track(socket);
    socket.on('connect', () => policy.noteReached(destination, socket.remoteAddress));
  });
}

function connect(
  { assertActive, deny }: ProxyTraffic,
  upstream: ClientRequest,
  asked: IncomingMessage,
  answer: ServerResponse,
): void {
  const denyUnlessGone = (error: unknown) => {
    if (!answer.destroyed) deny(error);
  };
  upstream.on('timeout', () => upstream.destroy(new LocalWebBoundaryError('NETWORK_TIMEOUT')));
  upstream.on('error', (error) => {
    denyUnlessGone(error);
    // Half an answer must not look like a whole one.
    answer.destroy();
  });
  upstream.on('response', async (reply) => {
    try {
      await assertActive();
      if (answer.destroyed) return;
      // Streams of events may be silent for hours.
      upstream.setTimeout(0);
      answer.writeHead(reply.statusCode ?? 502, stripHopByHopHeaders(reply.headers));
      reply.on('error', denyUnlessGone);
      pipeline(reply, answer, () => {});
    } catch (error) {
      deny(error);
      reply.destroy();
      answer.destroy();
    }
  });
  answer.on('close', () => upstream.destroy());
  asked.pipe(upstream);
}
