import { getDesktopBridge } from '../../../core/transport/desktop-bridge.ts';

/** Leaves the device after a save has used its screen. Answers whether that is known to have worked. */
export async function closeCaptures(captureIds: Iterable<string>): Promise<boolean> {
  const close = getDesktopBridge()?.closeInspector;
  const endings = [...new Set(captureIds)].map(async (captureId) => close?.(captureId));
  const outcomes = await Promise.allSettled(endings);
  return close !== undefined && outcomes.every(({ status }) => status === 'fulfilled');
}
