import {
  type AppiumSetupCode,
  AppiumSetupError,
  type AppiumSetupStage,
} from '../../../shared/contracts/devices/appium-setup.ts';

/** What outside tools write about failures that a user can do something about; the first match counts. */
const knownFailures: [RegExp, AppiumSetupCode][] = [
  [/EADDRINUSE|address already in use/i, 'PORT_IN_USE'],
  [/EACCES|EPERM|permission denied|not writable|must be writeable/i, 'PERMISSION_DENIED'],
  [
    /ENOTFOUND|EAI_AGAIN|ECONNRESET|ECONNREFUSED|ETIMEDOUT|ERR_SOCKET_TIMEOUT|certificate|unable to verify/i,
    'NETWORK_UNAVAILABLE',
  ],
  [/EBADENGINE|Unsupported engine/i, 'NODE_UNSUPPORTED'],
  // Files of the installation are missing or cut off.
  [/Cannot find (module|package)|SyntaxError|is not a (function|constructor)/, 'INSTALL_REQUIRED'],
];

export function classifySetupFailure(
  stage: AppiumSetupStage,
  output: string,
  fallback: AppiumSetupCode,
): AppiumSetupError {
  const known = knownFailures.find(([pattern]) => pattern.test(output));
  return new AppiumSetupError(known?.[1] ?? fallback, stage);
}
