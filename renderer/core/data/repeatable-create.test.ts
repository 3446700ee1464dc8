import { expect, test } from 'vitest';
import { RepeatableCreate } from './repeatable-create.ts';

test('a create keeps its key while the same content is tried again, and gets a new one after that', async () => {
  const creation = new RepeatableCreate();
  const keys: string[] = [];
  const send = (title: string, outcome: 'stored' | 'lost') =>
    creation
      .send({ title }, async ({ idempotencyKey }) => {
        keys.push(idempotencyKey);
        if (outcome === 'lost') throw new Error('No reply');
      })
      .catch(() => {});

  await send('Login', 'lost');
  await send('Login', 'lost');
  await send('Log in', 'lost');
  await send('Log in', 'stored');
  await send('Log in', 'lost');
  creation.forget();
  await send('Log in', 'stored');

  const [first, retry, changed, changedRetry, afterSuccess, afterForgetting] = keys;
  expect(retry).toBe(first);
  expect(changedRetry).toBe(changed);
  expect(new Set([first, changed, afterSuccess, afterForgetting]).size).toBe(4);
});
