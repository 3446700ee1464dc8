import { mkdirSync, rmdirSync } from 'node:fs';
import { inspect } from 'node:util';
import { expect, test, vi } from 'vitest';
import { answer, inMinutes, openSession, sessionRoute, token, user } from '../auth/signed-in.fixture.ts';
import { RequestLog } from '../diagnostics/request-log.ts';
import { createJsonExchange } from './json-exchange.ts';

test('a whole session with all its failures tells no secret', async () => {
  const levels = ['log', 'info', 'warn', 'error'] as const;
  const consoleSpies = levels.map((level) => vi.spyOn(console, level).mockImplementation(() => {}));
  const { auth, server, openBrowser, sessionFile } = await openSession({ expiresAt: null });
  const errors: unknown[] = [];
  const secrets = [token('a'), token('b'), `vst_dcode_${'d'.repeat(48)}`];
  const requestLog = new RequestLog();
  const attempt = (work: () => Promise<unknown>) => {
    const noted = () =>
      work().catch((error) => {
        errors.push(error);
        throw error;
      });
    return requestLog.run('START', noted).catch((error) => errors.push(error));
  };

  const login = async () => {
    openBrowser.mockClear();
    const outcome = attempt(() => auth.startLoginFlow());
    await vi.waitFor(() => expect(openBrowser).toHaveBeenCalled());
    const query = new URL(openBrowser.mock.calls[0]?.[0] ?? '').searchParams;
    const callback = new URLSearchParams({ code: secrets[2] ?? '', state: query.get('state') ?? '' });
    const address = `http://127.0.0.1:${query.get('callback_port')}/auth-callback?${callback}`;
    await fetch(address, { redirect: 'manual' });
    await outcome;
  };
  const session = { token: token('a'), expiresAt: inMinutes(4), user };
  const envelope = JSON.stringify({ code: 200, data: session });
  const exchangeRoute = 'POST /api/mobile-automation/auth/desktop-exchange';

  server.routes[exchangeRoute] = (_call, response) => response.end(envelope.slice(0, -5));
  await login();
  server.routes[exchangeRoute] = (_call, response) => response.end(envelope);
  mkdirSync(sessionFile);
  await login();
  rmdirSync(sessionFile);
  expect(errors).toHaveLength(4);
  await login();
  expect(auth.getLocalIdentity()).not.toBeNull();
  secrets.push(...server.callsOf(exchangeRoute).map(({ body }) => JSON.parse(body).codeVerifier));

  const { createBoundUserApi } = auth.getCore();
  const { exchange } = createBoundUserApi(
    (context) => ({ exchange: createJsonExchange(context) }),
    new AbortController().signal,
  );
  const requests = [
    () => auth.requestApi({ path: '/api/projects' }),
    () => auth.requestApi({ path: '/api/projects/p1/ai-testcase-analysis', method: 'POST' }),
    () => auth.getSession(),
    () => exchange('/api/projects', 'GET'),
  ];
  for (const renewal of [envelope.slice(0, 60), envelope.replaceAll('_usr_a', '_usr_b')]) {
    server.routes[`POST ${sessionRoute}`] = (_call, response) => response.end(renewal);
    for (const request of requests) await attempt(request);
  }
  server.routes['GET /api/projects'] = (_call, response) => response.destroy();
  server.routes[`DELETE ${sessionRoute}`] = (_call, response) => answer(response, 500, null);
  for (const request of [...requests, () => auth.logout(), ...requests]) await attempt(request);

  const lines = consoleSpies.flatMap((spy) => spy.mock.calls);
  const told = inspect([errors, lines, requestLog.snapshot()], {
    depth: 20,
    maxStringLength: null,
    showHidden: true,
  });
  expect(errors.length).toBeGreaterThan(10);
  expect(secrets.every((secret) => secret.length > 40)).toBe(true);
  for (const secret of secrets) expect(told).not.toContain(secret.slice(0, 30));
  for (const spy of consoleSpies) spy.mockRestore();
});
