import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { AndroidAppBuildError } from './android-app-build-error.ts';

export const pmPathBytes = 128 * 1024;

// Allows only characters that mean nothing to the device's shell, which is given these paths later.
const apkPath = /^\/(?:data\/app|system|system_ext|product|vendor|odm|apex)\/[A-Za-z0-9_./~+=@-]*\.apk$/;
const apkName = /^[A-Za-z0-9_.+-]{1,200}$/;

export const apkNameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);

/** Reads the files of an installed app from `pm path`, sorted. */
export function parsePmPathOutput(text: string): string[] {
  const lines = text.split('\n').flatMap((line) => line.trim() || []);
  const paths = lines.map((line) => line.replace(/^package:/, ''));
  const names = paths.map(apkNameOf);
  const isSound =
    Buffer.byteLength(text) <= pmPathBytes &&
    lines.every((line) => line.startsWith('package:')) &&
    paths.length <= 200 &&
    paths.every(isApkPath) &&
    names.every((name) => apkName.test(name)) &&
    names.includes('base.apk') &&
    isDistinct(names);
  if (!isSound) throw new AndroidAppBuildError('UNAVAILABLE');
  return paths.sort();
}

function isApkPath(path: string): boolean {
  const [, ...segments] = path.split('/');
  return (
    path.length <= 4096 && apkPath.test(path) && !segments.some((name) => ['', '.', '..'].includes(name))
  );
}

/** Reads the digest of one file from `sha256sum`. */
export function parseSha256sumLine(text: string, path: string): string {
  const [, digest, name] = /^([0-9a-f]{64})[ \t]+\*?([^\r\n]*)(?:\r?\n)?$/i.exec(text) ?? [];
  if (!digest || name !== path) throw new AndroidAppBuildError('UNAVAILABLE');
  return digest.toLowerCase();
}
