import { beforeEach, expect, test } from 'vitest';
import {
  readWebGenerationPointer,
  removeWebGenerationPointer,
  type WebGenerationPointer,
  webGenerationPointerKey,
  writeWebGenerationPointer,
} from './web-generation-pointer.ts';

const now = Date.now();
const scope = {
  ...{ serverUrl: 'https://vostrel.example', userId: 'u1' },
  ...{ projectId: 'p1', recordId: 'r1', testCaseId: 't1' },
};
const pointer: WebGenerationPointer = {
  ...{ schemaVersion: 1, scope, environmentId: 'e1', generationId: null, cancelRequested: false },
  ...{ idempotencyKey: '3f0c8f5e-6f0e-4e0b-9d7e-0c4f3f1f2a10', createdAt: new Date(now).toISOString() },
};
const key = webGenerationPointerKey(scope);
const storage = sessionStorage;
const read = (at = now) => readWebGenerationPointer(storage, scope, at);
beforeEach(() => storage.clear());

test.for<[name: string, ms: number, isRead: boolean]>([
  ['a day', 24 * 3_600_000, true],
  ['more than a day', 24 * 3_600_000 + 1, false],
  ['not quite yet', -59_000, true],
  ['from the future', -61_000, false],
])('a pointer that is %s old', ([, age, isRead]) => {
  writeWebGenerationPointer(storage, pointer);
  expect(read(now + age)).toEqual(isRead ? pointer : null);
  expect(storage.length).toBe(isRead ? 1 : 0);
});

test('nothing but a pointer of this very scope is read, and only its own generation removes it', () => {
  const text = JSON.stringify(pointer);
  const foreign = JSON.stringify({ ...pointer, scope: { ...scope, userId: 'u2' } });
  for (const unread of [foreign, '{', text.padEnd(8193)]) {
    storage.setItem(key, unread);
    expect(read()).toBeNull();
    expect(storage.getItem(key)).toBe(unread);
  }
  storage.setItem(key, text.padEnd(8192));
  expect(read()).toEqual(pointer);
  removeWebGenerationPointer(storage, scope, crypto.randomUUID());
  expect(storage.length).toBe(1);
  expect(writeWebGenerationPointer(storage, { ...pointer, environmentId: '' })).toBe(false);
});
