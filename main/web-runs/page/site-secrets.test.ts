/*
 * Checks which of a site's own values count as secrets once a page shows them. Each row puts one
 * value in a cookie, the address or the storage, and looks for it in the same page.
 */
import { expect, test } from 'vitest';
import { findShownSecrets } from './site-secrets.ts';

/**
 * Sixteen characters are the fewest that make a token in stored text; one less, and the JSON row
 * would find nothing.
 */
const session = '4f9aK2mQ8xZr7Lw1';
const nothing = { cookies: [], address: [], stored: [] };
const cookie = (value: string, httpOnly = false) => ({ ...nothing, cookies: [{ value, httpOnly }] });

test.each([
  ['a short cookie', cookie('en'), []],
  ['a short cookie that scripts may not read', cookie('en', true), ['en']],
  ['a word', cookie('accepted'), []],
  ['a sentence', cookie('Hello%20from%20the%20harbour'), []],
  ['a session', cookie(session), [session]],
  ['a code', cookie('k3-19xb7'), ['k3-19xb7']],
  ['a part of the site', { ...nothing, address: ['orders', '/home/orders'] }, []],
  ['a key in the address', { ...nothing, address: [session] }, [session]],
  [
    'a token within JSON within JSON',
    { ...nothing, stored: [JSON.stringify({ a: `{"b":"${session}"}` })] },
    [session],
  ],
  ['texts and numbers', { ...nothing, stored: ['{"title":"Hello from the harbour","id":12345678}'] }, []],
])('A page that shows %s hides %3$j', (_, values, secrets) => {
  // The last three pieces would run together into one long token if stored values were compared
  // with the pieces joined without a line break.
  const page = ['en accepted Hello from the harbour, ', 'k3-19xb7', session, '/home/orders 12345678'];
  expect(findShownSecrets(values, page)).toEqual(secrets);
  // A value that is kept but not shown is not reported.
  expect(findShownSecrets(values, ['something else'])).toEqual([]);
});

test('A site may keep as much as a browser takes', () => {
  // Ids reach the sixteen characters of a token from index 1000 on. The value is stored twice, yet
  // its id is expected once.
  const value = JSON.stringify(
    Array.from({ length: 60_000 }, (_, index) => ({ id: `4f9aK2mQ8xZr${index}`, name: 'Harbour' })),
  );
  const start = performance.now();
  expect(findShownSecrets({ ...nothing, stored: [value, value] }, ['4f9aK2mQ8xZr59999 Harbour'])).toEqual([
    '4f9aK2mQ8xZr59999',
  ]);
  expect(performance.now() - start).toBeLessThan(5000);
});
