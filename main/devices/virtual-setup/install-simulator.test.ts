/*
 * Runs installSimulator twice against fake steps that remember whether the first launch was done
 * and which simulators were created. The journal keeps phases, licence and administrator script in
 * their order. The second run shows that finished work is not repeated.
 */
import { mkdirSync, mkdtempDisposableSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { installSimulator } from './install-simulator.ts';
import type { SetupSteps } from './setup-steps.ts';

const runtime = (version: string, isAvailable = true) => ({
  identifier: `com.apple.CoreSimulator.SimRuntime.iOS-${version.replace('.', '-')}`,
  version,
  isAvailable,
});
/**
 * As text 17.9 would come after 17.10, and 18.0 is newer but not available, so only a numeric
 * comparison among the available ones gives 17.10.
 */
const runtimes = [runtime('17.9'), runtime('17.10'), runtime('18.0', false)];
const newest = runtime('17.10').identifier;
const iphone = { name: 'iPhone 15', identifier: 'iPhone-15' };

test('a Mac whose Xcode was never opened gets a simulator of the newest iOS', async () => {
  // The apostrophe in the folder's name makes the quoting for the shell matter.
  using folder = mkdtempDisposableSync(join(tmpdir(), "vostrel's-"));
  const developer = join(folder.path, 'Xcode.app/Contents/Developer');
  const xcodebuild = join(developer, 'usr/bin/xcodebuild');
  mkdirSync(join(developer, 'usr/bin'), { recursive: true });
  writeFileSync(xcodebuild, '');

  const journal: string[] = [];
  const simulators: { name: string }[] = [];
  let isLaunched = false;
  const steps: SetupSteps = {
    signal: new AbortController().signal,
    enter: (phase) => journal.push(phase),
    consent: async (license) => void journal.push(license),
    download: async () => Buffer.of(),
    async run(program, args) {
      const command = [program, ...args].join(' ');
      if (program.endsWith('osascript')) {
        // From here on the status check succeeds, as it would after a real first launch.
        isLaunched = true;
        journal.push(args.join(' '));
      }
      if (command.endsWith('-checkFirstLaunchStatus') && !isLaunched) throw new Error('First launch is due');
      if (program.endsWith('textutil')) return 'Terms of Xcode';
      if (args[1] === 'create') simulators.push({ name: args[2] ?? '' });
      if (args[1] === 'list')
        return JSON.stringify({ runtimes, devicetypes: [iphone], devices: { [newest]: simulators } });
      return '';
    },
  };
  // This names the app and not the developer folder inside it, so the path has to be completed
  // before xcodebuild is found.
  const environment = { DEVELOPER_DIR: join(folder.path, 'Xcode.app') };
  const host = { platform: 'darwin', environment, homeFolder: folder.path } as const;
  await installSimulator(steps, host);
  await installSimulator(steps, host);

  // The shell needs '\'' for an apostrophe, and the AppleScript string around the command doubles
  // the backslash.
  const path = xcodebuild.replace("'", String.raw`'\\''`);
  const script = `-e do shell script "'${path}' -runFirstLaunch" with administrator privileges`;
  const installation = ['DOWNLOADING', 'CREATING'];
  expect(journal).toEqual(['Terms of Xcode', 'AUTHORIZING', script, ...installation, ...installation]);
  expect(simulators).toEqual([{ name: 'Vostrel iPhone 17.10' }]);
});
