import { expect, test } from 'vitest';
import { parsePmPathOutput, parseSha256sumLine } from './parse-apk-output.ts';

const base = '/data/app/~~x3Q==/com.example.app-9w==/base.apk';
const digest = 'AB'.repeat(32);

test('the files of an app are told in one order', () => {
  const split = base.replace('base', 'split_config.arm64_v8a');
  expect(parsePmPathOutput(`package:${split}\r\npackage:${base}\r\n`)).toEqual([base, split]);
});

test.each([
  '',
  base,
  'package:/sdcard/base.apk',
  'package:/data/app/../base.apk',
  'package:/data/app//base.apk',
  'package:/data/app/$(reboot)/base.apk',
  'package:/data/app/x/other.apk',
  `package:${base}\npackage:/system/base.apk`,
])('a list of files like %j is refused', (text) => {
  expect(() => parsePmPathOutput(text)).toThrow('ANDROID_APP_BUILD_UNAVAILABLE');
});

test('a digest counts for the file asked about alone', () => {
  expect(parseSha256sumLine(`${digest}  ${base}\n`, base)).toBe(digest.toLowerCase());
  expect(() => parseSha256sumLine(`${digest}  /system/base.apk\n`, base)).toThrow('UNAVAILABLE');
});
