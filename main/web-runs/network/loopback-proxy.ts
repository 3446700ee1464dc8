import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import type { IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';
import { promisify } from 'node:util';
import {
  type LocalWebBoundaryCode,
  LocalWebBoundaryError,
} from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { createServer } from '../../core/http/node-http.ts';
import { connectionFailure } from './connection-failure.ts';
import { forwardRequest } from './forward-request.ts';
import { openTunnel } from './open-tunnel.ts';
import type { ProxyTraffic } from './proxy-traffic.ts';

/** The only way from a run's browser to the network. */
export type LoopbackProxy = { server: string; username: string; password: string; close(): Promise<void> };

const username = 'vostrel';
const challenge = 'Basic realm="Vostrel local execution"';

export async function startLoopbackProxy({
  policy,
  assertActive,
  onDenied = () => {},
  onBroken = () => {},
  connectionTimeoutMs = 30_000,
}: Pick<ProxyTraffic, 'policy' | 'assertActive'> & {
  /** Hears of everything that was refused, or failed for an unknown reason. */
  onDenied?: (code: LocalWebBoundaryCode) => void;
  /** Hears of every connection that did not come about or broke, and where it should have led. */
  onBroken?: (code: LocalWebBoundaryCode, address: string) => void;
  connectionTimeoutMs?: number;
}): Promise<LoopbackProxy> {
  const password = randomBytes(32).toString('hex');
  const sockets = new Set<Socket>();
  let closing: Promise<void> | undefined;

  const track = (socket: Socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    // A socket that fails without a listener would end this process.
    socket.on('error', () => socket.destroy());
  };
  const assertOpen = () => {
    if (closing) throw new LocalWebBoundaryError('EXECUTION_ENDED');
  };
  const trafficTo = (address: string): ProxyTraffic => ({
    policy,
    connectionTimeoutMs,
    assertActive: async () => {
      assertOpen();
      await assertActive();
      assertOpen();
    },
    deny: (error) => {
      const failure = connectionFailure(error);
      const code = error instanceof LocalWebBoundaryError ? error.code : 'NETWORK_UNAVAILABLE';
      try {
        if (failure) onBroken(failure, address);
        else onDenied(code);
      } catch {
        // The refusal stands, even if its listener fails.
      }
      return failure !== undefined;
    },
    track,
  });

  const server = createProxyServer(trafficTo, `${username}:${password}`);
  server.on('connection', track);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  if (address === null || typeof address === 'string') throw new LocalWebBoundaryError('PROXY_UNAVAILABLE');
  return {
    server: `http://127.0.0.1:${address.port}`,
    username,
    password,
    close: () => {
      closing ??= promisify(server.close.bind(server))();
      for (const socket of sockets) socket.destroy();
      return closing;
    },
  };
}

function createProxyServer(trafficTo: (address: string) => ProxyTraffic, credentials: string): Server {
  const expected = Buffer.from(`Basic ${Buffer.from(credentials).toString('base64')}`);
  const isAuthenticated = ({ headers }: IncomingMessage) => {
    const given = Buffer.from(headers['proxy-authorization'] ?? '');
    return given.length === expected.length && timingSafeEqual(given, expected);
  };

  return createServer((asked, answer) => {
    // A browser sends a request again if it breaks on a connection that was used before, an order among them.
    answer.shouldKeepAlive = false;
    if (isAuthenticated(asked)) return forwardRequest(trafficTo(asked.url ?? ''), asked, answer);
    answer.writeHead(407, { 'Proxy-Authenticate': challenge }).end();
  })
    .on('connect', (asked, client, head) => {
      if (isAuthenticated(asked)) return openTunnel(trafficTo(`https://${asked.url}`), asked, client, head);
      const status = 'HTTP/1.1 407 Proxy Authentication Required';
      client.end(`${status}\r\nProxy-Authenticate: ${challenge}\r\nConnection: close\r\n\r\n`);
    })
    .on('upgrade', (_, socket) => socket.destroy())
    .on('clientError', (_, socket) => socket.destroy());
}
