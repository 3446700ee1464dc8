import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';
import { late, until } from './until.ts';

/** Presses an element as a user does: where a check box is hidden under its label, the label. */
export async function press(target: Locator, start: () => void, signal: AbortSignal): Promise<void> {
  const label = partOf(target, coveringLabel);
  if ((await label.count()) === 0) {
    start();
    return target.click();
  }
  const before = await ask(target, checkState);
  const position = await until(async () => {
    const spot = await ask(label, findSpot);
    if (!spot || (await target.isDisabled())) throw late();
    return spot;
  }, signal);
  start();
  await label.click({ position });
  await until(async () => {
    // Some are gone once they are ticked, such as a task of a list.
    if ((await target.count()) === 0) return;
    const state = await ask(target, checkState);
    const isSet = state.isRadio && state.isChecked;
    if (!isSet && state.isChecked === before.isChecked) throw late();
  }, signal);
}

/** Some sites keep the state of a switch beside its input. */
const checkState: PageWork<undefined, { isChecked: boolean; isRadio: boolean }> = (field) => ({
  isChecked: (field.getAttribute('aria-checked') ?? String(field.checked)) === 'true',
  isRadio: field.type === 'radio',
});

/** The label of a check box or radio button that can't be pressed itself. */
const coveringLabel: PageWork<undefined, PageElement | null> = (field, tools) => {
  if (!field.matches('input:is([type=checkbox],[type=radio])')) return null;
  const labels = [...(field.labels ?? [])].filter(tools.isSeen);
  const met = tools.metAt(field);
  if (met === field) return null;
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
  const isCovered = labels.some((label) => tools.isWithin(met, label));
  return isHidden || isCovered ? (labels[0] ?? null) : null;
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
