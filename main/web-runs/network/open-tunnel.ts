import type { IncomingMessage } from 'node:http';
import { connect, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { connectTo } from './connect-to.ts';
import type { ProxyTraffic } from './proxy-traffic.ts';

const tunnelTarget = /^(?:[A-Za-z0-9._-]+|\[[0-9A-Fa-f:]+\]):\d{1,5}$/;

/** Connects a client with the HTTPS server that it asked for, at the address that was checked. */
export async function openTunnel(
  traffic: ProxyTraffic,
  { url: target = '' }: IncomingMessage,
  client: Duplex,
  head: Buffer,
): Promise<void> {
  const { policy, assertActive, deny } = traffic;
  try {
    await assertActive();
    if (!tunnelTarget.test(target)) throw new LocalWebBoundaryError('PROTOCOL_FORBIDDEN');
    const destination = await policy.authorize(`https://${target}`);
    await assertActive();
    if (client.destroyed) return;
    const upstream = connect(connectTo(destination));
    upstream.on('connect', () => policy.noteReached(destination, upstream.remoteAddress));
    join(traffic, upstream, client, head);
  } catch (error) {
    if (deny(error)) client.destroy();
    else if (!client.destroyed) client.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
  }
}

function join(
  { assertActive, deny, track, connectionTimeoutMs }: ProxyTraffic,
  upstream: Socket,
  client: Duplex,
  head: Buffer,
): void {
  track(upstream);
  const timer = setTimeout(
    () => upstream.destroy(new LocalWebBoundaryError('NETWORK_TIMEOUT')),
    connectionTimeoutMs,
  );
  upstream.on('connect', async () => {
    clearTimeout(timer);
    try {
      await assertActive();
      if (client.destroyed) return;
      client.write('HTTP/1.1 200 Connection Established\r\n\r\n');
      upstream.write(head);
      upstream.pipe(client).pipe(upstream);
    } catch (error) {
      deny(error);
      upstream.destroy();
      client.destroy();
    }
  });
  upstream.on('error', (error) => {
    // A server that has said its last word resets what the client still sends.
    if (!client.destroyed && !upstream.readableEnded) deny(error);
    client.destroy();
  });
  upstream.on('close', () => clearTimeout(timer));
  client.on('close', () => upstream.destroy());
}
