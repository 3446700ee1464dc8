/*
 * Checks the schemas that bring tag names and tag filters into one form before they are used, and
 * the input that each refuses.
 */
import { expect, test } from 'vitest';
import { designTagFilterSchema } from './design-tag-filter.ts';
import { designTagNameSchema } from './tags.ts';

// The sign '㎢' becomes the three characters 'km2' under NFKC, so 14 of them look short as typed
// but make 42, above the limit of 40.
test('tag names are stored in their plain form and hold no white space', () => {
  expect(designTagNameSchema.parse('Ｌｏｇｉｎ')).toBe('Login');
  for (const name of ['', ' a', 'a b', 'a\tb', '\u0000', 'x'.repeat(41), '㎢'.repeat(14)]) {
    expect(designTagNameSchema.safeParse(name).success, JSON.stringify(name)).toBe(false);
  }
});

// Ids come out trimmed and sorted, so the order of picking makes no difference. A repeated id and
// a list of 21 are refused, not shortened.
test('filters with the same tags are the same filter', () => {
  const filter = designTagFilterSchema.parse({ tagIds: ['b', ' a'], search: '  x ' });
  expect(filter).toEqual({ tagIds: ['a', 'b'], tagMatch: 'ANY', search: 'x' });
  for (const tagIds of [['a', 'a'], Array.from({ length: 21 }, (_, index) => `${index}`)]) {
    expect(designTagFilterSchema.safeParse({ tagIds }).success).toBe(false);
  }
});
