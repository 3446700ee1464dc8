export type InspectorErrorCode =
  | 'SESSION_REQUIRED'
  | 'BUSY'
  | 'APP_NOT_INSTALLED'
  | 'INVALID_SOURCE'
  | 'SENSITIVE_SCREEN'
  | 'CAPTURE_FAILED'
  | 'FRAME_CHANGED'
  | 'STALE_CAPTURE'
  | 'TARGET_NOT_FOUND'
  | 'AMBIGUOUS_TARGET';

/** Why a device's screen could not be captured or used. */
export class InspectorError extends Error {
  override readonly name = 'InspectorError';
  readonly code: InspectorErrorCode;

  constructor(code: InspectorErrorCode, options?: ErrorOptions) {
    super(`INSPECTOR_${code}`, options);
    this.code = code;
  }
}
