import { createHash } from 'node:crypto';
import type {
  AndroidAppBuild,
  AndroidAppBuildIdentity,
} from '../../shared/contracts/devices/android-app-build.ts';
import { fingerprintAppBuild } from '../../shared/contracts/devices/app-build-fingerprint.ts';

export type App = { packageName: string; versionName: string; versionCode: number };

/** What the phones have and the service's sample tests. */
export const dalmuri: App = { packageName: 'example.dalmuri.app', versionName: '2.4.0', versionCode: 240 };

const identity: AndroidAppBuildIdentity = {
  schemaVersion: 1,
  platform: 'ANDROID',
  packageName: dalmuri.packageName,
  apks: [{ name: 'base.apk', sha256: apkDigest(dalmuri) }],
};
export const dalmuriBuild: AndroidAppBuild = { ...identity, fingerprint: fingerprintAppBuild(identity) };

/** What stands for the bytes of an app's only file. */
export function apkDigest({ packageName, versionCode }: App): string {
  return createHash('sha256').update(`${packageName} ${versionCode}`).digest('hex');
}
