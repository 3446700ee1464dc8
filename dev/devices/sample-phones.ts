import type { AndroidAppBuild } from '../../shared/contracts/devices/android-app-build.ts';
import { fingerprintAppBuild } from '../../shared/contracts/devices/app-build-fingerprint.ts';
import { apkDigest, type Phone } from './adb/phones.ts';

const dalmuri = { packageName: 'example.dalmuri.app', versionName: '2.4.0', versionCode: 240 };

export const pixel: Phone = { serial: '38201FDJH00A7K', model: 'Pixel 8', apps: [dalmuri] };
export const galaxy: Phone = { serial: 'R3CW40EXT8N', model: 'SM S921N', apps: [dalmuri] };

const identity = {
  schemaVersion: 1,
  platform: 'ANDROID',
  packageName: dalmuri.packageName,
  apks: [{ name: 'base.apk', sha256: apkDigest(dalmuri) }],
} as const;

/** The build of the sample app that both phones have. */
export const dalmuriBuild: AndroidAppBuild = {
  ...identity,
  apks: [...identity.apks],
  fingerprint: fingerprintAppBuild({ ...identity, apks: [...identity.apks] }),
};
