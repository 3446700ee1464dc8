import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';

const pauseMs = 50;
/** What comes and goes by itself covers others for less time. */
const patientLooks = 10;

/** What could be seen when a text was typed. What has come with it, such as suggestions, goes once its field is left. */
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

  /** A calendar or a list has something to choose. Whatever else comes over a page, such as a loader, goes by itself. */
  const hasChoice = (box: PageElement) => {
    const texts = [...box.querySelectorAll('*')].filter(({ childElementCount }) => childElementCount === 0);
    return new Set(texts.map(({ textContent }) => textContent.trim()).filter(Boolean)).size > 3;
  };
  const covers = (box: PageElement, part: PageElement) => {
    const { left, top, right, bottom } = box.getBoundingClientRect();
    const { left: x, top: y, width, height } = part.getBoundingClientRect();
    const [middle, center] = [x + width / 2, y + height / 2];
    return left <= middle && middle <= right && top <= center && center <= bottom;
  };
  const isHidden = (part: PageElement) => {
    let box = metAt(part);
    while (box && !isWithin(target, box) && !isWithin(typing.field, box)) {
      if (covers(box, part) && hasChoice(box)) return true;
      box = parentOf(box);
    }
    return false;
  };
  if (parts.some((one) => isWithin(metAt(one), one)) || !parts.some(isHidden)) return null;
  typing.covered = target;
  return target;
};

/**
 * Finds a blank place around the field and the target, or else beside the field: farther out a click may close the dialog
 * that they are in. Where there is none, the field only loses the focus.
 */
const findBlank: PageWork<undefined, { x: number; y: number } | null> = (_, tools) => {
  const { elementAt, focused, isWithin, parentOf, styleOf } = tools;
  const { field, covered } = (globalThis as unknown as PageApis).vostrelTyping ?? {};
  if (!field || !covered) return null;
  const boxes: PageElement[] = [];
  for (let box = parentOf(field.isConnected ? field : covered); box; box = parentOf(box)) boxes.push(box);
  const shared = boxes.filter((box) => isWithin(covered, box));
  const beside = boxes.filter((box) => !shared.includes(box)).reverse();
  const farther = shared.slice(1);
  const edge = farther.findIndex(
    (box) => /absolute|fixed/.test(styleOf(box).position ?? '') || box.matches('dialog,[role=dialog]'),
  );
  for (const box of [...shared.slice(0, 1), ...beside, ...farther.slice(0, edge < 0 ? undefined : edge)]) {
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
