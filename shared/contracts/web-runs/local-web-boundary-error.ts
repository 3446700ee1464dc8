/** Every code with which a boundary of a web test run refuses or fails. */
export const LOCAL_WEB_BOUNDARY_CODES = [
  'OUTPUT_NOT_SAFE',
  'SELECTOR_UNSUPPORTED',
  'STALE_OBSERVATION',
  'LOCAL_TARGET_BUSY',
  'INPUT_INVALID',
  'BROWSER_UNAVAILABLE',
  'DIAGNOSTIC_MODE_UNSUPPORTED',
  'RUN_NOT_READY',
  'ASSERTION_MISMATCH',
  'TARGET_AMBIGUOUS',
  'TARGET_UNAVAILABLE',
  'ACTION_TIMEOUT',
  'ACTION_OUTCOME_UNKNOWN',
  'POPUP_UNSUPPORTED',
  'DIALOG_UNSUPPORTED',
  'DOWNLOAD_UNSUPPORTED',
  'WEBSOCKET_UNSUPPORTED',
  'MFA_UNSUPPORTED',
  'CAPTCHA_UNSUPPORTED',
  'CLEANUP_UNCONFIRMED',
  'EVENT_DELIVERY_FAILED',
  'RUN_TIMEOUT',
  'CANCELLED',
  'ACCESS_REVOKED',
  'ADDRESS_FORBIDDEN',
  'CREDENTIAL_FILL_FAILED',
  'CREDENTIAL_INPUT_INVALID',
  'CREDENTIAL_LIMIT',
  'CREDENTIAL_NOT_FOUND',
  'CREDENTIAL_SCOPE_INVALID',
  'CREDENTIAL_STORE_INVALID',
  'DESTINATION_FORBIDDEN',
  'DESTINATION_INVALID',
  'DNS_UNAVAILABLE',
  'EXECUTION_ENDED',
  'EXECUTION_LEASE_EXPIRED',
  'LOCAL_APPROVAL_INVALID',
  'LOGIN_PRIVACY_REQUIRED',
  'NETWORK_TIMEOUT',
  'NETWORK_UNAVAILABLE',
  'OUTPUT_SUPERSEDED',
  'PROTOCOL_FORBIDDEN',
  'PROTOCOL_UNSUPPORTED',
  'PROXY_UNAVAILABLE',
  'SECURE_STORAGE_UNAVAILABLE',
] as const;
export type LocalWebBoundaryCode = (typeof LOCAL_WEB_BOUNDARY_CODES)[number] | 'BOUNDARY_UNAVAILABLE';

/** Carries a code between the processes of a web test run; a text that is no code never gets through. */
export class LocalWebBoundaryError extends Error {
  override readonly name = 'LocalWebBoundaryError';
  readonly code: LocalWebBoundaryCode;

  constructor(text: string, options?: ErrorOptions) {
    const code = LOCAL_WEB_BOUNDARY_CODES.find((known) => known === text) ?? 'BOUNDARY_UNAVAILABLE';
    super(code, options);
    this.code = code;
  }
}
