import { runToolText } from '../tools/run-device-command.ts';

/** Apple's command-line tools, handed in as they exist on macOS alone. */
export type XcodeTools = {
  platform: NodeJS.Platform;
  environment: NodeJS.ProcessEnv;
  run: typeof runToolText;
};

export const xcodeTools: XcodeTools = {
  platform: process.platform,
  environment: process.env,
  run: runToolText,
};
