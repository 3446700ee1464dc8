import { createHash } from 'node:crypto';
import { request } from 'node:http';
import { expect, test, vi } from 'vitest';
import { answer, inMinutes, openSession, sessionRoute, token, user } from '../auth/signed-in.fixture.ts';
import { LoginFlow } from './login-flow.ts';

const exchangeRoute = 'POST /api/mobile-automation/auth/desktop-exchange';
const code = `vst_dcode_${'c'.repeat(48)}`;

async function startLogin() {
  const session = await openSession({ expiresAt: null });
  session.server.routes[exchangeRoute] = (_call, response) =>
    answer(response, 200, { token: token('a'), expiresAt: inMinutes(60), user });
  const outcome = session.auth.startLoginFlow().then(
    (signedIn) => signedIn.userId,
    (error: Error) => error.message,
  );
  await vi.waitFor(() => expect(session.openBrowser).toHaveBeenCalled());
  const page = new URL(session.openBrowser.mock.calls[0]?.[0] ?? '');
  const port = Number(page.searchParams.get('callback_port'));
  const state = page.searchParams.get('state') ?? '';

  /** What the browser does when the server sends it back. */
  const bringBack = (query: Record<string, string> = { state, code }, options = {}) =>
    new Promise<{ status?: number | undefined; location?: string | undefined }>((resolve, reject) => {
      const path = `/auth-callback?${new URLSearchParams(query)}`;
      request({ host: '127.0.0.1', port, path, ...options }, (response) => {
        response.resume();
        resolve({ status: response.statusCode, location: response.headers.location });
      })
        .on('error', reject)
        .end();
    });
  return { ...session, outcome, page, port, state, bringBack };
}

test('signs in with the first valid callback alone', async () => {
  const { server, store, outcome, page, port, state, bringBack } = await startLogin();
  const refused = [
    [404, { state, code }, { headers: { host: `localhost:${port}` } }],
    [404, { state, code }, { method: 'POST' }],
    [404, {}, { path: '//' }],
    [400, { state: 'x', code }],
    [400, { state, code: code.slice(1) }],
    [400, { state, code: code.toUpperCase() }],
    [400, { state, code: `${code}c` }],
  ] as const;
  for (const [status, query, options] of refused) {
    expect(await bringBack(query, options)).toMatchObject({ status });
  }

  const held = Promise.withResolvers<void>();
  const exchange = server.routes[exchangeRoute];
  server.routes[exchangeRoute] = async (call, response) => {
    await held.promise;
    exchange?.(call, response);
  };
  const first = bringBack();
  await vi.waitFor(() => expect(server.callsOf(exchangeRoute)).toHaveLength(1));
  expect(await bringBack()).toMatchObject({ status: 409 });
  expect(await bringBack({ state: 'x', code })).toMatchObject({ status: 400 });
  held.resolve();

  expect(await first).toEqual({ status: 303, location: `${server.origin}/desktop-auth?result=success` });
  expect(await outcome).toBe(user.id);
  expect(store.load()).toMatchObject({ serverUrl: server.origin, token: token('a') });

  const proof = JSON.parse(server.callsOf(exchangeRoute)[0]?.body ?? '');
  expect(proof).toEqual({ code, codeVerifier: expect.any(String), state, callbackPort: port });
  const challenge = createHash('sha256').update(proof.codeVerifier).digest('base64url');
  expect([...page.searchParams]).toEqual([
    ['code_challenge', challenge],
    ['state', state],
    ['callback_port', String(port)],
  ]);
});

test('looking for a session does not disturb a login', async () => {
  const { auth, outcome, bringBack } = await startLogin();
  expect(await auth.getSession()).toBeNull();
  await bringBack();
  expect(await outcome).toBe(user.id);
});

test('a login that ends during the exchange sends the browser to the error page and stores nothing', async () => {
  for (const end of ['logout', 'cancelLogin'] as const) {
    const { auth, server, store, outcome, bringBack } = await startLogin();
    server.routes[exchangeRoute] = () => auth[end]();
    expect(await bringBack()).toEqual({
      status: 303,
      location: `${server.origin}/desktop-auth?result=error`,
    });
    expect(await outcome).toBe('DESKTOP_LOGIN_CANCELLED');
    expect(store.hasValue()).toBe(false);
  }
});

test('a refused code fails the login, and the next one may begin', async () => {
  const { auth, server, outcome, bringBack, port } = await startLogin();
  await expect(auth.startLoginFlow()).rejects.toThrow('Desktop login is already in progress');
  server.routes[exchangeRoute] = (_call, response) => answer(response, 400, null);
  expect(await bringBack()).toMatchObject({ location: `${server.origin}/desktop-auth?result=error` });
  expect(await outcome).toBe('Desktop login failed or was cancelled');
  await expect(bringBack()).rejects.toMatchObject({ code: 'ECONNREFUSED', port });

  const next = auth.startLoginFlow();
  auth.cancelLogin();
  await expect(next).rejects.toThrow('DESKTOP_LOGIN_CANCELLED');
});

test('a login that cannot be stored says what refuses it', async () => {
  const { store, outcome, bringBack } = await startLogin();
  vi.spyOn(store, 'save').mockImplementation(() => {
    throw Object.assign(new Error('EROFS: read-only file system'), { code: 'EROFS' });
  });
  expect(await bringBack()).toMatchObject({ location: expect.stringContaining('result=error') });
  expect(await outcome).toContain('EROFS');
});

test('a login ends without a callback, a browser or a keychain', async () => {
  const { auth, openBrowser, keychain } = await openSession({ expiresAt: null });
  const impatient = new LoginFlow(auth.getCore().session, openBrowser, 0);
  await expect(impatient.start()).rejects.toThrow('DESKTOP_LOGIN_TIMED_OUT');
  openBrowser.mockRejectedValueOnce(new Error('no browser'));
  await expect(auth.startLoginFlow()).rejects.toThrow('DESKTOP_LOGIN_BROWSER_FAILED');
  keychain.isUnlocked = false;
  await expect(auth.startLoginFlow()).rejects.toThrow('Secure OS credential storage is unavailable');
});

test('nobody signs in over somebody', async () => {
  const { auth, server } = await openSession();
  await expect(auth.startLoginFlow()).rejects.toThrow('Log out before starting another login');
  await expect(auth.setServerUrl('https://other.example')).rejects.toThrow(
    'Log out before changing the server',
  );
  await auth.logout();
  expect(server.callsOf(`DELETE ${sessionRoute}`)[0]?.headers.authorization).toBe(`Bearer ${token('a')}`);
  await auth.setServerUrl('https://Other.example:443/');
  expect(auth.getServerUrl()).toBe('https://other.example');
});
