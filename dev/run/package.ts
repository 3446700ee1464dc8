/*
 * Makes the packages under dist/packages and then describes every Mac archive found there for the
 * updater. The private key leaves the environment first, as settings and packing come after it,
 * and archives are looked for only once packing is over.
 */
import { globSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { product } from '../../shared/product.ts';
import { describeMacRelease } from '../package/describe-mac-release.ts';
import { makePackages } from '../package/make-packages.ts';
import { readReleaseSettings } from '../package/release-settings.ts';

/** Makes the packages that people install, for this system or for those that electron-builder's options name. */
const root = resolve(import.meta.dirname, '../..');
const packages = join(root, 'dist/packages');

/**
 * The local copy outlives the deletion below and is handed on only to describeMacRelease.
 */
const { VOSTREL_UPDATE_PRIVATE_KEY: privateKey } = process.env;
// Not for the eyes of whatever takes part in the packing.
delete process.env.VOSTREL_UPDATE_PRIVATE_KEY;
const settings = readReleaseSettings(process.env);
const { vostrelServerUrl = product.defaultServerOrigin, vostrelUpdate: update } = settings;
console.log(`Server: ${vostrelServerUrl}`);
console.log(
  `Updates: ${update ? `${update.origin}, ${update.channel}` : 'none, as VOSTREL_UPDATE_ORIGIN is not set'}`,
);
await makePackages({ settings, packages, options: process.argv.slice(2) });

const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
// Without update settings no archive is described. With them but without the key, each archive is
// only named in the log and the run still succeeds.
if (update)
  for (const archive of globSync(join(packages, 'mac/*.zip')))
    if (privateKey) describeMacRelease({ version, archive, packages, update, privateKey });
    else console.log(`No Mac will update to ${archive}, as VOSTREL_UPDATE_PRIVATE_KEY is not set`);
console.log(`Packages: ${packages}`);
