/*
 * Checks which target texts the schema takes for each platform, and how a project's target is
 * looked up by platform name.
 */
import { expect, test } from 'vitest';
import { executionTargetFor, executionTargetsSchema } from './execution-targets.ts';

test.each([
  ['androidPackage', ['', 'com.example.app_2'], ['com', 'com.2app', 'com.example-app']],
  ['iosBundleId', ['', 'com.example-app.2'], ['com.my_app', 'com..app']],
  ['webUrl', ['', ' https://a.example/b '], ['a.example', 'ftp://a.example', 'https://me@a.example']],
] as const)('execution target %s', (field, accepted, refused) => {
  // Returns a plain boolean so that filter keeps the texts that pass; a failed comparison then
  // shows which text was misjudged.
  const check = (text: string) => executionTargetsSchema.shape[field].safeParse(text).success;
  expect(accepted.filter(check)).toEqual(accepted);
  expect(refused.filter(check)).toEqual([]);
});

// The blank iOS target trims to nothing, WEB is absent from the project and DESKTOP has no field,
// so all three give null.
test('a platform finds its target in any letter case', () => {
  const project = { androidPackage: ' com.example.app ', iosBundleId: ' ' };
  const platforms = ['android', 'IOS', 'WEB', 'DESKTOP'];
  const targets = platforms.map((platform) => executionTargetFor(project, platform));
  expect(targets).toEqual(['com.example.app', null, null, null]);
});
