import { QueryClient } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { RequestFailure } from '../../transport/request-failure.ts';
import { storeOnce } from './store-once.ts';

test('after a lost answer a write goes out again as it first was, and as it is now once that was refused', async () => {
  const client = new QueryClient();
  const send = vi.fn<(known: { version: number }) => Promise<string>>();
  const find = vi.fn(async () => undefined);
  const attempt = (version: number) =>
    storeOnce(client, { name: ['result'], known: { version }, find, send }).catch(() => 'failed');

  send.mockRejectedValueOnce(new Error('No answer'));
  await attempt(1);
  expect(find).not.toHaveBeenCalled();
  send.mockRejectedValueOnce(new RequestFailure('Stale', { status: 409, data: {} }));
  await attempt(2);
  send.mockResolvedValueOnce('stored');
  expect(await attempt(3)).toBe('stored');
  expect(send.mock.calls).toEqual([[{ version: 1 }], [{ version: 1 }], [{ version: 3 }]]);
  expect(find).toHaveBeenCalledTimes(1);
});
