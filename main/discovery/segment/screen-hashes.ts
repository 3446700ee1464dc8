import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import { sha256Hex } from '../run/discovery-scope.ts';
import { isInside } from './name-by-content.ts';
import { type ExploredApp, hasOwnId } from './screen-candidates.ts';

export const hashOf = (value: unknown) => sha256Hex(JSON.stringify(value));
const plainText = (text = '') => text.normalize('NFKC').replace(/\s+/g, ' ').trim();

/** The service and the loop guard recognise a screen by these hashes, which also depend on the order of the fields. */
export function hashScreen(capture: ScreenCapture, app: ExploredApp) {
  const { appPackage } = app;
  const { elements, width, height, orientation, screenshotBase64 } = capture;
  const structure = elements.map(
    ({ className, resourceId, accessibilityId, bounds, clickable, enabled }) => ({
      role: className,
      resourceId: resourceId ?? null,
      accessibilityId: accessibilityId ?? null,
      bounds: { x: bounds.x, y: bounds.y, width: bounds.width, height: bounds.height },
      clickable,
      enabled,
    }),
  );
  const kinds = new Set(
    elements.map(({ className, resourceId }) => JSON.stringify([className, resourceId ?? null])),
  );
  /** Without an id of the app on anything that matters, nearly all its screens are of the same kinds of elements. */
  const isTold =
    !isDrawn(capture) &&
    elements.some(
      (element) => hasOwnId(element, app) && (element.clickable || element.text || element.accessibilityId),
    );
  const text = elements.map(({ className, text, accessibilityId, scrollable }) => [
    className,
    plainText(text),
    plainText(accessibilityId),
    scrollable,
  ]);

  const fingerprint = hashOf({ appPackage, structure, width, height, orientation });
  const imageChecksum = sha256Hex(Buffer.from(screenshotBase64, 'base64'));
  return {
    fingerprint,
    imageChecksum,
    stateFingerprint: hashOf({ fingerprint, imageChecksum, text }),
    /** The kind of screen, whatever it shows at the moment. */
    ...(isTold && { screenKey: hashOf({ appPackage, orientation, kinds: [...kinds].toSorted() }) }),
  };
}

/**
 * Whether most of the screen is Compose's, Flutter's or React Native's, whose elements have no ids of Android's kind; a bar
 * of tabs beside it may have some. This is told by what they stand in, which is there before they are.
 */
function isDrawn({ elements, width, height }: ScreenCapture): boolean {
  const isPage = elements.some(({ className }) => className === 'android.webkit.WebView');
  const named = elements.filter(({ resourceId }) => resourceId?.includes(':id/'));
  return elements.some((element, index) => {
    const { className, accessibilityId, bounds } = element;
    if (2 * bounds.width * bounds.height < width * height) return false;
    if (className.endsWith('.ComposeView')) return true;
    const next = elements[index + 1];
    // Android's own views of these names hold nothing, or something with an id, but for a map that its name tells of,
    // whose places stand in it.
    if (isPage || accessibilityId || !next || !isInside(next, element)) return false;
    if (className === 'android.view.View') return true;
    const holdsIds = () => named.some((other) => other === element || isInside(other, element));
    return className === 'android.view.ViewGroup' && !holdsIds();
  });
}
