import { type RefObject, useEffect } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { announce } from '../../core/controls/news/announce.ts';
import { isTyping } from '../../core/errors/is-typing.ts';

/** Whoever walks along the projects, the tabs or the history with the keyboard goes on from there. */
const ways = 'nav, [role="tablist"]';

/**
 * Has each screen that opens read out by its heading, which gets the focus unless a control of the screen has taken
 * it. `place` names the screen.
 */
export function useOpenedScreen(area: RefObject<HTMLElement | null>, place: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each place is a screen of its own.
  useEffect(() => {
    const { current } = area;
    if (!current) return undefined;
    const opener = document.activeElement;
    const readOut = () => {
      const heading = findHeading(current);
      if (!heading) return;
      // Screens load, and read what they show, before they have a heading.
      observer.disconnect();
      lead(heading, current, opener);
    };
    const observer = new MutationObserver(readOut);
    observer.observe(current, { subtree: true, childList: true });
    readOut();
    return () => observer.disconnect();
  }, [area, place]);
}

const findHeading = (area: HTMLElement) =>
  [...area.querySelectorAll<HTMLElement>('h1, h2')].find((heading) => heading.checkVisibility());

function lead(heading: HTMLElement, area: HTMLElement, opener: Element | null): void {
  const { activeElement } = document;
  const isLost = isFocusLost() || !activeElement?.checkVisibility();
  if (!isLost) {
    const isAtWay = activeElement?.closest(ways);
    // Anything else in the area belongs to the new screen, such as its first field or the way back.
    const isTaken = activeElement !== opener || area.contains(activeElement) || isTyping();
    if (isAtWay && activeElement === opener) announce(heading.textContent);
    if (isAtWay || isTaken) return;
  }
  heading.tabIndex = -1;
  // The browser would frame it like a control, which it isn't.
  heading.style.outline = 'none';
  heading.focus({ preventScroll: true });
}
