import type { Locator } from 'playwright-core';
import { ask } from './own-world.ts';
import type { PageElement, PageWork } from './page-element.ts';

/*
 * A press may open or close a dialog a while later. Until then, something of the same name may be found in the wrong place.
 */

type Aftermath = {
  /** Whether the page waits for something that it has asked for since the press. */
  isAsking: boolean;
  /** By then, a dialog has come or gone if the page waits for nothing. */
  longestMs: number;
  /** Whether the target's text is judged. */
  isJudged: boolean;
};

/**
 * What the last press may still do: open a dialog with a button like the target, which was pressed, or close the dialog that
 * the target is in. `UNCHANGED` is a dialog that should have closed by now, where the target was pressed and nothing shows it.
 */
type Effect = 'OPENING' | 'CLOSING' | 'UNCHANGED' | null;

/** To be asked before each press, as this also begins to watch them. */
export const afterPress = (target: Locator, aftermath: Aftermath): Promise<Effect> =>
  ask(target, findEffect, aftermath, { timeout: 2000 });

type Press = { at: number; met?: PageElement; dialog?: PageElement | null; shown?: string };
type Page = {
  vostrelPress?: Press;
  addEventListener(type: 'pointerdown', listener: (event: PointerEvent) => void, isFirst: true): void;
};
type PointerEvent = { composedPath(): PageElement[] };

const findEffect: PageWork<Aftermath, Effect> = (target, tools, aftermath) => {
  const { dialogOf, isSameText, isWithin, textOf } = tools;
  const page = globalThis as unknown as Page;
  const read = (dialog: PageElement) => {
    const typed = [...dialog.querySelectorAll('input,textarea,select')].map(({ value }) => value);
    return [textOf(dialog), ...typed].join(' ');
  };
  const field = 'label,input:not([type=submit],[type=button]),textarea,select,[aria-checked]';
  if (!page.vostrelPress) {
    const remember = ([met]: PageElement[]): Press => {
      // Whoever presses a field stays where it is.
      if (!met || met.closest(field)) return { at: 0 };
      const dialog = dialogOf(met);
      return { at: Date.now(), met, dialog, shown: dialog ? read(dialog) : '' };
    };
    page.vostrelPress = { at: 0 };
    const listen = (event: PointerEvent) => {
      page.vostrelPress = remember(event.composedPath());
    };
    page.addEventListener('pointerdown', listen, true);
  }

  const { at, met = null, dialog, shown = '' } = page.vostrelPress;
  const { isAsking, longestMs, isJudged } = aftermath;
  const passedMs = Date.now() - at;
  const isAgain = isWithin(met, target);
  if (isAgain && passedMs < (isAsking ? longestMs : longestMs / 3)) return 'OPENING';
  // Some pages draw a dialog anew while it is at work.
  const present = dialog && dialogOf(target);
  if (!present) return null;
  // The dialog may have refused to save what its field says.
  if (isJudged && target.matches(field)) return 'CLOSING';
  const isUnchanged = isAgain && isSameText(read(present), shown);
  // Another button may stay disabled, such as one for more where there is no more.
  const isAtWork = isAsking || (isAgain && !!met?.closest(':disabled,[aria-disabled=true],[aria-busy=true]'));
  if (isAtWork || passedMs < (isUnchanged ? longestMs * 1.5 : longestMs)) return 'CLOSING';
  return isUnchanged ? 'UNCHANGED' : null;
};
