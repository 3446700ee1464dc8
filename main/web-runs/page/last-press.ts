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
  /** Whether a text is typed into the target. */
  isFilled: boolean;
};

/**
 * What the last press may still do: open a dialog with a button like the target, which was pressed, or close the dialog that
 * the target is in. `UNCHANGED` is a dialog that should have closed by now, where the target was pressed and nothing shows it.
 * With its answer, the site may empty a field that it has taken the text of: `EMPTYING`.
 */
type Effect = 'OPENING' | 'CLOSING' | 'UNCHANGED' | 'EMPTYING' | null;

/** To be asked before each press, as this also begins to watch them. */
export const afterPress = (target: Locator, aftermath: Aftermath): Promise<Effect> =>
  ask(target, findEffect, aftermath, { timeout: 2000 });

type Press = {
  at: number;
  met?: PageElement;
  dialog?: PageElement | null;
  shown?: string;
  /** What the dialog's fields held when it was pressed. */
  held?: (string | undefined)[];
};
type Page = {
  vostrelPress?: Press;
  addEventListener(
    type: 'pointerdown' | 'click',
    listener: (event: PointerEvent) => void,
    isFirst: true,
  ): void;
};
type PointerEvent = { composedPath(): PageElement[] };

const findEffect: PageWork<Aftermath, Effect> = (target, tools, aftermath) => {
  const { dialogOf, isSameText, isWithin, textOf } = tools;
  const page = globalThis as unknown as Page;
  const valuesIn = (dialog: PageElement) =>
    [...dialog.querySelectorAll('input,textarea,select')].map(({ value }) => value);
  const read = (dialog: PageElement) => [textOf(dialog), ...valuesIn(dialog)].join(' ');
  const field = 'label,input:not([type=submit],[type=button]),textarea,select,[aria-checked]';
  if (!page.vostrelPress) {
    const remember = ([met]: PageElement[]): Press => {
      // Whoever presses a field stays where it is.
      if (!met || met.closest(field)) return { at: 0 };
      const dialog = dialogOf(met);
      if (!dialog) return { at: Date.now(), met };
      return { at: Date.now(), met, dialog, shown: read(dialog), held: valuesIn(dialog) };
    };
    page.vostrelPress = { at: 0 };
    const listen = (event: PointerEvent) => {
      page.vostrelPress = remember(event.composedPath());
    };
    page.addEventListener('pointerdown', listen, true);
    // The press has left a field, which may have written its value anew by then.
    const listenOn = () => {
      const { dialog, held } = page.vostrelPress ?? {};
      if (dialog) held?.push(...valuesIn(dialog));
    };
    page.addEventListener('click', listenOn, true);
  }

  const { at, met = null, dialog, shown = '', held = [] } = page.vostrelPress;
  const { isAsking, longestMs, isJudged, isFilled } = aftermath;
  const passedMs = Date.now() - at;
  const isAgain = isWithin(met, target);
  if (isAgain && passedMs < (isAsking ? longestMs : longestMs / 3)) return 'OPENING';
  if (isFilled && target.value && isAsking && passedMs < longestMs) return 'EMPTYING';
  // Some pages draw a dialog anew while it is at work.
  const present = dialog && dialogOf(target);
  if (!present) return null;
  // The dialog may have refused to save what its field says, unless that has only come with the press.
  const isOld = target.value === undefined || held.includes(target.value);
  if (isJudged && isOld && target.matches(field)) return 'CLOSING';
  const isUnchanged = isAgain && isSameText(read(present), shown);
  // Another button may stay disabled, such as one for more where there is no more.
  const isAtWork = isAsking || (isAgain && !!met?.closest(':disabled,[aria-disabled=true],[aria-busy=true]'));
  if (isAtWork || passedMs < (isUnchanged ? longestMs * 1.5 : longestMs)) return 'CLOSING';
  return isUnchanged ? 'UNCHANGED' : null;
};
