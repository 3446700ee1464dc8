import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';

const pauseMs = 50;
/** What comes and goes by itself covers others for less time. */
const patientLooks = 10;

/** What can be seen when a text is typed. Whatever its field opens, such as a calendar, comes later and covers it. */
type Typing = { field: PageElement; seen: WeakSet<PageElement>; covered?: PageElement };
type PageApis = {
  vostrelTyping?: Typing;
  addEventListener(type: 'pointerdown', listener: () => void, options: { capture: true; once: true }): void;
};

export const rememberTyping: PageWork<undefined, null> = (field, { isSeen }) => {
  const page = globalThis as unknown as PageApis;
  const seen = new WeakSet([...field.ownerDocument.querySelectorAll('body *')].filter(isSeen));
  page.vostrelTyping = { field, seen };
  // Whoever presses anything has left the field.
  page.addEventListener('pointerdown', () => delete page.vostrelTyping, { capture: true, once: true });
  return null;
};

/**
 * Presses what the field before may cover with its calendar. As that may open at any time, the driver looks for it before
 * each of its tries.
 */
export async function pressPastField(
  target: Locator,
  press: () => Promise<void>,
  signal: AbortSignal,
): Promise<void> {
  const page = target.page();
  const covered = partOf(target, coveredSinceTyping);
  // The press tells what went wrong meanwhile.
  const leave = () => leaveField(target, signal).catch(() => undefined);
  await page.addLocatorHandler(covered, leave, { noWaitAfter: true });
  try {
    await press();
  } finally {
    await page.removeLocatorHandler(covered);
  }
}

/** What a field has opened over others goes once somebody clicks elsewhere. */
export async function leaveField(target: Locator, signal: AbortSignal): Promise<void> {
  const page = target.page();
  const covered = partOf(target, coveredSinceTyping);
  for (let looks = 1; !signal.aborted && (await covered.count()) > 0; looks += 1) {
    const spot = looks % patientLooks === 0 && (await ask(page.locator('css=html'), findBlank));
    if (spot) await page.mouse.click(spot.x, spot.y);
    await wait(pauseMs);
  }
}

const coveredSinceTyping: PageWork<undefined, PageElement | null> = (target, tools) => {
  const { isWithin, metAt, parentOf } = tools;
  const { vostrelTyping: typing } = globalThis as unknown as PageApis;
  if (!typing || isWithin(typing.field, target) || isWithin(target, typing.field)) return null;
  const parts = [target.closest('button,a,[role=button],[role=link]') ?? target, ...(target.labels ?? [])];
  // What has come with the text would go, too.
  if (!parts.some((one) => typing.seen.has(one))) return null;

  /** Whatever else comes over a page, such as a loader, goes by itself. */
  const isCalendar = (box: PageElement) => {
    const texts = [...box.querySelectorAll('*')].map(({ textContent }) => textContent.trim());
    return new Set(texts.filter((text) => /^\p{Nd}{1,2}\D?$/u.test(text))).size > 20;
  };
  const met = parts.map(metAt);
  if (parts.some((one, index) => isWithin(met[index] ?? null, one))) return null;
  for (let cover of met) {
    for (; cover && !typing.seen.has(cover) && !isWithin(target, cover); cover = parentOf(cover)) {
      if (!isCalendar(cover)) continue;
      typing.covered = target;
      return target;
    }
  }
  return null;
};

/**
 * Finds a blank place around the field and the target, as near as can be, or else around the field. Where there is none,
 * the field only loses the focus.
 */
const findBlank: PageWork<undefined, { x: number; y: number } | null> = (_, tools) => {
  const { boxesOf, elementAt, focused, isWithin, parentOf, styleOf } = tools;
  const { field, covered } = (globalThis as unknown as PageApis).vostrelTyping ?? {};
  if (!field || !covered) return null;
  const isFixed = (one: PageElement | null): boolean =>
    !!one && (styleOf(one).position === 'fixed' || isFixed(parentOf(one)));
  /** A click beside a dialog closes it. */
  const isBesideDialog = (box: PageElement) => {
    const { left, top, right, bottom } = box.getBoundingClientRect();
    const fillsWindow = left <= 0 && top <= 0 && !elementAt(right + 1, 1) && !elementAt(1, bottom + 1);
    return fillsWindow && isFixed(box);
  };

  const around: PageElement[] = [];
  const inner = field.isConnected ? field : covered;
  for (let box = parentOf(inner); box && !isBesideDialog(box); box = parentOf(box)) {
    around.push(box);
    const isPanel = /absolute|fixed/.test(styleOf(box).position ?? '') || box.matches('dialog,[role=dialog]');
    if (isPanel && isWithin(covered, box)) break;
  }
  const own = boxesOf(inner);
  const places = [
    ...around.filter((box) => isWithin(covered, box)),
    ...around.filter((box) => !own.includes(box)),
  ];
  for (const box of places) {
    if (box.matches('label') || styleOf(box).cursor === 'pointer') continue;
    const { left, top, right, bottom } = box.getBoundingClientRect();
    // Below the window there is nothing to meet.
    for (let y = Math.max(top, 0) + 4; y < bottom && elementAt(4, y); y += 8) {
      for (let x = Math.max(left, 0) + 4; x < right; x += 8) {
        if (elementAt(x, y) === box) return { x, y };
      }
    }
  }
  focused()?.blur();
  return null;
};
