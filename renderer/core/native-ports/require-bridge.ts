import type { DesktopBridge } from '../../../shared/contracts/channels/desktop-bridge.ts';
import { getDesktopBridge } from '../transport/desktop-bridge.ts';

/** The way to the main process, for work that is of no use without it. */
export function requireBridge(): DesktopBridge {
  const bridge = getDesktopBridge();
  if (!bridge) throw new Error('Desktop API bridge unavailable');
  return bridge;
}
