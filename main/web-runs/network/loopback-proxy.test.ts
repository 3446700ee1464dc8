import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import {
  type AddressInfo,
  connect,
  createServer as createTcpServer,
  isIP,
  type Server,
  type Socket,
} from 'node:net';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DestinationGuard } from './destination-guard.ts';
import { startLoopbackProxy } from './loopback-proxy.ts';

async function listen(server: Server): Promise<number> {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/** A proxy to `my_site.test`, whose name resolves to this computer, and what it refused. */
async function startProxy({
  port,
  scheme = 'http',
  assertActive = async () => {},
  addresses = ['127.0.0.1'],
  connectionTimeoutMs,
}: {
  port: number;
  scheme?: string;
  assertActive?: () => Promise<void>;
  addresses?: string[];
  connectionTimeoutMs?: number;
}) {
  // Browsers accept the underscore that no name of a computer may have.
  const origin = `${scheme}://my_site.test:${port}`;
  const environment = {
    schemaVersion: 1 as const,
    id: 'e1',
    version: 1,
    name: 'Site',
    kind: 'STAGING' as const,
    baseUrl: origin,
    allowedOrigins: [origin],
  };
  const localApprovals = [{ origin, addresses }];
  const resolve = vi.fn(async () => addresses.map((address) => ({ address, family: isIP(address) })));
  const policy = new DestinationGuard({ environment, localApprovals }, resolve);
  const denied: string[] = [];
  const broken: string[] = [];
  const proxy = await startLoopbackProxy({
    policy,
    assertActive,
    onDenied: (code) => denied.push(code),
    onBroken: (code) => broken.push(code),
    connectionTimeoutMs,
  });
  onTestFinished(() => proxy.close());
  const authorization = `Basic ${btoa(`${proxy.username}:${proxy.password}`)}`;
  return {
    proxy,
    policy,
    origin,
    denied,
    broken,
    resolve,
    proxyPort: Number(new URL(proxy.server).port),
    authorization,
  };
}

type Proxy = Awaited<ReturnType<typeof startProxy>>;

function ask({ proxyPort, authorization }: Proxy, path: string, headers: Record<string, string> = {}) {
  return request({
    host: '127.0.0.1',
    port: proxyPort,
    path,
    method: 'POST',
    headers: { host: new URL(path).host, 'proxy-authorization': authorization, ...headers },
  });
}

async function fetchThrough(proxy: Proxy, path: string, headers?: Record<string, string>) {
  const [reply] = await once(ask(proxy, path, headers).end('typed'), 'response');
  return { status: reply.statusCode, headers: reply.headers, body: await text(reply) };
}

async function startSite(
  answer: (asked: IncomingMessage, reply: ServerResponse) => void,
  assertActive?: () => Promise<void>,
) {
  return startProxy({ port: await listen(createServer(answer)), assertActive });
}

test('A request reaches its site without what was meant for the proxy', async () => {
  const proxy = await startSite(async (asked, reply) => {
    reply.writeHead(201, { 'set-cookie': ['a=1', 'b=2'], connection: 'x-hop', 'x-hop': '1' });
    reply.end(JSON.stringify([asked.method, asked.url, asked.headers, await text(asked)]));
  });
  const reply = await fetchThrough(proxy, `${proxy.origin}/a?b=c`, {
    connection: 'x-gone',
    'x-gone': '1',
    'x-kept': '1',
  });
  const [method, url, headers, body] = JSON.parse(reply.body);
  expect([reply.status, method, url, body]).toEqual([201, 'POST', '/a?b=c', 'typed']);
  expect(reply.headers).toMatchObject({ 'set-cookie': ['a=1', 'b=2'] });
  expect(reply.headers).not.toHaveProperty('x-hop');
  expect(headers).toMatchObject({ host: new URL(proxy.origin).host, 'x-kept': '1' });
  expect(Object.keys(headers)).not.toContain('proxy-authorization');
  expect(Object.keys(headers)).not.toContain('x-gone');
  expect(proxy.denied).toEqual([]);
});

test('Who does not know the password gets nowhere', async () => {
  const proxy = await startSite((_, reply) => reply.end('reached'));
  for (const wrong of ['', `Basic ${btoa(`other:${proxy.proxy.password}`)}`]) {
    const reply = await fetchThrough(proxy, `${proxy.origin}/`, { 'proxy-authorization': wrong });
    expect(reply).toMatchObject({ status: 407, body: '' });
    expect(reply.headers['proxy-authenticate']).toBe('Basic realm="Vostrel local execution"');
    expect(await tunnel({ ...proxy, authorization: wrong }, 'site.test:443')).toMatch(/^HTTP\/1.1 407 /);
  }
  expect(proxy.denied).toEqual([]);
});

test('What leads elsewhere is refused, with its reason', async () => {
  const proxy = await startSite((_, reply) => reply.end('reached'));
  const { host } = new URL(proxy.origin);
  const refusals: [string, Record<string, string>, string][] = [
    [`https://${host}/`, {}, 'DESTINATION_FORBIDDEN'],
    ['http://elsewhere.test/', {}, 'DESTINATION_FORBIDDEN'],
    [`${proxy.origin}/`, { host: 'elsewhere.test' }, 'PROTOCOL_FORBIDDEN'],
  ];
  for (const [path, headers, code] of refusals) {
    expect(await fetchThrough(proxy, path, headers)).toMatchObject({ status: 403, body: '' });
    expect(proxy.denied.pop()).toBe(code);
  }
});

test('A page may give a request up at any time, and a site that breaks off is told', async () => {
  const waiting = Promise.withResolvers<void>();
  let checks = 0;
  const proxy = await startSite(
    (asked, reply) => {
      if (asked.url === '/slow') return waiting.resolve();
      if (asked.url !== '/broken') return reply.end('complete');
      reply.writeHead(200, { 'content-length': 100 }).write('half', () => reply.destroy());
    },
    async () => {
      checks += 1;
      // The third look comes with the answer.
      if (checks === 3) {
        early.destroy();
        await fetchThrough(proxy, `${proxy.origin}/next`);
      }
    },
  );
  const early = ask(proxy, `${proxy.origin}/early`).end();
  await once(early, 'error');
  const late = ask(proxy, `${proxy.origin}/slow`).end();
  late.on('error', () => {});
  await waiting.promise;
  late.destroy();
  await expect(fetchThrough(proxy, `${proxy.origin}/broken`)).rejects.toThrow('aborted');
  expect([proxy.denied, proxy.broken]).toEqual([[], ['NETWORK_UNAVAILABLE']]);
});

test('A site that is off looks like one, and is no refusal', async () => {
  const server = createServer();
  const port = await listen(server);
  await promisify(server.close.bind(server))();
  const proxy = await startProxy({ port });
  await expect(fetchThrough(proxy, `${proxy.origin}/`)).rejects.toThrow('socket hang up');
  proxy.resolve.mockRejectedValue(new Error('ENOTFOUND'));
  await expect(fetchThrough(proxy, `${proxy.origin}/`)).rejects.toThrow('socket hang up');
  const secure = await startProxy({ port, scheme: 'https' });
  expect(await tunnel(secure, `my_site.test:${port}`)).toBe('');
  const codes = [proxy.denied, proxy.broken, secure.denied, secure.broken];
  expect(codes).toEqual([[], ['NETWORK_UNAVAILABLE', 'DNS_UNAVAILABLE'], [], ['NETWORK_UNAVAILABLE']]);
});

test('A site has to begin its answer in time, and may then take as long as it likes', async () => {
  const site = createServer(({ url }, reply) => {
    if (url === '/events') reply.write('first', () => setTimeout(() => reply.end(' last'), 2000));
  });
  const proxy = await startProxy({ port: await listen(site), connectionTimeoutMs: 1500 });
  expect(await fetchThrough(proxy, `${proxy.origin}/events`)).toMatchObject({ body: 'first last' });
  await expect(fetchThrough(proxy, `${proxy.origin}/never`)).rejects.toThrow('socket hang up');
  expect(proxy.broken).toEqual(['NETWORK_TIMEOUT']);
});

test('A name that gives several addresses leads to the one that listens, and from then on to that first', async () => {
  const port = await listen(createServer((_, reply) => reply.end('reached')));
  const proxy = await startProxy({ port, addresses: ['::1', '127.0.0.1'] });
  const reply = await fetchThrough(proxy, `${proxy.origin}/`);
  expect([reply.body, reply.headers.connection]).toEqual(['reached', 'close']);
  expect(proxy.resolve).toHaveBeenCalledOnce();
  const secure = await startProxy({ port, scheme: 'https', addresses: ['::1', '127.0.0.1'] });
  await tunnel(secure, `my_site.test:${port}`);
  for (const { policy, origin } of [proxy, secure]) {
    const { addresses } = await policy.authorize(origin);
    expect(addresses.map(({ address }) => address)).toEqual(['127.0.0.1', '::1']);
  }
});

/** Asks for a tunnel, says something through it, and returns all that came back. */
async function tunnel({ proxyPort, authorization }: Proxy, target: string): Promise<string> {
  const socket = connect(proxyPort, '127.0.0.1');
  socket.write(
    `CONNECT ${target} HTTP/1.1\r\nHost: ${target}\r\nProxy-Authorization: ${authorization}\r\n\r\nhello`,
  );
  return text(socket);
}

test('A tunnel leads to an allowed HTTPS origin and nowhere else', async () => {
  const heard: string[] = [];
  const port = await listen(
    createTcpServer((socket: Socket) => {
      socket.once('data', (data) => {
        heard.push(String(data));
        socket.end('welcome');
      });
    }),
  );
  const proxy = await startProxy({ port, scheme: 'https' });
  expect(await tunnel(proxy, `my_site.test:${port}`)).toBe(
    'HTTP/1.1 200 Connection Established\r\n\r\nwelcome',
  );
  for (const [target, code] of [
    ['my_site.test:443', 'DESTINATION_FORBIDDEN'],
    ['my_site.test', 'PROTOCOL_FORBIDDEN'],
    [`anna@my_site.test:${port}`, 'PROTOCOL_FORBIDDEN'],
  ] as const) {
    expect(await tunnel(proxy, target)).toBe('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    expect(proxy.denied.pop()).toBe(code);
  }
  expect(heard).toEqual(['hello']);
  expect(await fetchThrough(proxy, `${proxy.origin}/`)).toMatchObject({ status: 403 });
  expect(proxy.denied).toEqual(['PROTOCOL_FORBIDDEN']);
});

test('Nothing that came meanwhile is handed on once the run may not act', async () => {
  let isOver = false;
  const proxy = await startSite(
    (_, reply) => {
      isOver = true;
      reply.end('too late');
    },
    async () => {
      if (isOver) throw new Error('over');
    },
  );
  await expect(fetchThrough(proxy, `${proxy.origin}/`)).rejects.toThrow('socket hang up');
  expect(proxy.denied).toEqual(['NETWORK_UNAVAILABLE']);
  await Promise.all([proxy.proxy.close(), proxy.proxy.close()]);
  await expect(fetchThrough(proxy, `${proxy.origin}/`)).rejects.toThrow('ECONNREFUSED');
});
