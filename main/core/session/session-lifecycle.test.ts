import { mkdirSync, rmSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { expect, test, vi } from 'vitest';
import {
  answer,
  binding,
  inMinutes,
  openSession,
  sessionRoute,
  token,
  user,
} from '../auth/signed-in.fixture.ts';

test('a locked keychain hides the session and costs nothing', async () => {
  const { open, store, keychain, server } = await openSession();
  keychain.isUnlocked = false;
  const { auth, onInvalidated } = open();
  expect(await auth.getSession()).toBeNull();
  expect(auth.getLocalIdentity()).toBeNull();
  await expect(auth.requestApi({ path: '/api/projects' })).rejects.toThrow('Desktop login required');
  expect([store.hasValue(), onInvalidated.mock.calls.length]).toEqual([true, 0]);

  keychain.isUnlocked = true;
  expect(await auth.getSession()).toMatchObject({ userId: user.id });
  expect(auth.getServerUrl()).toBe(server.origin);
});

test('a stored session that is not valid here ends once', async () => {
  const { open, store, record, server } = await openSession();
  const invalid = [
    { ...record, serverUrl: 'https://other.example' },
    { ...record, token: token('A') },
    { ...record, session: { ...record.session, expiresAt: inMinutes(-1) } },
    { ...record, session: { ...record.session, expiresAt: 'soon' } },
    { ...record, nativeSessionBinding: binding.toUpperCase() },
  ];
  for (const value of invalid) {
    store.save(value);
    const { auth, onInvalidated } = open(server.origin);
    expect(await auth.getSession()).toBeNull();
    expect(await auth.getSession()).toBeNull();
    expect([store.hasValue(), onInvalidated.mock.calls.length]).toEqual([false, 1]);
  }
  expect(server.calls).toEqual([]);

  const { nativeSessionBinding: _, ...older } = record;
  store.save(older);
  expect(open(server.origin).auth.getLocalIdentity()).toEqual({ userId: user.id, serverUrl: server.origin });
  expect(store.load()).toEqual({
    ...older,
    nativeSessionBinding: expect.stringMatching(/^[0-9a-f-]{36}$/),
    acceptedAt: expect.any(String),
  });
});

test('only a refused token ends a session', async () => {
  const { auth, server, store, onInvalidated } = await openSession();
  server.routes[`GET ${sessionRoute}`] = (_call, response) => answer(response, 503, null);
  await expect(auth.getSession()).rejects.toThrow('Desktop session verification unavailable');
  server.routes[`GET ${sessionRoute}`] = (_call, response) => answer(response, 200, { user: { id: 'u2' } });
  expect(await auth.getSession()).toBeNull();
  for (const page of ['<html>Sign in to this network</html>', 'x'.repeat(2 * 1024 * 1024)]) {
    server.routes[`GET ${sessionRoute}`] = (_call, response) => response.end(page);
    await expect(auth.getSession()).rejects.toThrow();
  }
  server.routes[`GET ${sessionRoute}`] = (_call, response) =>
    response.writeHead(401, { 'Content-Type': 'text/html' }).end('<html>401 Unauthorized</html>');
  await expect(auth.getSession()).rejects.toThrow();
  expect([store.hasValue(), onInvalidated.mock.calls.length]).toEqual([true, 0]);

  server.routes[`GET ${sessionRoute}`] = (_call, response) => answer(response, 401, null);
  expect(await auth.getSession()).toBeNull();
  expect([store.hasValue(), onInvalidated.mock.calls.length]).toEqual([false, 1]);
});

test('a renewal is shared, keeps the login and outlives refusals of the older token', async () => {
  const { auth, server, store } = await openSession({ expiresAt: inMinutes(4) });
  const { keeper } = auth.getCore();
  server.routes[`GET ${sessionRoute}`] = async (_call, response) => {
    await Promise.all([keeper.refreshSession(), keeper.refreshSession()]);
    answer(response, 401, null);
  };
  const refuse = server.routes[`GET ${sessionRoute}`];
  server.routes[`GET ${sessionRoute}`] = async (call, response) => {
    if (call.headers.authorization === `Bearer ${token('b')}`)
      answer(response, 200, { user: { id: user.id } });
    else await refuse?.(call, response);
  };
  expect(await auth.getSession()).toMatchObject({ userId: user.id });
  expect(server.callsOf(`POST ${sessionRoute}`)).toHaveLength(1);
  expect(store.load()).toMatchObject({ token: token('b'), nativeSessionBinding: binding });

  server.routes[`GET ${sessionRoute}`] = async (_call, response) => {
    await keeper.refreshSession();
    answer(response, 200, { user: { id: user.id } });
  };
  expect(await auth.getSession()).toMatchObject({ userId: user.id });
});

test('from half of its life on a token is renewed early, which may fail without harm', async () => {
  const halfOver = async (renew: (call: unknown, response: ServerResponse) => void) => {
    const { open, server, store, record } = await openSession();
    store.save({ ...record, acceptedAt: inMinutes(-61) });
    server.routes[`POST ${sessionRoute}`] = renew;
    const { auth, onInvalidated } = open(server.origin);
    const ask = async () => expect(await auth.getSession()).toMatchObject({ userId: user.id });
    await ask();
    await vi.waitFor(() => expect(server.callsOf(`POST ${sessionRoute}`)).not.toEqual([]));
    await auth.getCore().keeper.refreshSession({ isEarly: true });
    return { ask, onInvalidated, server, store };
  };
  const renewed = (response: ServerResponse) =>
    answer(response, 200, { token: token('b'), expiresAt: inMinutes(120), user });

  for (const status of [401, 403, 409, 500]) {
    const refused = await halfOver((_call, response) => answer(response, status, null));
    const { length } = refused.server.callsOf(`POST ${sessionRoute}`);
    await refused.ask();
    expect(refused.server.callsOf(`POST ${sessionRoute}`)).toHaveLength(length);
    expect([refused.store.load(), refused.onInvalidated.mock.calls]).toMatchObject([
      { token: token('a') },
      [],
    ]);
  }

  let isLost = true;
  const lost = await halfOver((_call, response) => {
    if (isLost) response.destroy();
    else renewed(response);
    isLost = false;
  });
  expect(lost.store.load()).toMatchObject({ token: token('b'), nativeSessionBinding: binding });
});

test('a renewal that cannot be written to disk keeps the user signed in', async () => {
  const { auth, server, sessionFile } = await openSession({ expiresAt: inMinutes(4) });
  server.routes['GET /api/projects'] = (_call, response) => answer(response, 200, []);
  expect(auth.getLocalIdentity()).not.toBeNull();
  rmSync(sessionFile);
  mkdirSync(sessionFile);
  expect(await auth.requestApi({ path: '/api/projects' })).toMatchObject({ status: 200 });
  expect(server.callsOf('GET /api/projects')[0]?.headers.authorization).toBe(`Bearer ${token('b')}`);
});

test('a logout that cannot reach the server still ends the session here', async () => {
  const { auth, server, store, onInvalidated } = await openSession();
  server.routes[`DELETE ${sessionRoute}`] = (_call, response) => response.destroy();
  await expect(auth.logout()).rejects.toThrow('fetch failed');
  expect([store.hasValue(), onInvalidated.mock.calls.length]).toEqual([false, 0]);
  expect(await auth.getSession()).toBeNull();
  expect(onInvalidated).toHaveBeenCalledTimes(1);
});

test('a session that cannot be removed from the disk is revoked all the same, and the user told', async () => {
  const { auth, server, store, onInvalidated } = await openSession();
  vi.spyOn(store, 'clear').mockImplementation(() => {
    throw new Error('EROFS');
  });
  await expect(auth.logout()).rejects.toThrow('EROFS');
  expect(server.callsOf(`DELETE ${sessionRoute}`)).toHaveLength(1);
  expect(auth.getLocalIdentity()).toBeNull();

  const refused = await openSession({ expiresAt: inMinutes(-1) });
  vi.spyOn(refused.store, 'clear').mockImplementation(() => {
    throw new Error('EROFS');
  });
  expect(await refused.auth.getSession()).toBeNull();
  expect(refused.onInvalidated).toHaveBeenCalledOnce();
  expect(onInvalidated).not.toHaveBeenCalled();
});

test('a logout during a renewal revokes the token that the renewal brings', async () => {
  const { auth, server } = await openSession({ expiresAt: inMinutes(4) });
  const renewal = Promise.withResolvers<void>();
  server.routes[`POST ${sessionRoute}`] = async (_call, response) => {
    await renewal.promise;
    answer(response, 200, { token: token('b'), expiresAt: inMinutes(60), user });
  };
  void auth.getCore().keeper.refreshSession();
  await vi.waitFor(() => expect(server.callsOf(`POST ${sessionRoute}`)).toHaveLength(1));
  const logout = auth.logout();
  expect(auth.getLocalIdentity()).toBeNull();
  renewal.resolve();
  await logout;
  expect(server.callsOf(`DELETE ${sessionRoute}`)[0]?.headers.authorization).toBe(`Bearer ${token('b')}`);
});

test('whoever asks who is signed in hears of a logout at once, however slow the server is', async () => {
  const { auth, server } = await openSession();
  server.routes[`GET ${sessionRoute}`] = () => {};
  const answer = auth.getSession();
  await vi.waitFor(() => expect(server.callsOf(`GET ${sessionRoute}`)).toHaveLength(1));
  auth.endSession();
  expect(await answer).toBeNull();
});
