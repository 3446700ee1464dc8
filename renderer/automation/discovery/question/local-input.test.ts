/*
 * Checks `isFitting` against blank, multi-line, overlong and email values.
 */
import { expect, test } from 'vitest';
import { isFitting } from './local-input.ts';

const field = { id: 'field-0', label: '', type: 'text', required: true } as const;

// Each row holds a field, a value and the expected verdict; 1000 and 1001 characters mark both
// sides of the limit.
test.for([
  [field, ' ', false],
  [field, ' a ', true],
  [{ ...field, required: false }, '', true],
  [field, 'a\nb', false],
  [field, 'a'.repeat(1000), true],
  [field, 'a'.repeat(1001), false],
  [{ ...field, type: 'email' }, 'seoyeon', false],
  [{ ...field, type: 'email' }, 'seoyeon@example.com', true],
] as const)('%o takes %j: %s', ([asked, value, isTaken]) => {
  expect(isFitting(asked, value)).toBe(isTaken);
});
