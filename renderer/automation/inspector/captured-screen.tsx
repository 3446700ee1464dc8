/*
 * Lays a transparent-to-layout set of buttons over a screenshot, one for each element of the
 * capture. The buttons appear only after the image has loaded, and a click reports the element to
 * the parent, which holds the selection. Positions are percentages of the captured area, so they
 * fit at whatever size the picture is drawn.
 */
import { type CSSProperties, type KeyboardEvent, useState } from 'react';
import type { ScreenCapture, UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { nameOfElement } from './element-target.ts';

type Props = {
  capture: ScreenCapture;
  selected: UiElement | undefined;
  onSelect: (element: UiElement) => void;
  onLoad: () => void;
  onError: () => void;
  disabled: boolean;
};

/** The picture of a screen, with buttons for its elements that mouse and arrow keys reach. */
export function CapturedScreen({ capture, selected, onSelect, onLoad, onError, disabled }: Props) {
  const { t } = useTranslation();
  const [isLoaded, setIsLoaded] = useState(false);
  const { elements, screenshotWidth, screenshotHeight } = capture;
  // The tab key enters at the selected element, or at the first one if none is selected. Elements
  // are compared by identity, so `selected` must be an object from this capture; an equal copy
  // would be neither marked nor reachable by tab.
  const entrance = selected ?? elements[0];
  return (
    <div
      className="vostrel-desktop-inspector__screen"
      style={{ '--screen-ratio': screenshotWidth / screenshotHeight } as CSSProperties}
    >
      <img
        src={`data:image/png;base64,${capture.screenshotBase64}`}
        alt={t('desktopInspector.screenshot')}
        className="vostrel-desktop-inspector__screenshot"
        onLoad={({ currentTarget }) => {
          setIsLoaded(true);
          onLoad();
          currentTarget.scrollIntoView({ block: 'nearest' });
        }}
        onError={onError}
      />
      {isLoaded &&
        elements.map((element) => (
          <button
            key={element.id}
            type="button"
            className="vostrel-desktop-inspector__element"
            style={placeOn(capture, element)}
            aria-label={nameOfElement(element)}
            title={nameOfElement(element)}
            aria-pressed={element === selected}
            // One stop for the tab key: a screen may have hundreds of elements.
            tabIndex={element === entrance ? 0 : -1}
            disabled={disabled}
            onClick={() => onSelect(element)}
            onKeyDown={moveFocus}
          />
        ))}
    </div>
  );
}

/**
 * Bounds are taken relative to the origin of the capture. With an origin of 0 and a width of 400,
 * an element at x 100 that is 200 wide gets a left of 25% and a width of 50%.
 */
function placeOn({ originX, originY, width, height }: ScreenCapture, { bounds }: UiElement): CSSProperties {
  return {
    left: `${((bounds.x - originX) / width) * 100}%`,
    top: `${((bounds.y - originY) / height) * 100}%`,
    width: `${(bounds.width / width) * 100}%`,
    height: `${(bounds.height / height) * 100}%`,
  };
}

const steps: Record<string, number | undefined> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** Moves the focus to the next or the previous element. */
function moveFocus(event: KeyboardEvent<HTMLButtonElement>): void {
  const step = steps[event.key];
  const { currentTarget } = event;
  const buttons = [...(currentTarget.parentElement?.querySelectorAll('button') ?? [])];
  // Other keys, such as Enter and Tab, keep their usual effect. For arrows the default is
  // prevented, so that the page doesn't scroll.
  if (!step) return;
  event.preventDefault();
  // The focus wraps at both ends. Of 5 buttons, the last gives (4 + 1) % 5 = 0, the first; the
  // first gives -1 % 5 = -1, which `at` reads as the last.
  buttons.at((buttons.indexOf(currentTarget) + step) % buttons.length)?.focus();
}
