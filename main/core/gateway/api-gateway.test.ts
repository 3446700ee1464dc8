import type { ServerResponse } from 'node:http';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test, vi } from 'vitest';
import { answer, inMinutes, openSession, sessionRoute, token } from '../auth/signed-in.fixture.ts';
import { readDraftStream, readJson } from './read-api-reply.ts';

const projects = { path: '/api/projects' };
const drafts = { path: '/api/projects/p1/ai-testcase-drafts', method: 'POST' } as const;
const evidence = {
  path: '/api/mobile-automation/artifacts/a1/download?delivery=body',
  responseType: 'arraybuffer',
} as const;

test('passes a request on in the name of the user, and the reply back as it is', async () => {
  const { auth, server } = await openSession();
  server.routes['DELETE /api/designs/bulk-delete'] = (_call, response) => {
    response.setHeader('X-Internal', 'secret');
    answer(response, 409, { conflict: true });
  };
  server.routes['DELETE /api/designs/d1'] = (_call, response) => response.writeHead(204).end();

  const path = '/api/designs/bulk-delete?id=a&id=b&reason=';
  expect(await auth.requestApi({ path, method: 'DELETE', body: { ids: ['a'] } })).toEqual({
    status: 409,
    data: { code: 409, data: { conflict: true } },
    headers: { 'content-type': 'application/json', date: expect.any(String) },
  });
  expect(server.calls[0]).toMatchObject({
    url: path,
    headers: { authorization: `Bearer ${token('a')}` },
    body: '{"ids":["a"]}',
  });
  expect(await auth.requestApi({ path: '/api/designs/d1', method: 'DELETE' })).toMatchObject({ status: 204 });
});

test('a reply belongs to the login that asked for it, not to its token', async () => {
  const { auth, server } = await openSession();
  const { keeper, session } = auth.getCore();
  server.routes['GET /api/projects'] = async (_call, response) => {
    await keeper.refreshSession();
    answer(response, 200, []);
  };
  expect(await auth.requestApi(projects)).toMatchObject({ status: 200 });

  server.routes['GET /api/projects'] = (_call, response) => {
    session.accept({ token: token('c'), expiresAt: inMinutes(60), user: { id: 'u2', email: '', name: '' } });
    answer(response, 200, []);
  };
  await expect(auth.requestApi(projects)).rejects.toThrow('Desktop account changed during request');

  const asked = Promise.withResolvers<void>();
  server.routes['GET /api/projects'] = () => asked.resolve();
  const lost = expect(auth.requestApi(projects)).rejects.toThrow('This operation was aborted');
  await asked.promise;
  await auth.logout();
  await lost;
  await expect(auth.requestApi(projects)).rejects.toThrow('Desktop login required');
});

test('a refused token ends the session and tells the page; one that was renewed meanwhile does neither', async () => {
  const { auth, server, onInvalidated } = await openSession();
  server.routes['GET /api/projects'] = async (_call, response) => {
    await auth.getCore().keeper.refreshSession();
    answer(response, 401, null);
  };
  await expect(auth.requestApi(projects)).rejects.toThrow('Desktop account changed during request');
  expect(onInvalidated).not.toHaveBeenCalled();

  server.routes['GET /api/projects'] = (_call, response) => answer(response, 401, null);
  expect(await auth.requestApi(projects)).toMatchObject({ status: 401, data: { code: 401 } });
  expect(onInvalidated).toHaveBeenCalledTimes(1);
});

test('requests near the end of the session share one renewal', async () => {
  const { auth, server } = await openSession({ expiresAt: inMinutes(4) });
  server.routes['GET /api/projects'] = (_call, response) => answer(response, 200, []);
  await Promise.all([auth.requestApi(projects), auth.requestApi(projects)]);
  expect(server.callsOf(`POST ${sessionRoute}`)).toHaveLength(1);
  expect(server.callsOf('GET /api/projects').map(({ headers }) => headers.authorization)).toEqual([
    `Bearer ${token('b')}`,
    `Bearer ${token('b')}`,
  ]);
});

test('eight requests at a time, each with its own name and cancelled by it', async () => {
  const { auth, server } = await openSession();
  server.routes['GET /api/projects'] = () => {};
  const names = Array.from({ length: 8 }, (_, index) => `request-0000000${index}`);
  const running = names.map((requestId) => auth.requestApi({ ...projects, requestId }));
  const settled = Promise.allSettled(running);
  const ninth = auth.requestApi({ ...projects, requestId: 'request-00000009' });
  await expect(ninth).rejects.toThrow('Too many desktop API requests');
  for (const requestId of [names[0], 'x'.repeat(15)]) {
    const request = auth.requestApi({ ...projects, requestId: requestId ?? '' });
    await expect(request).rejects.toThrow('Invalid or duplicate request ID');
  }
  const own = Array.from({ length: 9 }, () => auth.requestApi(projects));
  server.routes['GET /api/projects'] = (_call, response) => answer(response, 200, []);
  for (const requestId of names) auth.cancelApiRequest(requestId);
  expect((await settled).every(({ status }) => status === 'rejected')).toBe(true);
  expect((await Promise.all(own)).every(({ status }) => status === 200)).toBe(true);
  expect(await auth.requestApi({ ...projects, requestId: names[0] ?? '' })).toMatchObject({ status: 200 });
});

test('the end of a session also ends the wait for a slot', async () => {
  const { auth, server } = await openSession();
  server.routes['GET /api/projects'] = () => {};
  const settled = Promise.allSettled(Array.from({ length: 10 }, () => auth.requestApi(projects)));
  await vi.waitFor(() => expect(server.callsOf('GET /api/projects')).toHaveLength(8));
  auth.endSession();
  expect((await settled).every(({ status }) => status === 'rejected')).toBe(true);
  expect(server.callsOf('GET /api/projects')).toHaveLength(8);
});

