import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { builderConfiguration } from './builder-configuration.ts';

test('a certified Mac application lets no other code in; without a certificate it has to', () => {
  const macOf = (isCertified: boolean) =>
    builderConfiguration({}, { build: 'x', packages: 'y', isCertified }).mac;
  const { entitlements = '', entitlementsInherit } = macOf(true);
  expect(entitlementsInherit).toBe(entitlements);
  const list = readFileSync(join(import.meta.dirname, '../..', entitlements), 'utf8');
  expect(list.match(/(?<=<key>).+(?=<)/g)).toEqual(['com.apple.security.cs.allow-jit']);
  expect(macOf(false)).not.toHaveProperty('entitlements');
});
