import { MutationObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { createSessionQueryClient, retireQueryClient } from './session-query-client.ts';

test('keeps the result of a retired session from the page', async () => {
  const client = createSessionQueryClient();
  const { promise: reply, resolve: answer } = Promise.withResolvers<string>();
  const callback = vi.fn();
  const options = { mutationFn: () => reply, onSuccess: callback, onError: callback, onSettled: callback };
  const observer = new MutationObserver(client, options);
  const outcome = observer.mutate(undefined);
  // A screen renders again and hands in new callbacks.
  observer.setOptions({ ...options, onSuccess: () => callback() });

  retireQueryClient(client);
  answer('saved');
  await expect(outcome).rejects.toThrow('Desktop session retired');
  expect(callback).not.toHaveBeenCalled();
});

test('starts nothing for a retired session', async () => {
  const client = createSessionQueryClient();
  const mutationFn = vi.fn(async () => 'saved');
  const observer = new MutationObserver(client, { mutationFn });
  await expect(observer.mutate()).resolves.toBe('saved');
  retireQueryClient(client);
  await expect(observer.mutate()).rejects.toThrow('Desktop session retired');
  expect(mutationFn).toHaveBeenCalledOnce();
});
