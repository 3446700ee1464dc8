import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiProxyReply, ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { desktopApiClient } from './api-client.ts';
import { advanceRequestEpoch } from './request-epoch.ts';
import { isCancelled } from './request-failure.ts';
import { onSessionExpired } from './session-expired-event.ts';

type Sent = { request: ApiProxyRequest; answer: (reply?: Partial<ApiProxyReply>) => void };

let sent: Sent[];
let cancelled: string[];

beforeEach(() => {
  sent = [];
  cancelled = [];
  vi.restoreAllMocks();
  vi.stubGlobal('desktopBridge', {
    requestApi: (request) =>
      new Promise((resolve) => {
        const answer = (reply = {}) => resolve({ status: 200, data: null, headers: {}, ...reply });
        sent.push({ request, answer });
      }),
    cancelApiRequest: async (requestId) => {
      cancelled.push(requestId);
      throw new Error('nothing to cancel');
    },
  } satisfies Partial<DesktopBridge>);
});

const settle = () => new Promise((resolve) => setTimeout(resolve));
const paths = () => sent.map(({ request }) => request.path);
const get = (path: string, signal?: AbortSignal) => desktopApiClient({ method: 'GET', path, signal });
/** Asks for /api/1 and so on; each promise gives the failure, or undefined. */
const askFor = (count: number, signal?: AbortSignal) =>
  Array.from({ length: count }, (_, index) =>
    get(`/${index + 1}`, signal).then(
      () => undefined,
      (error: unknown) => error,
    ),
  );
const answerAll = async () => {
  for (let answered = 0; answered < sent.length; answered += 1) {
    sent[answered]?.answer();
    await settle();
  }
};

test('keeps six requests in the main process and sends the others in the order they came', async () => {
  const leaving = new AbortController();
  const first = askFor(6);
  const [left] = askFor(1, leaving.signal);
  const last = [get('/8'), get('/9')];
  await settle();
  expect(sent).toHaveLength(6);

  leaving.abort();
  expect(isCancelled(await left)).toBe(true);
  await answerAll();
  await Promise.all([...first, ...last]);
  expect(paths().slice(6)).toEqual(['/api/8', '/api/9']);
  expect(cancelled).toEqual([]);
});

test('cancels a sent request once and drops its answer', async () => {
  const leaving = new AbortController();
  const [request] = askFor(1, leaving.signal);
  await settle();
  leaving.abort();
  advanceRequestEpoch();
  sent[0]?.answer();
  expect(isCancelled(await request)).toBe(true);
  expect(cancelled).toEqual([sent[0]?.request.requestId]);
});

test('ends everything under way when the session changes', async () => {
  const requests = askFor(8);
  await settle();
  advanceRequestEpoch();
  await answerAll();
  expect((await Promise.all(requests)).every(isCancelled)).toBe(true);
  expect(sent).toHaveLength(6);
  expect(cancelled).toHaveLength(6);
});

test('fails what waited while the computer went offline, and frees its place', async () => {
  const requests = askFor(7);
  await settle();
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await answerAll();
  expect(await requests[6]).toMatchObject({ status: 0, data: { messageKey: 'api.error.networkOffline' } });

  onLine.mockReturnValue(true);
  const next = askFor(6);
  await settle();
  expect(sent).toHaveLength(12);
  await answerAll();
  await Promise.all(next);
});

test('tells the page once that the session has expired', async () => {
  const expired = vi.fn();
  const stop = onSessionExpired(expired);
  const [request] = askFor(1);
  await settle();
  sent[0]?.answer({ status: 401 });
  expect(isCancelled(await request)).toBe(true);
  expect(expired).toHaveBeenCalledOnce();
  stop();
});

test.for([404, 503])('fails with the answer of a %i', async (status) => {
  const data = { code: status, messageKey: 'api.error.default' };
  const [request] = askFor(1);
  await settle();
  sent[0]?.answer({ status, data });
  expect(await request).toMatchObject({ status, data });
});

test('writes paths as the gateway wants them and hands the body over as a value', async () => {
  const query = { id: ['a', 'b c'], search: '', page: undefined };
  void desktopApiClient({ method: 'DELETE', path: '/designs/bulk-delete', query, body: { ids: [1] } });
  await settle();
  expect(sent[0]?.request).toMatchObject({
    method: 'DELETE',
    path: '/api/designs/bulk-delete?id=a&id=b+c&search=',
    body: { ids: [1] },
    responseType: 'json',
  });
  await answerAll();
});
