import type { IosSessionFailureCode } from '../../../shared/contracts/devices/ios-session-failure.ts';

const longestText = 8192;

/** Matched against lower-cased text. The order counts: what hinders first has to be mended first. */
const rules: readonly [IosSessionFailureCode, RegExp][] = [
  ['IOS_DEVELOPER_MODE_DISABLED', /developer mode (?:(?:is )?(?:disabled|off)|(?:is )?not enabled)/],
  [
    'IOS_DEVICE_NOT_TRUSTED',
    /device (?:is )?not (?:trusted|paired)|invalidhostid|pairing (?:is )?(?:required|failed)|developer app certificate is not trusted|please trust (?:this |the )?(?:computer|device)/,
  ],
  [
    'IOS_SIMULATOR_RUNTIME_MISSING',
    /simulator runtime (?:is )?(?:missing|not installed|not available)|runtime (?:profile|bundle) (?:was )?not found|unable to find.*simruntime/,
  ],
  [
    'IOS_VERSION_UNSUPPORTED_BY_XCODE',
    /could not (?:find|locate) device support files|unsupported ios version|ios version.*not supported|xcode.*does not support.*(?:ios|device)|ios.*requires.*xcode/,
  ],
  [
    'IOS_WDA_SIGNING_FAILED',
    /no (?:provisioning )?profiles? for|no signing certificate|requires (?:a )?development team|code ?signing (?:failed|error)|provisioning profile.*(?:expired|does not include|doesn't include|not found|invalid)/,
  ],
  [
    'XCODE_NOT_READY',
    /xcode.*license.*not (?:accepted|agreed)|xcode.*first launch.*(?:required|incomplete)|active developer path.*(?:missing|invalid|does not exist)|xcodebuild requires xcode/,
  ],
  [
    'IOS_BUILD_KIND_MISMATCH',
    /cannot install.*\.ipa.*simulator|simulator.*requires.*\.app|built for ios simulator.*(?:physical|real) device|built for iphonesimulator.*iphoneos/,
  ],
  [
    'IOS_SESSION_START_TIMEOUT',
    /timed out waiting.*webdriveragent|webdriveragent.*(?:launch|start).*timed out|wda startup.*timed out|not able to retrieve the \/status response/,
  ],
];

/** The build of the helper app ends like this for many reasons. If none is told, it is the signature on a real device. */
const failedBuild = /xcodebuild (?:failed|exited) with code '?65\b/;

const missingApp = /app with bundle identifier '[^']*' unknown/i;

/** Whether the automation server found no such app on the iOS device. */
export const tellsOfMissingApp = (text: unknown) => typeof text === 'string' && missingApp.test(text);

/** Finds out from the automation server's own words why an iOS session did not begin. */
export function classifyIosSessionFailure(text: unknown, isRealDevice: boolean): IosSessionFailureCode {
  if (typeof text !== 'string' || text.length > longestText) return 'IOS_SESSION_FAILURE_UNKNOWN';
  const lowerCased = text.toLowerCase();
  const [code] = rules.find(([, phrases]) => phrases.test(lowerCased)) ?? [];
  if (code) return code;
  return isRealDevice && failedBuild.test(lowerCased)
    ? 'IOS_WDA_SIGNING_FAILED'
    : 'IOS_SESSION_FAILURE_UNKNOWN';
}
