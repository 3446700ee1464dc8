/** The service refuses with this key when a reservation ran out; any other conflict is final. */
export const ARTIFACT_RESERVATION_EXPIRED_KEY = 'api.error.mobileArtifact.reservationExpired';

export type ArtifactUploadErrorCode =
  | 'RESERVATION_EXPIRED'
  | 'INVALID_INPUT'
  | 'CAPTURE_BLOCKED'
  | 'CAPTURE_FAILED'
  | 'STORAGE_UNAVAILABLE'
  | 'AUTH_REQUIRED'
  | 'SCOPE_REJECTED'
  | 'UPLOAD_CONFLICT'
  | 'UPLOAD_FAILED'
  | 'PROTOCOL_UNSUPPORTED'
  | 'CANCELLED';

export class ArtifactUploadError extends Error {
  override readonly name = 'ArtifactUploadError';
  readonly code: ArtifactUploadErrorCode;
  /** Whether the same file may be tried again later. */
  readonly retryable: boolean;

  constructor(code: ArtifactUploadErrorCode, retryable = false, options?: ErrorOptions) {
    super(code, options);
    this.code = code;
    this.retryable = retryable;
  }
}
