import { afterEach, expect, test, vi } from 'vitest';
import type { ApiProxyRequest } from '../../../shared/contracts/channels/api-proxy.ts';
import { resolveFileDeliveryUrl } from './file-delivery.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function answerWith(url: string) {
  const requestApi = vi.fn(async (_request: ApiProxyRequest) => ({
    status: 200,
    headers: {},
    data: { code: 200, data: { url } },
  }));
  vi.stubGlobal('desktopBridge', { requestApi });
  return requestApi;
}
const { signal } = new AbortController();

test('asks once for each reference until its address may have expired', async () => {
  vi.useFakeTimers();
  const requestApi = answerWith('https://files.example/a');
  const reference = '/api/file?key=a%2Fb&variant=thumb';
  await resolveFileDeliveryUrl(reference, signal);
  vi.advanceTimersByTime(8 * 60_000 - 1);
  expect(await resolveFileDeliveryUrl(reference, signal)).toBe('https://files.example/a');
  expect(requestApi).toHaveBeenCalledOnce();
  expect(requestApi.mock.calls[0]?.[0]).toMatchObject({
    method: 'GET',
    path: '/api/file?key=a%2Fb&delivery=url&variant=thumb',
  });
  vi.advanceTimersByTime(1);
  await resolveFileDeliveryUrl(reference, signal);
  expect(requestApi).toHaveBeenCalledTimes(2);
});

test.for([
  ['http://localhost:9000/a', true],
  ['http://files.example/a', false],
  ['file:///etc/passwd', false],
] as const)('judges the address %s', async ([url, isAccepted]) => {
  answerWith(url);
  const delivery = resolveFileDeliveryUrl(`/api/file?key=${encodeURIComponent(url)}`, signal);
  if (isAccepted) expect(await delivery).toBe(url);
  else await expect(delivery).rejects.toThrow('Invalid image delivery URL');
});
