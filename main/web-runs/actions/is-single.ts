import type { Locator } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';

/** Whether the element is there. Fails if there are several, as nobody knows which is meant. */
export async function isSingle(target: Locator): Promise<boolean> {
  const count = await target.count();
  if (count > 1) throw new LocalWebBoundaryError('TARGET_AMBIGUOUS');
  return count === 1;
}
