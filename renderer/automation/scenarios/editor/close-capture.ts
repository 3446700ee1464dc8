import { getDesktopBridge } from '../../../core/transport/desktop-bridge.ts';

/** Leaves the device that an inspector's capture holds. Answers whether that is known to have worked. */
export async function closeCapture(captureId: string): Promise<boolean> {
  try {
    await getDesktopBridge().closeInspector(captureId);
    return true;
  } catch {
    return false;
  }
}
