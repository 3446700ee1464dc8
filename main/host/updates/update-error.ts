export type UpdateErrorCode =
  | 'UPDATE_CONFIGURATION_INVALID'
  | 'UPDATE_CHECK_FAILED'
  | 'UPDATE_MANIFEST_TOO_LARGE'
  | 'UPDATE_SIGNATURE_INVALID'
  | 'UPDATE_TARGET_INVALID'
  | 'UPDATE_NOT_AVAILABLE'
  | 'UPDATE_INSTALL_LOCATION_INVALID'
  | 'UPDATE_DOWNLOAD_FAILED'
  | 'UPDATE_SIZE_INVALID'
  | 'UPDATE_WRITE_FAILED'
  | 'UPDATE_CHECKSUM_INVALID'
  | 'UPDATE_ARCHIVE_INVALID'
  | 'UPDATE_LINK_INVALID'
  | 'UPDATE_BUNDLE_INVALID'
  | 'UPDATE_NOT_DOWNLOADED';

/** Why a new version could not be found, fetched or installed. */
export class UpdateError extends Error {
  readonly code: UpdateErrorCode;

  constructor(code: UpdateErrorCode, options?: ErrorOptions) {
    super(code, options);
    this.code = code;
  }
}
