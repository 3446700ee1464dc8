import type { DesktopBridge } from '../../../../shared/contracts/channels/desktop-bridge.ts';
import { getDesktopBridge } from '../../transport/desktop-bridge.ts';

/** The way to the devices of this computer, which only the desktop application has. */
export function requireDesktopConnection(): DesktopBridge {
  const bridge = getDesktopBridge();
  if (!bridge) throw new Error('Desktop connection unavailable');
  return bridge;
}
