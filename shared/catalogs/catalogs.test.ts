/*
 * Checks the merged catalogs by running textFaults over each entry, so a missing or mismatched
 * translation fails the test.
 */
import { expect, test } from 'vitest';
import { catalogs } from './catalogs.ts';
import { textFaults } from './text-faults.fixture.ts';

/** The sentence it belongs to ends without it in English. */
const emptyOnPurpose = 'auth.termsSuffix: en is empty';

test('every text stands in Korean, English and Japanese, alike in placeholders and lines', () => {
  const faults = Object.entries(catalogs).flatMap(([key, texts]) =>
    textFaults(texts).map((fault) => `${key}: ${fault}`),
  );
  // Comparing the whole list with an empty one makes a failure print all faults with their keys at
  // once. The exception is matched by its full text, so any other fault of that key still counts.
  expect(faults.filter((fault) => fault !== emptyOnPurpose)).toEqual([]);
});
