import type { TcpNetConnectOpts } from 'node:net';
import type { CheckedDestination } from './destination-guard.ts';

/** Long enough for a server at the other end of the world. */
const attemptMs = 2500;

/**
 * How a socket reaches the first address that takes a connection: a name may stand for addresses at which nobody
 * listens. The name is not looked up again.
 */
export const connectTo = ({ hostname, port, addresses }: CheckedDestination): TcpNetConnectOpts => ({
  host: hostname,
  port,
  lookup: (_hostname, _options, callback) => callback(null, addresses),
  autoSelectFamily: true,
  autoSelectFamilyAttemptTimeout: attemptMs,
});
