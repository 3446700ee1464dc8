import { expect, test } from 'vitest';
import { parseAppOpMode } from './parse-app-op-mode.ts';

test.each([
  ['No operations.', 'default'],
  ['No operations.\nDefault mode: deny\n', 'default'],
  ['Uid mode: PROJECT_MEDIA: ignore\nPROJECT_MEDIA: allow; time=+2m ago', 'allow'],
  ['android:mock_location: deny', 'deny'],
])('%j means %s', (output, mode) => {
  expect(parseAppOpMode(output)).toBe(mode);
});

test.each(['', 'MOCK_LOCATION: allowed', 'MOCK_LOCATION: allow\nMOCK_LOCATION: deny'])(
  '%j leaves the mode open',
  (output) => {
    expect(() => parseAppOpMode(output)).toThrow('ANDROID_HELPERS_READ_FAILED');
  },
);
