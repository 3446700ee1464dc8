import { LocalWebBoundaryError } from '../../../../shared/contracts/web-runs/local-web-boundary-error.ts';

/** What cannot be proven to have ended counts as running. */
export const cleanupUnconfirmed = (cause?: unknown) =>
  new LocalWebBoundaryError('CLEANUP_UNCONFIRMED', { cause });

export function assertConfirmed(holds: boolean): asserts holds {
  if (!holds) throw cleanupUnconfirmed();
}
