/*
 * Checks that the Korean, English and Japanese texts have the same keys and no faults, by
 * flattening each nested copy into a map from path to text.
 */
import { expect, test } from 'vitest';
import { textFaults } from '../../../../../shared/catalogs/text-faults.fixture.ts';
import { BILLING_COPY } from './billing-copy.ts';
import { PRICING_COPY } from './pricing-copy.ts';

/** Each text under the path to it. */
function textsIn(copy: unknown, path = ''): [string, string][] {
  if (typeof copy === 'string') return [[path, copy]];
  if (typeof copy !== 'object' || copy === null) return [];
  // A text 'x' at key b within group a comes out as the pair '/a/b' and 'x'.
  return Object.entries(copy).flatMap(([key, part]) => textsIn(part, `${path}/${key}`));
}

test.for([
  ['billing', BILLING_COPY],
  ['pricing', PRICING_COPY],
] as const)('the %s texts stand in every language', ([, copy]) => {
  const [ko, en, ja] = [copy.ko, copy.en, copy.ja].map((texts) => Object.fromEntries(textsIn(texts)));
  // Arrays are compared in order, so the keys must also follow each other in the same order.
  expect(Object.keys(en ?? {})).toEqual(Object.keys(ko ?? {}));
  expect(Object.keys(ja ?? {})).toEqual(Object.keys(ko ?? {}));
  // Gathers the faults of all paths first, so that one failing run names them together.
  const faults = Object.keys(ko ?? {}).flatMap((path) =>
    textFaults({ ko: ko?.[path] ?? '', en: en?.[path] ?? '', ja: ja?.[path] ?? '' }).map(
      (fault) => `${path}: ${fault}`,
    ),
  );
  expect(faults).toEqual([]);
});
