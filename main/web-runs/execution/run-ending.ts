import type { LocalWebBoundaryCode } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunOutcome } from './web-execution.ts';

export type RunEnding = Pick<WebRunOutcome, 'status' | 'verdict' | 'errorCode' | 'refusedOrigin'>;

/** The site does what a run cannot follow; nothing is wrong with the run itself. */
const BLOCKING_ERROR_CODES: ReadonlySet<LocalWebBoundaryCode> = new Set([
  'POPUP_UNSUPPORTED',
  'DIALOG_UNSUPPORTED',
  'DOWNLOAD_UNSUPPORTED',
  'WEBSOCKET_UNSUPPORTED',
  'MFA_UNSUPPORTED',
  'CAPTCHA_UNSUPPORTED',
  'DESTINATION_FORBIDDEN',
  'ADDRESS_FORBIDDEN',
  'PROTOCOL_FORBIDDEN',
  'SELECTOR_UNSUPPORTED',
  'TARGET_AMBIGUOUS',
  'STALE_OBSERVATION',
]);

export const blocked = (errorCode: LocalWebBoundaryCode): RunEnding => ({
  errorCode,
  status: 'COMPLETED',
  verdict: 'BLOCKED',
});

export const broken = (errorCode: LocalWebBoundaryCode): RunEnding => ({
  errorCode,
  status: 'ERROR',
  verdict: 'NOT_EVALUATED',
});

export const timedOut: RunEnding = {
  errorCode: 'RUN_TIMEOUT',
  status: 'TIMED_OUT',
  verdict: 'NOT_EVALUATED',
};
export const cancelled: RunEnding = { errorCode: 'CANCELLED', status: 'CANCELLED', verdict: 'NOT_EVALUATED' };

/** How a run ends when the site, or a step, fails with a code. */
export function endingFor(code: LocalWebBoundaryCode): RunEnding {
  if (code === 'ASSERTION_MISMATCH') return { errorCode: code, status: 'COMPLETED', verdict: 'FAILED' };
  return BLOCKING_ERROR_CODES.has(code) ? blocked(code) : broken(code);
}

/** How it ends when its authority, or the guard of its browser, says that its time is over. */
export const endingOfExpiry = (code: LocalWebBoundaryCode): RunEnding =>
  code === 'RUN_TIMEOUT' ? timedOut : broken(code);
