/*
 * Compares the keys that the guide's steps use with those in the catalogue, which the compiler
 * can't do because the step builders cast their keys.
 */
import { expect, test } from 'vitest';
import { catalogs } from '../../../../shared/catalogs/catalogs.ts';
import { type GuideBlock, REAL_DEVICE_GUIDE_STEPS } from './real-device-guide-steps.ts';

/**
 * Trouble blocks nest, so their keys are gathered recursively.
 */
const keysOf = (block: GuideBlock): string[] => {
  if ('key' in block) return [block.key];
  return 'keys' in block ? block.keys : [block.title, ...block.blocks.flatMap(keysOf)];
};

test('the guide says every text that was written for its steps, and no other', () => {
  const steps = Object.values(REAL_DEVICE_GUIDE_STEPS).flat();
  const said = steps.flatMap(({ title, summary, details }) => [title, summary, ...details.flatMap(keysOf)]);
  const written = Object.keys(catalogs).filter((key) => /^realDeviceGuide\.\w+\.step/.test(key));
  // Sorting keeps duplicates, so a key that is used twice fails as well.
  expect(said.toSorted()).toEqual(written.toSorted());
});
