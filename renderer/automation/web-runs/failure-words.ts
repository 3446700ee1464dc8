import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { LocalWebBoundaryCode } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebReportErrorCode } from '../../../shared/contracts/web-runs/web-report-error-code.ts';

const words: Partial<Record<LocalWebBoundaryCode | WebReportErrorCode, MessageKey>> = {
  ASSERTION_MISMATCH: 'webExecution.expectationUnmet',
  ASSERTION_FAILED: 'webExecution.expectationUnmet',
  ASSERTION_NOT_MET: 'webExecution.expectationUnmet',
  ACTION_TIMEOUT: 'webExecution.reason.timeout',
  ACTION_OUTCOME_UNKNOWN: 'webExecution.reason.outcomeUnknown',
  TARGET_AMBIGUOUS: 'webExecution.reason.ambiguous',
  TARGET_UNAVAILABLE: 'webExecution.reason.unsuitable',
  SELECTOR_UNSUPPORTED: 'webExecution.reason.selector',
  STALE_OBSERVATION: 'webExecution.reason.pageChanged',
  POPUP_UNSUPPORTED: 'webExecution.reason.popup',
  DIALOG_UNSUPPORTED: 'webExecution.reason.dialog',
  DOWNLOAD_UNSUPPORTED: 'webExecution.reason.download',
  WEBSOCKET_UNSUPPORTED: 'webExecution.reason.technique',
  PROTOCOL_FORBIDDEN: 'webExecution.reason.technique',
  MFA_UNSUPPORTED: 'webExecution.reason.mfa',
  CAPTCHA_UNSUPPORTED: 'webExecution.reason.captcha',
  DESTINATION_FORBIDDEN: 'webExecution.reason.origin',
  ADDRESS_FORBIDDEN: 'webExecution.reason.address',
  DNS_UNAVAILABLE: 'webExecution.reason.network',
  NETWORK_TIMEOUT: 'webExecution.reason.network',
  NETWORK_UNAVAILABLE: 'webExecution.reason.network',
  PROXY_UNAVAILABLE: 'webExecution.reason.network',
  CREDENTIAL_FILL_FAILED: 'webExecution.reason.credentials',
  CREDENTIAL_NOT_FOUND: 'webExecution.reason.credentials',
  CREDENTIAL_SCOPE_INVALID: 'webExecution.reason.credentials',
  CREDENTIAL_STORE_INVALID: 'webExecution.reason.credentials',
  BROWSER_UNAVAILABLE: 'webExecution.reason.browser',
  RUN_TIMEOUT: 'webExecution.reason.runTimeout',
  CANCELLED: 'webExecution.reason.stopped',
  ACCESS_REVOKED: 'webExecution.reason.access',
  EXECUTION_FORBIDDEN: 'webExecution.reason.access',
  EXECUTION_LEASE_EXPIRED: 'webExecution.reason.unreachable',
  EVENT_DELIVERY_FAILED: 'webExecution.reason.unreachable',
  EXECUTION_ENDED: 'webExecution.reason.interrupted',
  EXECUTION_INTERRUPTED: 'webExecution.reason.interrupted',
  RUN_INPUT_CHANGED: 'webExecution.reason.changed',
  RUN_POLICY_CHANGED: 'webExecution.reason.changed',
  EXECUTION_ERROR: 'webExecution.executionError',
};

/** Why a web test or one of its steps has failed; undefined for a code that has no words, so that it can be told. */
export const failureKey = (code: string) => (words as Partial<Record<string, MessageKey>>)[code];
