import { createHash } from 'node:crypto';
import { AndroidAppBuildIdentity } from './android-app-build.ts';

/** The one text of a build, whatever order its files were read in. */
export function canonicalAppBuildJson(identity: AndroidAppBuildIdentity): string {
  const { apks, ...build } = AndroidAppBuildIdentity.parse(identity);
  // Comparing with < orders by code units; a locale's order would change the hash.
  const ordered = apks.toSorted((a, b) => (a.name < b.name ? -1 : 1));
  return JSON.stringify({ ...build, apks: ordered });
}

export function fingerprintAppBuild(identity: AndroidAppBuildIdentity): string {
  return createHash('sha256').update(canonicalAppBuildJson(identity)).digest('hex');
}
