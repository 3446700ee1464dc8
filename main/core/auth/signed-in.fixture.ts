/*
 * Gives tests a signed-in `DesktopAuth` that talks to a real HTTP server on this machine and keeps
 * its session in a temporary folder. `startServer` records each request and answers it from a
 * table of routes; `openSession` fills that table with the session routes, stores a record and
 * opens the client on it. Server and folder are cleaned up when the test finishes, so both
 * functions must be called within a running test.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { onTestFinished, vi } from 'vitest';
import { openSecureStore } from '../storage/secure-json-store.ts';
import { openTemporaryFolder } from '../storage/temporary-folder.fixture.ts';
import { DesktopAuth } from './desktop-auth.ts';

type Call = { route: string; url: string; headers: IncomingMessage['headers']; body: string };
type Route = (call: Call, response: ServerResponse) => unknown;

export const sessionRoute = '/api/mobile-automation/auth/desktop-session';
export const binding = '5f0c8e0a-8a3f-4c43-9f3e-6f5f0d0c2b11';
export const user = { id: 'u1', email: 'mina@example.com', name: 'Mina' };
export const token = (digit: string) => `vst_usr_${digit.repeat(64)}`;
/**
 * A negative number gives a time in the past, for a session that has already expired.
 */
export const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();

export function answer(response: ServerResponse, status: number, data: unknown): void {
  response
    .writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' })
    .end(JSON.stringify({ code: status, data }));
}

/** A server on the loopback address that answers the given routes (`GET /api/x`) and keeps what it was asked. */
export async function startServer(routes: Record<string, Route> = {}) {
  const calls: Call[] = [];
  const server = createServer(async (request, response) => {
    const { method, url = '', headers } = request;
    // The query is left out of the key: `/api/x?page=2` asked with GET is found as `GET /api/x`,
    // while `url` keeps the whole text.
    const route = `${method} ${url.split('?')[0]}`;
    const call = { route, url, headers, body: await text(request) };
    calls.push(call);
    // Looked up anew for each request, so a test can change the returned `routes` while the server
    // runs.
    const respond = routes[route];
    if (respond) await respond(call, response);
    else answer(response, 404, null);
  });
  // Port 0 lets the system pick a free one, which can be read only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    server.close();
    // `close` only refuses new connections; a request still waiting for its answer would otherwise
    // keep the server open.
    server.closeAllConnections();
  });
  const callsOf = (route: string) => calls.filter((call) => call.route === route);
  return { origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, routes, calls, callsOf };
}

/** The real session over a real server and file; signed in unless `expiresAt` is `null`. */
export async function openSession({ expiresAt = inMinutes(60) as string | null } = {}) {
  const server = await startServer({
    [`GET ${sessionRoute}`]: (_call, response) => answer(response, 200, { user: { id: user.id } }),
    // Answers token `b` where the stored record has `a`, so a test can tell a renewed session from
    // the first one.
    [`POST ${sessionRoute}`]: (_call, response) =>
      answer(response, 200, { token: token('b'), expiresAt: inMinutes(60), user }),
    [`DELETE ${sessionRoute}`]: (_call, response) => answer(response, 200, null),
  });
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const store = openSecureStore(temporary.folder, 'desktop-session.enc');
  const sessionFile = join(temporary.folder.path, 'desktop-session.enc');
  const record = {
    serverUrl: server.origin,
    token: token('a'),
    session: { userId: user.id, email: user.email, name: user.name, expiresAt },
    nativeSessionBinding: binding,
  };
  // With `null` the store stays empty, but the record is still returned for a test that wants to
  // save it itself.
  if (expiresAt) store.save(record);

  const openBrowser = vi.fn(async (_address: string) => {});
  // Each call makes a fresh client over the same store and browser spy, much like a restart of the
  // app.
  const open = (environmentOrigin?: string) => {
    const auth = new DesktopAuth({ store, openBrowser, environmentOrigin });
    const onInvalidated = vi.fn();
    auth.onSessionInvalidated = onInvalidated;
    return { auth, onInvalidated };
  };
  return {
    server,
    store,
    sessionFile,
    record,
    keychain: temporary.keychain,
    openBrowser,
    open,
    ...open(server.origin),
  };
}
