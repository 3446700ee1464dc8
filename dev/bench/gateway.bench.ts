/*
 * Measures what `DesktopAuth` adds to a request. A local server gives the same prepared bodies to
 * both ways, and `compare` lets them take turns so that both meet the same conditions. The store
 * is a fixed record in memory, so the gateway starts out signed in to that server. A small reply
 * is judged by the extra milliseconds, a large one by the ratio.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { DesktopAuth } from '../../main/core/auth/desktop-auth.ts';
import type { SecureJsonStore } from '../../main/core/storage/secure-json-store.ts';
import { compare, type Figure, timed } from './figure.ts';
import { fiveMegabytes } from './large-reply.ts';

/**
 * Turned into text once, so that the server spends no time on it during a round. The keys are the
 * exact paths that `times` asks for.
 */
const bodies: Record<string, string> = {
  '/api/users/me': JSON.stringify({ code: 200, data: { id: 'u1', name: 'Mina' } }),
  '/api/projects': fiveMegabytes,
};

/** A request through the gateway against the same one sent straight from Node.js. */
export async function measure(): Promise<Figure[]> {
  const server = createServer(({ url = '' }, response) => {
    response.writeHead(200, { 'content-type': 'application/json' }).end(bodies[url]);
  });
  // Port 0 lets the system pick a free one, which is only known once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const headers = { authorization: `Bearer ${token}` };
  const auth = new DesktopAuth({
    store: signedInTo(origin),
    openBrowser: async () => {},
    environmentOrigin: origin,
  });
  // Gives the shortest time through the gateway first, then the shortest direct one.
  const times = (path: string, rounds: number) =>
    compare(
      rounds,
      () => timed(() => auth.requestApi({ path })),
      () => timed(async () => (await fetch(origin + path, { headers })).json()),
    );
  // The result is dropped: these rounds only warm up the connections and the code on both ways.
  await times('/api/users/me', 50);
  const [smallThrough, smallStraight] = await times('/api/users/me', 300);
  const [largeThrough, largeStraight] = await times('/api/projects', 15);
  // `fetch` keeps its connections open for reuse, and an open one would keep the server from
  // closing.
  server.closeAllConnections();
  server.close();
  return [
    {
      name: 'Small request through the gateway, more than a direct one',
      value: smallThrough - smallStraight,
      limit: 1,
      unit: 'ms',
    },
    {
      name: '5 MB through the gateway against a direct request',
      value: largeThrough / largeStraight,
      limit: 1.5,
      unit: 'times',
    },
  ];
}

/**
 * `measure` may use this although it stands further down, as it only runs once the module has
 * loaded.
 */
const token = `vst_usr_${'a'.repeat(64)}`;

function signedInTo(serverUrl: string): SecureJsonStore {
  const expiresAt = new Date(Date.now() + 3_600_000).toISOString();
  const session = { userId: 'u1', email: 'mina@example.com', name: 'Mina', expiresAt };
  const nativeSessionBinding = '5f0c8e0a-8a3f-4c43-9f3e-6f5f0d0c2b11';
  const record = { serverUrl, token, session, nativeSessionBinding };
  return {
    available: () => true,
    hasValue: () => true,
    load: () => record,
    // Goes through the caller's form as a real record would, while the methods that write do
    // nothing, so the record stays the same in every round.
    read: (form) => form.parse(record),
    save: () => {},
    remove: () => {},
    clear: () => {},
  };
}
