/*
 * Follows a handle from its creation to its end: it outlives renewals of the token, but not a
 * logout, a refused token, a cancelling caller or the expiry of the session. Once ended it stays
 * ended, even if somebody signs in afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  answer,
  binding,
  inMinutes,
  openSession,
  sessionRoute,
  token,
  user,
} from '../auth/signed-in.fixture.ts';
import type { AgentRequestHeaders } from '../http/fetch-api.ts';

const forever = new AbortController().signal;

async function openHandle(options = {}, signal = forever, agentHeaders?: () => AgentRequestHeaders) {
  const session = await openSession(options);
  session.server.routes['GET /api/x'] = (_call, response) => answer(response, 200, null);
  const { createBoundUserApi, keeper } = session.auth.getCore();
  // The factory hands out a copy of the context itself, so the tests can call exchange and watch
  // the signal directly.
  const handle = createBoundUserApi((context) => ({ ...context }), signal, agentHeaders);
  const ask = async () => (await handle.exchange('/api/x', 'GET')).status;
  return { ...session, handle, ask, keeper };
}

afterEach(() => {
  vi.useRealTimers();
});

test('acts for the user through renewals of his token', async () => {
  const agent = { agentToken: 'a', targetProof: 'p', executionToken: '' };
  const { handle, ask, server, keeper } = await openHandle({ expiresAt: inMinutes(4) }, forever, () => agent);
  expect(handle.identity).toEqual({ userId: user.id, serverUrl: server.origin });
  // Renews the token while the request is still open, so the answer arrives under a newer token
  // than the one it was sent with.
  server.routes['GET /api/x'] = async (_call, response) => {
    await keeper.refreshSession();
    answer(response, 200, null);
  };
  expect(await ask()).toBe(200);
  expect(server.callsOf(`POST ${sessionRoute}`)).toHaveLength(2);
  const { headers } = server.callsOf('GET /api/x')[0] ?? {};
  expect(headers).toMatchObject({
    authorization: `Bearer ${token('b')}`,
    'x-vostrel-agent-token': 'a',
    'x-vostrel-target-proof': 'p',
  });
  expect(headers).not.toHaveProperty('x-vostrel-run-proof');
  expect(handle.sessionBinding).toBe(binding);
});

test('ends with the login and never acts for the next one', async () => {
  const { auth, server, handle, ask } = await openHandle();
  const asked = Promise.withResolvers<void>();
  // Reports that the request has arrived but never answers it, so the logout is sure to meet it in
  // flight.
  server.routes['GET /api/x'] = () => asked.resolve();
  const lost = expect(ask()).rejects.toThrow('This operation was aborted');
  await asked.promise;
  await auth.logout();
  await lost;
  // The same user signs in again, and the old handle still refuses.
  auth.getCore().session.accept({ token: token('c'), expiresAt: inMinutes(60), user });
  expect(handle.signal.aborted).toBe(true);
  await expect(ask()).rejects.toThrow('SESSION_EXPIRED');
});

test('a refused token, a caller who cancels and a missing session end a handle', async () => {
  const refused = await openHandle();
  refused.server.routes['GET /api/x'] = (_call, response) => answer(response, 401, null);
  await expect(refused.ask()).rejects.toThrow('SESSION_EXPIRED');
  expect(refused.onInvalidated).toHaveBeenCalledTimes(1);
  // The 401 ended the login itself, not just this handle, so a new one can't be made either.
  expect(() => refused.auth.getCore().createBoundUserApi(() => ({}), forever)).toThrow('SESSION_EXPIRED');

  const cancelled = await openHandle({}, AbortSignal.abort());
  await expect(cancelled.ask()).rejects.toThrow('SESSION_EXPIRED');
  // An ended handle must leave no listener behind on the session.
  expect(cancelled.auth.getCore().session.acceptedListeners.size).toBe(0);
});

test('ends on time even when the clock is set back', async () => {
  const { handle, auth } = await openHandle({ expiresAt: inMinutes(60) });
  // This handle was made under the real clock; the one under test has to be made after the timers
  // are faked.
  handle.dispose();
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout'] });
  const { signal } = auth.getCore().createBoundUserApi(() => ({}), forever);
  // Measured by the date, the session would now last 5 hours longer. It must still end after 60
  // minutes of elapsed time: alive at 59, aborted one minute later.
  vi.setSystemTime(Date.now() - 5 * 60 * 60_000);
  vi.advanceTimersByTime(59 * 60_000);
  expect(signal.aborted).toBe(false);
  vi.advanceTimersByTime(60_000);
  expect(signal.aborted).toBe(true);
});
