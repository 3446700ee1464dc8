import type { ExecutionTargets } from '../../../../shared/contracts/mobile-runs/execution-targets.ts';
import { API_ERROR_KEYS } from '../../errors/api-error-keys.ts';
import type { TestPlatform } from '../milestones/milestone-records.ts';

/** The order of the platforms in every form. */
export const PLATFORM_TARGET_FIELDS = [
  { platform: 'WEB', field: 'webUrl', placeholder: 'https://www.example.com' },
  { platform: 'ANDROID', field: 'androidPackage', placeholder: 'com.example.app' },
  { platform: 'IOS', field: 'iosBundleId', placeholder: 'com.example.app' },
] as const satisfies { platform: TestPlatform; field: keyof ExecutionTargets; placeholder: string }[];

export const PROJECT_TARGET_MESSAGE_KEYS = {
  webUrl: API_ERROR_KEYS.projectWebUrlInvalid,
  androidPackage: API_ERROR_KEYS.projectAndroidPackageInvalid,
  iosBundleId: API_ERROR_KEYS.projectIosBundleIdInvalid,
} as const;
