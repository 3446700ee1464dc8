import type { DesktopBridge } from '../../../shared/contracts/channel-map.ts';
import { getDesktopBridge } from '../transport/desktop-bridge.ts';
import { getRequestEpoch } from '../transport/request-epoch.ts';

/** Runs a call for the present session. Its result is lost when another session took over meanwhile. */
export async function withinSession<Result>(
  call: () => Promise<Result>,
  sessionChanged: () => Error,
): Promise<Result> {
  const epoch = getRequestEpoch();
  const result = await call();
  if (getRequestEpoch() !== epoch) throw sessionChanged();
  return result;
}

export function requireBridge(): DesktopBridge {
  const bridge = getDesktopBridge();
  if (!bridge) throw new Error('Desktop API bridge unavailable');
  return bridge;
}
