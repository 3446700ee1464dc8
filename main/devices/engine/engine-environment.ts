import { existsSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { studioJavaHome } from '../tools/java-home.ts';
import { resolveAdbPath } from '../tools/resolve-sdk-tool.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';
import { isSearchPath, searchFolders } from '../tools/search-path.ts';

/** Variables that would make npm leave out what drivers need, or turn `node` into something else. */
const misleading = /^(npm_config_(omit|include|production)|node_env|electron_run_as_node)$/i;

/**
 * Where Node.js is usually installed. A Mac doesn't search there for an application that is opened from the Dock, nor
 * Windows for one that was open before Node.js came.
 */
function nodeFolders({ platform, environment: { ProgramFiles } }: ToolHost): string[] {
  if (platform === 'darwin') return ['/usr/local/bin', '/opt/homebrew/bin'];
  return platform === 'win32' && ProgramFiles ? [join(ProgramFiles, 'nodejs')] : [];
}

/** What every command of the engine, and the server itself, find in their environment. */
export function engineEnvironment(driversHome: string, host: ToolHost): NodeJS.ProcessEnv {
  const inherited = Object.entries(host.environment).filter(
    ([name]) => !misleading.test(name) && !isSearchPath(name),
  );
  const sdk = dirname(dirname(resolveAdbPath(host)));
  const javaHome = host.environment.JAVA_HOME || (existsSync(studioJavaHome) ? studioJavaHome : undefined);
  return {
    ...Object.fromEntries(inherited),
    PATH: [...searchFolders(host.environment), ...nodeFolders(host)].join(delimiter),
    NODE_ENV: 'development',
    npm_config_include: 'dev',
    APPIUM_HOME: driversHome,
    ANDROID_HOME: sdk,
    ANDROID_SDK_ROOT: sdk,
    ...(javaHome && { JAVA_HOME: javaHome }),
  };
}
