import { expect, test } from 'vitest';
import { validateIosPackage } from './validate-ios-package.ts';

test.each([
  [' Example.IPA ', 'REAL_DEVICE_IPA', false],
  ['Example.app', 'SIMULATOR_APP', true],
  ['Payload/Example.app/Info.plist', 'SIMULATOR_APP', true],
])('%j is a %s', (name, kind, isForSimulator) => {
  expect(validateIosPackage(name, isForSimulator)).toEqual({ valid: true, kind });
  expect(validateIosPackage(name, !isForSimulator)).toMatchObject({ valid: false, kind });
});

test('a package of another system fits no device', () => {
  for (const isSimulator of [true, false])
    expect(validateIosPackage('example.apk', isSimulator)).not.toHaveProperty('kind');
});
