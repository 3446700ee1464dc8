import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { isSafeCandidateLabel } from '../../../shared/contracts/discovery/exploring/risky-label.ts';
import { holdsMiddle, readContent } from './name-by-content.ts';

/**
 * Whether an element fills the screen behind other things. A tap on it closes a sheet, a dialog or the keyboard at worst,
 * so it needs no words to be harmless. Where something loads, it keeps taps off the screen.
 */
export function isBackdrop(capture: ScreenCapture, element: UiElement, index: number): boolean {
  const { className: role, text, accessibilityId, bounds } = element;
  const fillsScreen = 2 * bounds.width * bounds.height > capture.width * capture.height;
  if (!fillsScreen || !element.clickable || element.editable) return false;
  const words = [text, accessibilityId, readContent(capture, element, index).text].filter(Boolean);
  const isLoading = capture.elements.some(
    (other) => isSpinner.test(other.className) && holdsMiddle(other.bounds, bounds),
  );
  return !isLoading && isSafeCandidateLabel({ role, text: words.join(' ') || 'Close' });
}

const isSpinner = /ProgressBar|ProgressIndicator|ActivityIndicator/;
