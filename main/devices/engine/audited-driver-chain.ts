/*
 * Compares the installed engine, its Android driver and the packages inside that driver with a
 * fixed list of versions. The answer is true only if they all match exactly.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { EngineFiles } from './engine-files.ts';

/** Versions whose changes to an Android device are known, so that they can be taken back. */
const auditedVersions = {
  appium: '3.9.0',
  driver: '8.7.3',
  insideDriver: {
    'appium-android-driver': '14.2.5',
    'appium-adb': '16.1.2',
    'io.appium.settings': '8.4.5',
    'appium-uiautomator2-server': '10.7.6',
  },
};

export async function isAuditedDriverChain(files: EngineFiles): Promise<boolean> {
  const driver = files.driverFolder('android');
  const { appium, driver: driverVersion, insideDriver } = auditedVersions;
  // The inner packages are looked up in the driver's own node_modules; a copy elsewhere is not
  // considered.
  const packages = [
    [files.engine, appium],
    [driver, driverVersion],
    ...Object.entries(insideDriver).map(([name, version]) => [join(driver, 'node_modules', name), version]),
  ] as [string, string][];
  try {
    const versions = await Promise.all(packages.map(([folder]) => readVersion(folder)));
    // Promise.all keeps the order of its input, so the index pairs each version with its package.
    return packages.every(([, audited], index) => versions[index] === audited);
  } catch {
    // A missing or unreadable package.json means unknown, not an error.
    return false;
  }
}

async function readVersion(folder: string): Promise<unknown> {
  return JSON.parse(await readFile(join(folder, 'package.json'), 'utf8')).version;
}
