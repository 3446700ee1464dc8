import { join } from 'node:path';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

export const driverNames = { android: 'uiautomator2', ios: 'xcuitest' } as const;

/** Where npm places the automation server and its drivers below `root`. */
export function locateEngineFiles(root: string) {
  const packages = join(root, 'node_modules');
  const driversHome = join(root, 'drivers');
  return {
    root,
    packages,
    engine: join(packages, 'appium'),
    entry: join(packages, 'appium/index.js'),
    driversHome,
    /** The system's certificates, for a Node.js that can't read them itself. */
    certificates: join(root, 'system-certificates.pem'),
    driverFolder: (platform: MobilePlatform) =>
      join(driversHome, 'node_modules', `appium-${driverNames[platform]}-driver`),
  };
}

export type EngineFiles = ReturnType<typeof locateEngineFiles>;
