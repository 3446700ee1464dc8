import { expect, test } from 'vitest';
import { isNewerVersion } from './release-manifest.ts';

test.each([
  ['1.10.0', '1.9.9', true],
  ['2.0.0', '1.99.99', true],
  ['1.9.9', '1.10.0', false],
  ['1.0.0', '1.0.0', false],
  ['1.0.9007199254740993', '1.0.9007199254740992', true],
  ['2.0.0', '1.0.0-beta', false],
])('%s is newer than %s: %s', (version, than, isNewer) => {
  expect(isNewerVersion(version, than)).toBe(isNewer);
});
