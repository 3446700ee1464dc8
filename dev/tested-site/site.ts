import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import {
  deskPage,
  deskPass,
  foundPage,
  isDeskAccount,
  pierPage,
  planPage,
  reportedPage,
  reportPage,
  signInPage,
  startPage,
} from './counter.ts';
import { page } from './page.ts';
import { pickupPage } from './pickup.ts';
import { unrulyIndex, unrulyPage } from './unruly-pages.ts';

export type TestedSite = {
  origin: string;
  /** A second address, which belongs to somebody else as far as any browser knows. */
  elsewhere: string;
  /** What reached the second address, and sockets that were opened on the first. */
  strays: string[];
  stop(): Promise<void>;
};

type Reply = string | { status: number; headers: Record<string, string>; body?: string };

const to = (location: string, cookie?: string): Reply => ({
  status: 303,
  headers: { location, ...(cookie && { 'set-cookie': `${cookie}; Path=/; HttpOnly; SameSite=Strict` }) },
});

/** A small site for web tests to run on: a counter for lost things, and pages that behave as no page should. */
export async function startTestedSite({ port }: { port?: number | undefined } = {}): Promise<TestedSite> {
  const strays: string[] = [];
  const other = createServer((request, response) => {
    strays.push(`${request.method} ${request.url}`);
    response.end(page('Somebody else', '<p>You were not meant to come here.</p>'));
  });
  const elsewhere = await listen(other);

  const site = createServer(async (request, response) => {
    const form = new URLSearchParams(await text(request));
    send(
      response,
      replyTo(request, form, elsewhere) ?? { status: 404, headers: {}, body: page('Nothing here', '') },
    );
  });
  const sockets: Duplex[] = [];
  site.on('upgrade', ({ headers, url }, socket) => {
    strays.push(`socket ${url}`);
    sockets.push(socket);
    const key = `${headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
    const accept = createHash('sha1').update(key).digest('base64');
    const lines = ['HTTP/1.1 101 Switching Protocols', 'Upgrade: websocket', 'Connection: Upgrade'];
    socket.on('error', () => socket.destroy());
    socket.write(`${[...lines, `Sec-WebSocket-Accept: ${accept}`].join('\r\n')}\r\n\r\n`);
  });
  const origin = await listen(site, port);
  return {
    origin,
    elsewhere,
    strays,
    async stop() {
      for (const socket of sockets) socket.destroy();
      await Promise.all([site, other].map(close));
    },
  };
}

function replyTo(request: IncomingMessage, form: URLSearchParams, elsewhere: string): Reply | undefined {
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://site');
  const isSignedIn = request.headers.cookie?.includes(deskPass);
  switch (`${request.method} ${pathname}`) {
    case 'GET /':
      return startPage();
    case 'GET /report':
      return reportPage();
    case 'POST /report':
      return reportedPage(form);
    case 'GET /recaptcha/api2/anchor':
      return '<body style="font: 11px system-ui; text-align: center">Protected by a captcha';
    case 'GET /found':
      return foundPage(searchParams.get('search'));
    case 'GET /pier':
      return pierPage();
    case 'GET /pier/plan':
      return planPage();
    case 'GET /pickup':
    case 'GET /pickup/done':
      return pickupPage();
    case 'GET /desk':
      return isSignedIn ? deskPage() : signInPage();
    case 'POST /desk':
      return isDeskAccount(form) ? to('/desk', deskPass) : signInPage(true);
    case 'POST /desk/leave':
      return to('/desk', 'desk=');
    case 'GET /unruly':
      return unrulyIndex();
    case 'GET /away':
      return to(`${elsewhere}/redirect`);
    case 'GET /worker.js':
      return { status: 200, headers: { 'content-type': 'text/javascript' }, body: 'onfetch = () => {}' };
    case 'GET /timetable.csv':
      return {
        status: 200,
        headers: { 'content-disposition': 'attachment' },
        body: 'ship,leaves\nStarling,15:00',
      };
    default:
      return unrulyPage(/^\/unruly\/(\w+)$/.exec(pathname)?.[1] ?? '', elsewhere);
  }
}

function send(response: ServerResponse, reply: Reply): void {
  const { status, headers, body } =
    typeof reply === 'string' ? { status: 200, headers: {}, body: reply } : reply;
  response.writeHead(status, { 'content-type': 'text/html', 'cache-control': 'no-store', ...headers });
  response.end(body);
}

async function listen(server: Server, port = 0): Promise<string> {
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

async function close(server: Server): Promise<void> {
  const closed = once(server, 'close');
  server.close();
  server.closeAllConnections();
  await closed;
}
