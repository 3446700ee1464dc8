/*
 * Checks the queue with three operations: one that stays pending until released, one that throws
 * and one that records its turn.
 */
import { expect, test } from 'vitest';
import { createOperationQueue } from './operation-queue.ts';

test('runs one operation at a time, in order, and goes on after a failure', async () => {
  const enqueue = createOperationQueue();
  const events: string[] = [];
  const slow = Promise.withResolvers<string>();
  const first = enqueue(() => slow.promise);
  const second = enqueue(() => {
    events.push('second');
    throw new Error('refused');
  });
  const third = enqueue(async () => events.push('third'));

  // One microtask turn is enough for a queue that does not wait to start the second operation.
  await Promise.resolve();
  expect(events).toEqual([]);
  slow.resolve('first');
  expect(await first).toBe('first');
  await expect(second).rejects.toThrow('refused');
  await third;
  expect(events).toEqual(['second', 'third']);
});
