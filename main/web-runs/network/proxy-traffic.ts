import type { Socket } from 'node:net';
import type { DestinationGuard } from './destination-guard.ts';

/** What each connection through the proxy asks, and whom it tells. */
export type ProxyTraffic = {
  policy: Pick<DestinationGuard, 'authorize' | 'noteReached'>;
  /** Fails once the run may not act any more. What waited asks again before it moves bytes. */
  assertActive: () => Promise<void>;
  /**
   * Returns whether a connection has failed, which the page shall see as such, and not a refusal. A client that went
   * away by itself is neither: pages give up requests all the time.
   */
  deny: (error: unknown) => boolean;
  /** Has the socket closed with the proxy. */
  track: (socket: Socket) => void;
  connectionTimeoutMs: number;
};
