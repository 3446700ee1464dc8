/*
 * Checks what `SecretRedactor` takes out of a text and when it refuses to give one out. Rows with
 * an empty secret remember nothing, so they show what the telltale patterns catch alone.
 */
import { expect, test } from 'vitest';
import { SecretRedactor } from './secret-redactor.ts';

const redactorOf = (...values: string[]) => {
  const redactor = new SecretRedactor();
  for (const value of values) redactor.remember(value);
  return redactor;
};

// Order shows in the Authorization row: the Bearer pattern first hides `abc.def`, then the
// authorization pattern takes the word `Bearer` itself, which leaves two marks.
test.each([
  ['pass.word', 'a pass.word, passXword', 'a [REDACTED], passXword'],
  ['ö &', '%C3%B6%20%26 or w7YgJg==', '[REDACTED] or [REDACTED]'],
  ['a"b', 'img "a\\"b"', 'img "[REDACTED]"'],
  ['', 'Authorization: Bearer abc.def', 'Authorization: [REDACTED] [REDACTED]'],
  ['', 'bearer <b>', 'bearer <b>'],
  [
    '',
    'api-key=abc APIKEY: d my_password : e',
    'api-key=[REDACTED] APIKEY: [REDACTED] my_password : [REDACTED]',
  ],
  ['', 'is eyJhbGci.eyJzdWIi.c2ln-_ ok', 'is [REDACTED] ok'],
])('With %j remembered, %j becomes %j', (secret, text, redacted) => {
  expect(redactorOf(secret).text(text)).toBe(redacted);
});

// The text has exactly 200,000 characters, the most that is accepted, and 50,000 places where a
// token could begin.
test('No text of a page holds up the application', () => {
  const start = performance.now();
  redactorOf().text('eyJ-'.repeat(50_000));
  expect(performance.now() - start).toBeLessThan(1000);
});

// With `abc` tried first, `abcdef` would leave `def` readable.
test('The longer of two secrets goes first', () => {
  expect(redactorOf('abc', 'abcdef').text('abcdef abc')).toBe('[REDACTED] [REDACTED]');
});

test('What is too much is never let out', () => {
  const redactor = redactorOf('six');
  // The repeated ` six` passes the first length check at 200,000 characters, but grows to 550,000
  // once redacted, so the second check refuses it.
  const refused = [
    () => redactor.remember('a'.repeat(8193)),
    () => redactor.text('a'.repeat(200_001)),
    () => redactor.text(' six'.repeat(50_000)),
    () => Array.from({ length: 1001 }, (_, index) => redactor.remember(`n${index}`)),
  ];
  for (const attempt of refused) expect(attempt).toThrow('OUTPUT_NOT_SAFE');
});

test('What is typed beyond all bounds keeps everything in', () => {
  const redactor = redactorOf('known');
  redactor.rememberTyped('a'.repeat(8193));
  expect(() => redactor.text('a')).toThrow('OUTPUT_NOT_SAFE');
  expect(() => redactor.secrets()).toThrow('OUTPUT_NOT_SAFE');
});
