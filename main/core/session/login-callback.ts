import type { IncomingMessage, Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { product } from '../../../shared/product.ts';
import { createServer } from '../http/node-http.ts';
import { isOwnConnection } from '../http/tcp-sockets.ts';

const loginCode = new RegExp(`^${product.tokenPrefix}_dcode_[0-9a-f]{48}$`);

type LoginCallback = {
  state: string;
  /** Where the browser goes afterwards. */
  resultPage: (result: 'success' | 'error') => string;
  /** Called for the first valid callback alone; its outcome chooses the result page. */
  onCode: (code: string, port: number) => Promise<void>;
};

/** Waits on the loopback address for the system browser to bring back the one-time code. */
export function createLoginCallbackServer({ state, resultPage, onCode }: LoginCallback): Server {
  let isTaken = false;

  const server = createServer(async (request, response) => {
    response.setHeader('Connection', 'close');
    const port = listeningPort(server);
    if (port === undefined) {
      response.writeHead(503).end();
      return;
    }
    // Other users of this computer can read on the browser's command line what the code has to come with.
    const query = isOwnConnection(request.socket) ? readCallbackQuery(request, port) : undefined;
    const code = query?.get('code') ?? '';
    if (!query) {
      response.writeHead(404).end();
    } else if (query.get('state') !== state || !loginCode.test(code)) {
      response.writeHead(400).end();
    } else if (isTaken) {
      response.writeHead(409).end();
    } else {
      isTaken = true;
      const result = await onCode(code, port).then(
        () => 'success' as const,
        () => 'error' as const,
      );
      response
        .writeHead(303, {
          Location: resultPage(result),
          'Cache-Control': 'no-store',
          'Referrer-Policy': 'no-referrer',
        })
        .end();
    }
  });
  return server;
}

export function listeningPort(server: Server): number | undefined {
  return (server.address() as AddressInfo | null)?.port;
}

/** Pages of other sites can reach this port too, so only the exact address counts. */
function readCallbackQuery({ method, headers, url = '' }: IncomingMessage, port: number) {
  const origin = `127.0.0.1:${port}`;
  const address = URL.parse(url, `http://${origin}`);
  const isCallback = method === 'GET' && headers.host === origin && address?.pathname === '/auth-callback';
  return isCallback ? address.searchParams : undefined;
}
