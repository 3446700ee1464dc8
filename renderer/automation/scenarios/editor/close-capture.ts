import { getDesktopBridge } from '../../../core/transport/get-desktop-bridge.ts';

/** Closes a capture, which releases its device; answers whether that worked. */
export async function closeCapture(captureId: string): Promise<boolean> {
  try {
    await getDesktopBridge().closeInspector(captureId);
    return true;
  } catch {
    return false;
  }
}
