import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';

/** The local targets with a run in progress, or with one that may have left something behind. */
const activeLocalTargets = new Set<string>();

export function occupyLocalTarget(localTargetId: string): void {
  if (activeLocalTargets.has(localTargetId)) throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
  activeLocalTargets.add(localTargetId);
}

/** Only once it is proven that nothing of the target's run is left. */
export const releaseLocalTarget = (localTargetId: string) => activeLocalTargets.delete(localTargetId);
