import { z } from 'zod';

/** Why an iOS automation session could not start. */
export const IosSessionFailureCode = z.enum([
  'IOS_SIGNING_NOT_CONFIGURED',
  'IOS_WDA_SIGNING_FAILED',
  'IOS_DEVELOPER_MODE_DISABLED',
  'IOS_DEVICE_NOT_TRUSTED',
  'IOS_VERSION_UNSUPPORTED_BY_XCODE',
  'XCODE_NOT_READY',
  'IOS_SIMULATOR_RUNTIME_MISSING',
  'IOS_BUILD_KIND_MISMATCH',
  'IOS_SESSION_START_TIMEOUT',
  'IOS_SESSION_FAILURE_UNKNOWN',
]);
export type IosSessionFailureCode = z.infer<typeof IosSessionFailureCode>;
