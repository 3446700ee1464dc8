import { execFileSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { onTestFinished } from 'vitest';

const acknowledging = fileURLToPath(new URL('./acknowledging-version.fixture.ts', import.meta.url));

/** Folders of a Mac on which version 1.0.0 is installed, and stand-ins for the tools that only a Mac has. */
export function setUpMac() {
  const root = realpathSync(mkdtempSync(join(tmpdir(), 'vostrel-mac-')));
  // An install script may still be at its end.
  onTestFinished(() => rmSync(root, { recursive: true, force: true, maxRetries: 5 }));
  const applications = join(root, 'Applications');
  const userData = join(root, 'data');
  const installed = join(applications, 'Vostrel.app');
  for (const folder of [applications, userData, join(root, 'tools')]) mkdirSync(folder);

  const tool = (name: string, script: string) => {
    const path = join(root, 'tools', name);
    writeFileSync(path, `#!/bin/bash\n${script}\n`, { mode: 0o755 });
    return path;
  };

  /** A bundle whose program says that it has started, then runs `script`. */
  const makeBundle = (path: string, version: string, script = '') => {
    mkdirSync(join(path, 'Contents/MacOS'), { recursive: true });
    writeFileSync(
      join(path, 'Contents/Info.plist'),
      JSON.stringify({
        CFBundleIdentifier: 'com.kembry.vostrel.desktop',
        CFBundleExecutable: 'Vostrel',
        CFBundleShortVersionString: version,
      }),
    );
    writeFileSync(join(path, 'Contents/CodeSignature'), 'intact');
    const program = `#!/bin/bash\necho started ${version}\n${script}\n`;
    writeFileSync(join(path, 'Contents/MacOS/Vostrel'), program, { mode: 0o755 });
  };
  makeBundle(installed, '1.0.0');

  return {
    root,
    userData,
    installed,
    makeBundle,
    tool,
    tools: {
      unzip: 'unzip',
      ditto: tool('ditto', 'unzip -q "$3" -d "$4"'),
      plutil: tool('plutil', 'cat "$5"'),
      codesign: tool('codesign', 'grep -q intact "$4/Contents/CodeSignature"'),
      bash: 'bash',
      rm: 'rm',
    },
    /** What a new version does once it has started well. */
    acknowledge: (version: string) =>
      `exec '${process.execPath}' '${acknowledging}' "$0" '${userData}' ${version}`,
    installedVersion: (): string =>
      JSON.parse(readFileSync(join(installed, 'Contents/Info.plist'), 'utf8')).CFBundleShortVersionString,
    /** The names beside the installed bundle. */
    applications: () => readdirSync(applications),
    /** An archive of the bundle that `make` makes at the path it is given. */
    pack(make: (path: string) => void): Buffer {
      const folder = mkdtempSync(join(root, 'release-'));
      make(join(folder, 'Vostrel.app'));
      execFileSync('zip', ['-qry', 'update.zip', 'Vostrel.app'], { cwd: folder });
      return readFileSync(join(folder, 'update.zip'));
    },
    /** How many launches of a new version were acknowledged. */
    acknowledgements: () =>
      readdirSync(join(userData, 'updates')).filter((name) => name.endsWith('.ack')).length,
    /** What the versions said that were started by the install script. */
    starts: () => {
      const log = join(userData, 'updates/install.log');
      return existsSync(log) ? readFileSync(log, 'utf8').trim().split('\n') : [];
    },
  };
}
