import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import { studioJavaHome } from '../tools/java-home.ts';
import { resolveAdbPath } from '../tools/resolve-sdk-tool.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';

/** Variables that would make npm leave out what drivers need, or turn `node` into something else. */
const misleading = /^(npm_config_(omit|include|production)|node_env|electron_run_as_node)$/i;

/** Where a Mac has Node.js; an application that is opened from the Dock does not search there. */
const macPrograms = ['/usr/local/bin', '/opt/homebrew/bin'];

/** What every command of the engine, and the server itself, find in their environment. */
export function engineEnvironment(driversHome: string, host: ToolHost): NodeJS.ProcessEnv {
  const inherited = Object.entries(host.environment).filter(([name]) => !misleading.test(name));
  const sdk = dirname(dirname(resolveAdbPath(host)));
  const javaHome = host.environment.JAVA_HOME || (existsSync(studioJavaHome) ? studioJavaHome : undefined);
  return {
    ...Object.fromEntries(inherited),
    ...(host.platform === 'darwin' && { PATH: [host.environment.PATH, ...macPrograms].join(':') }),
    NODE_ENV: 'development',
    npm_config_include: 'dev',
    APPIUM_HOME: driversHome,
    ANDROID_HOME: sdk,
    ANDROID_SDK_ROOT: sdk,
    ...(javaHome && { JAVA_HOME: javaHome }),
  };
}
