import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { studioJavaHome } from '../tools/java-home.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';
import { findInSearchPath } from '../tools/search-path.ts';
import { SetupFailure } from './setup-failure.ts';

const oldestVersion = 17;

/** The home folder of a Java that the SDK's tools run on. */
export function findJava(host: ToolHost): string {
  const folders = [host.environment.JAVA_HOME, studioJavaHome, findInstalledJava(host)];
  const found = folders.find((folder) => folder && existsSync(join(folder, 'bin/java')) && !isTooOld(folder));
  if (!found) throw new SetupFailure('JAVA_REQUIRED');
  return found;
}

/** A Mac always has a program of this name, which may only offer to install Java. */
function findInstalledJava({ environment, platform }: ToolHost): string | undefined {
  const link = platform === 'linux' ? findInSearchPath('java', environment) : undefined;
  return link && dirname(dirname(realpathSync(link)));
}

/** Whoever doesn't tell the version is given a try. */
function isTooOld(javaHome: string): boolean {
  // Where Java 8 is a part of its development kit, only that has the description.
  if (existsSync(join(javaHome, 'lib/rt.jar'))) return true;
  const description = join(javaHome, 'release');
  if (!existsSync(description)) return false;
  const version = /^JAVA_VERSION="(\d+)/m.exec(readFileSync(description, 'utf8'))?.[1];
  return version !== undefined && Number(version) < oldestVersion;
}
