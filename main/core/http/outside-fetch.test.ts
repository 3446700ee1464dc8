import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../auth/signed-in.fixture.ts';
import { outsideFetch, sendOutsideBy } from './outside-fetch.ts';

/** As the desktop shell: every failure is a plain error of its own. */
const shellFetch: typeof fetch = async (request, options) => {
  const failed = (cause: unknown) => new Error('net::ERR_FAILED', { cause });
  const response = await fetch(request, options).catch((error) => Promise.reject(failed(error)));
  const reader = response.body?.getReader();
  const body = new ReadableStream({
    async pull(controller) {
      const chunk = await reader?.read().catch((error) => Promise.reject(failed(error)));
      if (chunk?.done) controller.close();
      else controller.enqueue(chunk?.value);
    },
  });
  return new Response(body, response);
};

test('what the shell sends fails as `fetch` does', async () => {
  sendOutsideBy(shellFetch);
  onTestFinished(() => sendOutsideBy(fetch));
  const { origin } = await startServer({
    'GET /whole': (_call, response) => response.writeHead(201, { 'X-Kept': 'yes' }).end('whole'),
    'GET /broken': (_call, response) => {
      response.writeHead(200, { 'Content-Length': 10 }).write('half');
      setImmediate(() => response.destroy());
    },
    'GET /endless': (_call, response) => response.writeHead(200).write('half'),
    'GET /silent': () => {},
  });
  const whole = await outsideFetch(`${origin}/whole`);
  expect([whole.status, whole.headers.get('x-kept'), await whole.text()]).toEqual([201, 'yes', 'whole']);
  await expect(outsideFetch('http://127.0.0.1:1/')).rejects.toThrow(TypeError);
  const broken = outsideFetch(`${origin}/broken`).then((response) => response.text());
  await expect(broken).rejects.toThrow(TypeError);

  for (const path of ['silent', 'endless']) {
    const stop = new AbortController();
    const reply = outsideFetch(`${origin}/${path}`, { signal: stop.signal });
    const text = reply.then((response) => {
      setImmediate(() => stop.abort(new Error('Enough')));
      return response.text();
    });
    if (path === 'silent') setTimeout(() => stop.abort(new Error('Enough')), 10);
    await expect(text, path).rejects.toThrow('Enough');
  }
});
