import { hasOpenWork, onOpenWorkChange } from '../core/session/open-work.ts';
import { getDesktopBridge } from '../core/transport/get-desktop-bridge.ts';

/** Has the main process know whether work would be lost if the application ended now. */
export function reportOpenWork(): () => void {
  const report = () =>
    void getDesktopBridge()
      .setOpenWork(hasOpenWork())
      .catch(() => {});
  if (hasOpenWork()) report();
  return onOpenWorkChange(report);
}
