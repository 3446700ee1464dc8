import type { ServerResponse } from 'node:http';
import { expect, test } from 'vitest';
import { answer, openSession } from '../auth/signed-in.fixture.ts';
import { createJsonExchange, type JsonExchangeOptions } from './json-exchange.ts';

const probe = '/api/projects/p1/app-discovery/model-probes';

async function openExchange(options?: JsonExchangeOptions) {
  const { auth, server } = await openSession();
  const { exchange, dispose } = auth
    .getCore()
    .createBoundUserApi(
      (context) => ({ exchange: createJsonExchange(context, options) }),
      new AbortController().signal,
    );
  const call = (path = '/api/x', signal?: AbortSignal) =>
    exchange(path, 'POST', {}, signal).then(
      ({ status, data }) => [status, data],
      ({ code, paths }) => (paths?.length ? [code, paths] : code),
    );
  return { server, call, dispose };
}

const refusal = (code: number, error: string) => ({
  code,
  data: null,
  messageKey: 'api.error.x',
  error: { code: error, retryable: false, nextAction: 'STOP', correlationId: 'c', retryAfterMs: null },
});
const json = (status: number, body: unknown) => (response: ServerResponse) =>
  response.writeHead(status).end(JSON.stringify(body));

test('opens the envelope of a reply, or says what is wrong with it', async () => {
  const { server, call } = await openExchange();
  const replies: [unknown, (response: ServerResponse) => unknown][] = [
    [[202, { a: 1 }], json(202, { code: 202, data: { a: 1 } })],
    [[200, 'x'.repeat(16_362)], (response) => answer(response, 200, 'x'.repeat(16_362))],
    ['PAYLOAD_TOO_LARGE', (response) => answer(response, 200, 'x'.repeat(16_363))],
    ['PROTOCOL_UNSUPPORTED', json(201, { code: 200, data: null })],
    ['PROTOCOL_UNSUPPORTED', json(200, { code: 200 })],
    ['PROTOCOL_UNSUPPORTED', json(200, { code: 200, data: null, more: 1 })],
    ['PROTOCOL_UNSUPPORTED', (response) => response.end('<html>')],
    ['PROTOCOL_UNSUPPORTED', (response) => response.writeHead(204).end()],
    ['INTERNAL_ERROR', json(502, { code: 502 })],
    ['INTERNAL_ERROR', (response) => response.writeHead(502).end('<html>')],
    ['INTERNAL_ERROR', (response) => response.writeHead(403, { 'Content-Type': 'text/html' }).end('<html>')],
    ['FORBIDDEN', json(403, refusal(403, 'QUOTA_EXCEEDED'))],
    ['VERSION_CONFLICT', json(409, refusal(409, 'VERSION_CONFLICT'))],
    [
      ['INPUT_INVALID', ['name']],
      json(422, { ...refusal(422, 'INPUT_INVALID'), fieldErrors: { name: 'x' } }),
    ],
    ['PROTOCOL_UNSUPPORTED', json(409, refusal(422, 'VERSION_CONFLICT'))],
    ['INTERNAL_ERROR', (response) => response.destroy()],
    ['SESSION_EXPIRED', json(401, {})],
  ];
  for (const [expected, reply] of replies) {
    server.routes['POST /api/x'] = (_call, response) => reply(response);
    expect(await call()).toEqual(expected);
  }
});

test('a model that answers late is told from every other delay', async () => {
  const { server, call, dispose } = await openExchange({ timeoutMs: 20 });
  server.routes['POST /api/x'] = () => {};
  server.routes[`POST ${probe}`] = (_call, response) => response.writeHead(200).write('{');
  expect([await call(), await call(probe)]).toEqual(['INTERNAL_ERROR', 'AI_TIMEOUT']);
  expect(await call(probe, AbortSignal.abort())).toBe('INTERNAL_ERROR');
  dispose();
  expect(await call()).toBe('SESSION_EXPIRED');
  await expect(openExchange({ timeoutMs: 75_001 })).rejects.toThrow('INPUT_INVALID');
});
