import { spawnSync } from 'node:child_process';
import { rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { buildInto } from '../build/build.ts';
import { builderConfiguration } from './builder-configuration.ts';
import type { ReleaseSettings } from './release-settings.ts';

const root = resolve(import.meta.dirname, '../..');
/** Below the root, as electron-builder matches files by their place there. */
const build = 'dist/package-build';

type PackageOptions = {
  settings: ReleaseSettings;
  packages: string;
  electron?: string;
  /** Those of electron-builder's command line. */
  options: string[];
};

/** Builds the application afresh and packs it; electron-builder is installed only now, as nothing else needs it. */
export async function makePackages({ settings, packages, electron, options }: PackageOptions): Promise<void> {
  run('npm', ['ci', '--loglevel=error', '--no-audit', '--ignore-scripts'], import.meta.dirname);
  for (const folder of [build, packages]) rmSync(resolve(root, folder), { recursive: true, force: true });
  await buildInto(join(root, build), { license: { fileName: 'licenses.md' } });

  const configuration = join(root, build, 'electron-builder.json');
  const isCertified = Boolean(process.env.CSC_LINK || process.env.CSC_NAME);
  const places = { build, packages, electron, isCertified };
  writeFileSync(configuration, JSON.stringify(builderConfiguration(settings, places)));
  const builder = join(import.meta.dirname, 'node_modules/electron-builder/cli.js');
  run(process.execPath, [builder, '--config', configuration, '--publish', 'never', ...options], root);
}

function run(program: string, words: string[], folder: string): void {
  const isScript = process.platform === 'win32' && program === 'npm';
  const { status } = spawnSync(program, words, { cwd: folder, stdio: 'inherit', shell: isScript });
  if (status !== 0) throw new Error('The packages could not be made');
}
