import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';
import { actOnSingle } from './act-on-single.ts';
import { leaveField, pressPastField } from './press-past-field.ts';
import { late, until } from './until.ts';

/** For what may be gone by the time it is looked at. */
const soon = { timeout: 2000 };

/** Presses an element as a user does: where a check box is hidden under its label, the label. */
export async function press(target: Locator, start: () => void, signal: AbortSignal): Promise<void> {
  const label = partOf(target, seenLabel);
  const act = async () => {
    const position = await until(async () => {
      // Covered, it can't be told from its label.
      await leaveField(target, signal);
      const pressed = await ask(target, findPressed, undefined, soon);
      if (pressed === 'ITSELF') return undefined;
      const spot = pressed && (await ask(label, findSpot, undefined, soon));
      if (!spot || (await target.isDisabled(soon))) throw late();
      return spot;
    }, signal);
    if (position) await ask(target, rememberBox);
    start();
    const pressFor = (options: { delay: number }) =>
      position ? label.click({ ...options, position }) : target.click(options);
    await pressPastField(target, pressFor, signal);
    if (position) await untilTurned(target, signal);
  };
  await actOnSingle(target, act, signal);
}

async function untilTurned(target: Locator, signal: AbortSignal): Promise<void> {
  const page = target.page().locator('css=html');
  await until(async () => {
    // Some are gone once they are ticked, such as a task of a list.
    if ((await target.count()) > 0 && !(await ask(page, hasTurned))) throw late();
  }, signal);
}

type Memory = { vostrelBox?: { box: PageElement; state: string } };

const rememberBox: PageWork<undefined, null> = (box) => {
  // Some sites keep the state of a switch beside its input.
  const state = box.getAttribute('aria-checked') ?? String(box.checked);
  (globalThis as Memory).vostrelBox = { box, state };
  return null;
};

/** Also if the box has gone with its page, and the next one has such a box, too. */
const hasTurned: PageWork<undefined, boolean> = () => {
  const { vostrelBox: memory } = globalThis as Memory;
  if (!memory?.box.isConnected) return true;
  const { box, state: before } = memory;
  const state = box.getAttribute('aria-checked') ?? String(box.checked);
  return state !== before || (box.type === 'radio' && state === 'true');
};

const seenLabel: PageWork<undefined, PageElement | null> = (field, { isSeen }) =>
  [...(field.labels ?? [])].find(isSeen) ?? null;

/**
 * A check box or radio button that can't be pressed itself has a label for it. Which of them it is can't be told while
 * something else lies over both, such as a loader.
 */
const findPressed: PageWork<undefined, 'ITSELF' | 'LABEL' | null> = (field, tools) => {
  if (!tools.isTicked(field)) return 'ITSELF';
  const labels = [...(field.labels ?? [])].filter(tools.isSeen);
  const met = tools.metAt(field);
  if (met === field || labels.length === 0) return 'ITSELF';
  const { width, height } = field.getBoundingClientRect();
  const { pointerEvents, clip, clipPath } = tools.styleOf(field);
  const isHidden =
    !met ||
    width <= 1 ||
    height <= 1 ||
    pointerEvents === 'none' ||
    clip !== 'auto' ||
    clipPath !== 'none' ||
    !field.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  return isHidden || labels.some((label) => tools.isWithin(met, label)) ? 'LABEL' : null;
};

/** Where a press on the label meets no link or button in it, and nothing that lies over it. */
const findSpot: PageWork<undefined, { x: number; y: number } | null> = (label, tools) => {
  tools.metAt(label);
  const { left, top, width, height } = label.getBoundingClientRect();
  const isFree = (x: number, y: number) => {
    let met = tools.elementAt(x, y);
    if (!tools.isWithin(met, label)) return false;
    for (; met && met !== label; met = tools.parentOf(met)) {
      if (met.matches('a,button,select,textarea,summary,[role=link],[role=button]')) return false;
    }
    return true;
  };
  for (const part of [0.5, 0.25, 0.75, 0.1, 0.9]) {
    for (let x = 3; x < width; x += 6) {
      if (isFree(left + x, top + height * part)) {
        return { x: x - label.clientLeft, y: height * part - label.clientTop };
      }
    }
  }
  return null;
};
