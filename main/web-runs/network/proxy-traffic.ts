import type { Socket } from 'node:net';
import type { DestinationGuard } from './destination-guard.ts';

/** What each connection through the proxy asks, and whom it tells. */
export type ProxyTraffic = {
  policy: Pick<DestinationGuard, 'authorize'>;
  /** Fails once the run may not act any more. What waited asks again before it moves bytes. */
  assertActive: () => Promise<void>;
  /** A client that went away by itself is no refusal: pages give up requests all the time. */
  deny: (error: unknown) => void;
  /** Has the socket closed with the proxy. */
  track: (socket: Socket) => void;
  connectionTimeoutMs: number;
};
