import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { DISCOVERY_ERRORS } from '../../../shared/contracts/discovery/discovery-errors.ts';

/** The keys of service messages that the pages use themselves, in their own checks and for failures with a code. */
export const API_ERROR_KEYS = {
  ...DISCOVERY_ERRORS,
  projectNameRequired: 'api.error.project.nameRequired',
  projectNameTooLong: 'api.error.project.nameTooLong',
  projectDescriptionTooLong: 'api.error.project.descriptionTooLong',
  projectWebUrlInvalid: 'api.error.project.webUrlInvalid',
  projectAndroidPackageInvalid: 'api.error.project.androidPackageInvalid',
  projectIosBundleIdInvalid: 'api.error.project.iosBundleIdInvalid',
  fileUploadSessionRestartRequired: 'api.error.file.uploadSessionRestartRequired',
} as const satisfies Record<string, MessageKey>;
