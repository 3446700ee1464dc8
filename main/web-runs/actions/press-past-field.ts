import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';

const pauseMs = 50;
/** What comes and goes by itself covers others for less time. */
const patientLooks = 10;
/** Some sites take a date only a moment after its field is left, and a user's press lasts longer than the driver's. */
const pressMs = 50;

/** What could be seen when a field was first typed into. What has come with it, such as suggestions, goes once its field is left. */
type Typing = {
  field: PageElement;
  seen: WeakSet<PageElement>;
  covered?: PageElement;
  /** Where a click hasn't helped. */
  tried: WeakSet<PageElement>;
  /** The next press is one of ours beside the field, which may not be enough. */
  isLeaving?: boolean;
};
type PageApis = {
  vostrelTyping?: Typing;
  addEventListener(type: 'pointerdown', listener: () => void, isFirst: true): void;
  removeEventListener(type: 'pointerdown', listener: () => void, isFirst: true): void;
};

export const rememberTyping: PageWork<undefined, null> = (field, { isSeen }) => {
  const page = globalThis as unknown as PageApis;
  const { vostrelTyping: last } = page;
  const seen =
    last?.field === field
      ? last.seen
      : new WeakSet([...field.ownerDocument.querySelectorAll('body *')].filter(isSeen));
  page.vostrelTyping = { field, seen, tried: new WeakSet() };
  if (last) return null;
  // Whoever presses anything else has left the field.
  const forget = () => {
    const { vostrelTyping: typing } = page;
    if (typing?.isLeaving) {
      typing.isLeaving = false;
      return;
    }
    delete page.vostrelTyping;
    page.removeEventListener('pointerdown', forget, true);
  };
  page.addEventListener('pointerdown', forget, true);
  return null;
};

/**
 * Presses what the field before may cover with its calendar. As that may open at any time, the driver looks for it before
 * each of its tries.
 */
export async function pressPastField(
  target: Locator,
  press: (options: { delay: number }) => Promise<void>,
  signal: AbortSignal,
): Promise<void> {
  const page = target.page();
  const covered = partOf(target, coveredSinceTyping);
  const delay = (await partOf(target, seenBeforeTyping).count()) > 0 ? pressMs : 0;
  // The press tells what went wrong meanwhile.
  const leave = () => leaveField(target, signal).catch(() => undefined);
  await page.addLocatorHandler(covered, leave, { noWaitAfter: true });
  try {
    await press({ delay });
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

/** Some sites answer to a text only when its field is left, as people do before they look. */
export const leaveTypedField = (page: Page): Promise<null> => ask(page.locator('css=html'), blurTyped);

const blurTyped: PageWork<undefined, null> = (_, { focused }) => {
  const { vostrelTyping: typing } = globalThis as unknown as PageApis;
  if (typing && typing.field === focused()) typing.field.blur();
  return null;
};

/** A suggestion that has come with the text may go while it is pressed. */
const seenBeforeTyping: PageWork<undefined, PageElement | null> = (target) =>
  (globalThis as unknown as PageApis).vostrelTyping?.seen.has(target) ? target : null;

const coveredSinceTyping: PageWork<undefined, PageElement | null> = (target, tools) => {
  const { elementAt, isWithin, metAt, parentOf } = tools;
  const { vostrelTyping: typing } = globalThis as unknown as PageApis;
  if (!typing || isWithin(typing.field, target) || isWithin(target, typing.field)) return null;
  const parts = [target.closest('button,a,[role=button],[role=link]') ?? target, ...(target.labels ?? [])];
  // What has come with the text would go, too.
  if (!parts.some((one) => typing.seen.has(one))) return null;

  const middleOf = (one: PageElement): [number, number] => {
    const { left, top, width, height } = one.getBoundingClientRect();
    return [left + width / 2, top + height / 2];
  };
  const isAt = (box: PageElement, [x, y]: [number, number]) => {
    const { left, top, right, bottom } = box.getBoundingClientRect();
    return left <= x && x <= right && top <= y && y <= bottom;
  };
  const countTexts = (box: PageElement) => {
    const nodes = [box, ...box.querySelectorAll('*')].flatMap(({ childNodes }) => [...childNodes]);
    const texts = nodes.filter(({ nodeType }) => nodeType === 3).map(({ textContent }) => textContent.trim());
    return new Set(texts.filter(Boolean)).size;
  };
  /**
   * A calendar has much to choose from, and a short list leaves its field free. Whatever else comes over a page, such as a
   * loader, goes by itself.
   */
  const isHidden = (part: PageElement) => {
    const covers: PageElement[] = [];
    for (
      let box = metAt(part);
      box && !isWithin(target, box) && !isWithin(typing.field, box);
      box = parentOf(box)
    ) {
      if (isAt(box, middleOf(part))) covers.push(box);
    }
    const most = Math.max(0, ...covers.map(countTexts));
    const isFree = () => covers.every((box) => !isWithin(elementAt(...middleOf(typing.field)), box));
    return most > 3 || (most > 0 && typing.field.isConnected && isFree());
  };
  if (parts.some((one) => isWithin(metAt(one), one)) || !parts.some(isHidden)) return null;
  typing.covered = target;
  return target;
};

/**
 * Finds a blank place around the field and the target, or else beside the field. If that doesn't help, the field loses the
 * focus, and then places farther out come, though never those beside the dialog that both are in: that would close it.
 */
const findBlank: PageWork<undefined, { x: number; y: number } | null> = (_, tools) => {
  const { elementAt, focused, isWithin, parentOf, styleOf } = tools;
  const { vostrelTyping: typing } = globalThis as unknown as PageApis;
  if (!typing?.covered) return null;
  const { field, covered, tried } = typing;
  const boxes: PageElement[] = [];
  for (let box = parentOf(field.isConnected ? field : covered); box; box = parentOf(box)) boxes.push(box);
  const shared = boxes.filter((box) => isWithin(covered, box));
  const beside = boxes.filter((box) => !shared.includes(box)).reverse();
  const layer = shared.findIndex(
    (box) => /absolute|fixed/.test(styleOf(box).position ?? '') || box.matches('dialog,[role=dialog]'),
  );
  let farther = shared.slice(1, layer < 0 ? undefined : layer);
  // What covers the window is often more than the dialog that is painted in it.
  if (shared[layer] && styleOf(shared[layer]).position === 'fixed') {
    const panel = shared.findIndex((box) => styleOf(box).backgroundColor !== 'rgba(0, 0, 0, 0)');
    if (panel >= 0 && panel < layer) farther = shared.slice(1, panel + 1);
  }
  for (const box of [...shared.slice(0, 1), ...beside, field, ...farther]) {
    if (tried.has(box)) continue;
    if (box === field) {
      tried.add(box);
      focused()?.blur();
      return null;
    }
    if (box.matches('label') || styleOf(box).cursor === 'pointer') continue;
    const { left, top, right, bottom } = box.getBoundingClientRect();
    // Below the window there is nothing to meet.
    for (let y = Math.max(top, 0) + 4; y < bottom && elementAt(4, y); y += 8) {
      for (let x = Math.max(left, 0) + 4; x < right; x += 8) {
        if (elementAt(x, y) !== box) continue;
        tried.add(box);
        typing.isLeaving = true;
        return { x, y };
      }
    }
  }
  return null;
};