test('a reply that unpacks to very many bytes does not fill the memory', async () => {
  const unpacked = new ReadableStream({
    pull: (controller) => controller.enqueue(new Uint8Array(1024 * 1024)),
  });
  await expect(readJson(new Response(unpacked))).rejects.toThrow('Reply exceeds desktop transfer limit');
});

test('a whole project may take half a minute to arrive, a single record ten seconds', async () => {
  const { auth, server } = await openSession();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const answerAfter = (ms: number) => (_call: unknown, response: ServerResponse) => {
    vi.advanceTimersByTime(ms);
    answer(response, 200, {});
  };
  const wholeProject = [
    '/api/testcases/editor-snapshot',
    '/api/projects/p1/mapping-snapshot',
    '/api/projects/p1/design-graph-snapshot',
    '/api/projects/p1/snapshots/s1',
  ];
  for (const path of wholeProject) {
    server.routes[`GET ${path}`] = answerAfter(29_000);
    expect(await auth.requestApi({ path: `${path}?projectId=p1` })).toMatchObject({ status: 200 });
    server.routes[`GET ${path}`] = answerAfter(30_000);
    await expect(auth.requestApi({ path })).rejects.toThrow('time limit');
  }
  server.routes['GET /api/projects'] = answerAfter(10_000);
  await expect(auth.requestApi(projects)).rejects.toThrow('time limit');
});

test('evidence arrives whole or not at all', async () => {
  const { auth, server } = await openSession();
  const send = (headers: Record<string, string | number>, body: Buffer) => {
    server.routes['GET /api/mobile-automation/artifacts/a1/download'] = (_call, response) => {
      response.writeHead(200, headers);
      response.write(body, () => (body.length === 9 ? response.destroy() : response.end()));
    };
  };
  send({ 'Content-Length': 4 }, Buffer.from([0, 255, 10, 0]));
  const { data } = (await auth.requestApi(evidence)) as { data: Uint8Array };
  expect(new Uint8Array(data.buffer)).toEqual(new Uint8Array([0, 255, 10, 0]));
  const compressed = gzipSync('a log');
  send({ 'Content-Encoding': 'gzip', 'Content-Length': compressed.length }, compressed);
  expect(await auth.requestApi(evidence)).toMatchObject({ data: new TextEncoder().encode('a log') });
  send({ 'Content-Length': 10 }, Buffer.alloc(9));
  await expect(auth.requestApi(evidence)).rejects.toThrow('Incomplete evidence body');
  const tooMuch = 50 * 1024 * 1024 + 1;
  send({ 'Content-Length': tooMuch }, Buffer.alloc(1));
  await expect(auth.requestApi(evidence)).rejects.toThrow('Evidence body exceeds desktop transfer limit');
  send({}, Buffer.alloc(tooMuch));
  await expect(auth.requestApi(evidence)).rejects.toThrow('Evidence body exceeds desktop transfer limit');
});

test('a draft is shown while it is written', async () => {
  const { auth, server } = await openSession();
  server.routes['POST /api/projects/p1/ai-testcase-drafts'] = (_call, response) => {
    const bytes = Buffer.from('{"title":"로그인"}\n');
    response.writeHead(200, { 'Content-Type': 'application/x-ndjson' });
    response.write(bytes.subarray(0, 11), () => setImmediate(() => response.end(bytes.subarray(11))));
  };
  const progress: string[] = [];
  const reply = await auth.requestApi(drafts, (text) => progress.push(text));
  expect(reply.data).toBe('{"title":"로그인"}\n');
  expect(progress.at(-1)).toBe(reply.data);
  expect(progress.every((text) => !text.includes('\ufffd'))).toBe(true);
});

test('a long draft in tiny pieces reaches the page in few portions', async () => {
  const pieces = 20_000;
  let left = pieces;
  const body = new ReadableStream<Uint8Array>({
    pull(controller) {
      left -= 1;
      if (left < 0) controller.close();
      else controller.enqueue(Buffer.from('x'.repeat(100)));
    },
  });
  let characters = 0;
  const text = await readDraftStream(new Response(body), (portion) => {
    characters += portion.length;
  });
  expect(text).toHaveLength(pieces * 100);
  // Each piece with all before it would come to 10,000 times the text.
  expect(characters).toBeLessThan(text.length * 1000);
});

test('a failing model answers its page in words; other routes fail', async () => {
  const { auth, server } = await openSession();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const failures = [
    [502, 'api.error.ai.unavailable', 502],
    [404, 'api.error.ai.invalidResponse', 404],
    [200, 'api.error.ai.invalidResponse', 502],
    ['cut off', 'api.error.ai.unavailable', 503],
  ] as const;
  for (const [failure, messageKey, status] of failures) {
    for (const route of ['POST /api/projects/p1/ai-testcase-drafts', 'GET /api/projects']) {
      server.routes[route] = (_call, response) =>
        failure === 'cut off' ? response.destroy() : response.writeHead(failure).end('<html>Bad gateway');
    }
    expect(await auth.requestApi(drafts)).toMatchObject({
      status,
      data: { code: status, data: null, messageKey },
    });
    await expect(auth.requestApi(projects)).rejects.toThrow();
  }
  warn.mockRestore();

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = Promise.withResolvers<void>();
  server.routes['POST /api/projects/p1/ai-testcase-drafts'] = () => asked.resolve();
  const late = auth.requestApi(drafts);
  await asked.promise;
  vi.advanceTimersByTime(130_000);
  expect(await late).toMatchObject({ status: 504, data: { messageKey: 'api.error.ai.timeout' } });
  vi.useRealTimers();
});
