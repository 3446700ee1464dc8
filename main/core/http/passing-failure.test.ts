import { expect, test } from 'vitest';
import { isBrokenConnection } from './passing-failure.ts';

test('a slip in our own code is no broken connection', async () => {
  const refused: unknown = await fetch('http://127.0.0.1:2').catch((error) => error);
  const slip = new TypeError("Cannot read properties of undefined (reading 'id')");
  expect([refused, slip].map(isBrokenConnection)).toEqual([true, false]);
});
