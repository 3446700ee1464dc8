import { homedir } from 'node:os';
import { join } from 'node:path';

/** What tells where the tools of a computer lie. */
export type ToolHost = {
  platform: NodeJS.Platform;
  environment: NodeJS.ProcessEnv;
  homeFolder: string;
};

export function thisComputer(): ToolHost {
  return { platform: process.platform, environment: process.env, homeFolder: homedir() };
}

/** Where the Android SDK is, or belongs when it is still to be installed. */
export function sdkFolder(host = thisComputer()): string {
  return androidSdkCandidates(host)[0] ?? defaultSdkFolder(host);
}

/** Every folder in which an Android SDK may be, the likeliest first. */
export function androidSdkCandidates(host = thisComputer()): string[] {
  const { ANDROID_SDK_ROOT, ANDROID_HOME } = host.environment;
  return [ANDROID_SDK_ROOT, ANDROID_HOME, defaultSdkFolder(host)].flatMap((folder) => folder || []);
}

/** Where Android's own tools install the SDK unless told otherwise. */
export function defaultSdkFolder({ platform, environment, homeFolder }: ToolHost): string {
  if (platform === 'darwin') return join(homeFolder, 'Library/Android/sdk');
  const parent = (platform === 'win32' && environment.LOCALAPPDATA) || homeFolder;
  return join(parent, 'Android/Sdk');
}
