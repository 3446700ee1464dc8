import { afterEach, expect, test, vi } from 'vitest';
import { desktopApiClient } from './desktop-api-client.ts';
import { resolveFileDeliveryUrl } from './file-delivery.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const answerWith = (url: string) =>
  vi.spyOn(desktopApiClient, 'get').mockResolvedValue({ data: { code: 200, data: { url } } });
const { signal } = new AbortController();

test('asks once for each reference until its address may have expired', async () => {
  vi.useFakeTimers();
  const get = answerWith('https://files.example/a');
  const reference = '/api/file?key=a%2Fb&variant=thumb';
  await resolveFileDeliveryUrl(reference, signal);
  vi.advanceTimersByTime(8 * 60_000 - 1);
  expect(await resolveFileDeliveryUrl(reference, signal)).toBe('https://files.example/a');
  expect(get).toHaveBeenCalledOnce();
  expect(get.mock.calls[0]).toMatchObject([
    '/file',
    { params: { key: 'a/b', delivery: 'url', variant: 'thumb' } },
  ]);
  vi.advanceTimersByTime(1);
  await resolveFileDeliveryUrl(reference, signal);
  expect(get).toHaveBeenCalledTimes(2);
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
