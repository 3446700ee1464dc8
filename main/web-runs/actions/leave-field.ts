import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';

const pauseMs = 50;
/** What comes and goes by itself covers others for less time. */
const patientLooks = 10;

type Memory = { vostrelTyping?: { field: PageElement; seen: WeakSet<PageElement> } };

/** Remembers what can be seen before a text is typed, and so what its field opens. */
export const rememberTyping: PageWork<undefined, null> = (field, { isSeen }) => {
  const seen = new WeakSet([...field.ownerDocument.querySelectorAll('body *')].filter(isSeen));
  (globalThis as Memory).vostrelTyping = { field, seen };
  return null;
};

/** What a field has opened over others, such as its calendar, goes once somebody clicks elsewhere. */
export async function leaveField(target: Locator, signal: AbortSignal): Promise<void> {
  let hasClicked = false;
  for (let looks = 1; !signal.aborted; looks += 1) {
    if ((await partOf(target, coveredSinceTyping).count()) === 0) return;
    if (looks % patientLooks === 0) {
      // Something else lies there, and the driver waits for that.
      if (hasClicked) return;
      const spot = await ask(target, findBlank);
      if (spot) await target.page().mouse.click(spot.x, spot.y);
      hasClicked = !!spot;
    }
    await wait(pauseMs);
  }
}

const coveredSinceTyping: PageWork<undefined, PageElement | null> = (target, { isWithin, metAt }) => {
  const memory = globalThis as Memory;
  const { vostrelTyping: typing } = memory;
  if (!typing || isWithin(typing.field, target) || isWithin(target, typing.field)) return null;
  const parts = [target.closest('button,a,[role=button],[role=link]') ?? target, ...(target.labels ?? [])];
  // What has come with the text would go, too.
  const isOlder = parts.some((one) => typing.seen.has(one));
  if (isOlder && !parts.some((one) => isWithin(metAt(one), one))) return target;
  delete memory.vostrelTyping;
  return null;
};

/**
 * Finds a blank place around the field and the target, as near as can be: farther out a click may close the dialog that
 * they are in. Where there is none, the field only loses the focus.
 */
const findBlank: PageWork<undefined, { x: number; y: number } | null> = (target, tools) => {
  const { elementAt, focused, isWithin, parentOf, styleOf } = tools;
  const field = (globalThis as Memory).vostrelTyping?.field;
  for (let box = parentOf(target); box; box = parentOf(box)) {
    const { cursor, position = '' } = styleOf(box);
    if ((field?.isConnected && !isWithin(field, box)) || box.matches('label') || cursor === 'pointer')
      continue;
    const { left, top, right, bottom } = box.getBoundingClientRect();
    for (let y = Math.max(top, 0) + 4; y < bottom && elementAt(4, y); y += 8) {
      for (let x = Math.max(left, 0) + 4; x < right; x += 8) {
        if (elementAt(x, y) === box) return { x, y };
      }
    }
    if (/absolute|fixed/.test(position) || box.matches('dialog,[role=dialog]')) break;
  }
  focused()?.blur();
  return null;
};
