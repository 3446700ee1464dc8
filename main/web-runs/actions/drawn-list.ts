import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { ask, partOf } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';
import { isSingle } from './is-single.ts';
import { late } from './until.ts';

/** How often a list is looked through before its field is asked for the option, or pressed once more. */
const searchAfter = 6;
const pressAfter = 12;

/** The list of a field that a site draws itself, and the option that is wanted of it. */
export class DrawnList {
  readonly #field: Locator;
  readonly #value: string;
  readonly #page: Locator;
  #tries = 0;
  #hasSearched = false;

  constructor(field: Locator, value: string) {
    this.#field = field;
    this.#value = value;
    this.#page = field.page().locator('css=html');
  }

  /** What is there before the list comes is no part of it. */
  async remember(): Promise<void> {
    await ask(this.#field, rememberPage, this.#value);
  }

  async open(): Promise<void> {
    await partOf(await this.#findField(), pressable).click();
  }

  async findOption(): Promise<Locator> {
    const page = this.#field.page();
    const named = page.getByRole('option', { name: this.#value, exact: true }).filter({ visible: true });
    const alike = partOf(this.#page, newTexts, this.#value);
    for (const options of [named, alike].map((found) => partOf(found, reachable))) {
      if (await isSingle(options)) return options;
    }
    // Lists that are still moving can't be pressed yet.
    if ((await named.or(alike).count()) === 0) await this.#lookFurther();
    throw late();
  }

  /** Long lists have only those options that are in sight, or that somebody searches for. */
  async #lookFurther(): Promise<void> {
    this.#tries += 1;
    if (this.#tries === searchAfter) {
      const search = partOf(this.#page, searchField);
      if ((await search.count()) !== 1) return;
      this.#hasSearched = true;
      await search.fill(this.#value);
    } else if (this.#tries % pressAfter === 0 && (await this.#readExpanded()) === 'false') {
      await this.open();
    } else {
      await ask(await this.#findField(), scrollList);
    }
  }

  async #readExpanded(): Promise<string | null> {
    return (await this.#findField()).getAttribute('aria-expanded');
  }

  /** While the list is open, many sites hide all else from those who look for names. */
  async #findField(): Promise<Locator> {
    const kept = partOf(this.#page, keptField);
    return (await kept.count()) > 0 ? kept : this.#field;
  }

  async #findChoice(): Promise<'DRAWN' | 'TYPED' | null> {
    return ask(await this.#findField(), choiceShown, this.#value);
  }

  async isChosen(option: Locator): Promise<boolean> {
    return (await this.#findChoice()) !== null && (await isSelected(option));
  }

  /** Whether the field shows the choice. What was only typed there is none. */
  async isDone(option: Locator): Promise<boolean> {
    const shown = await this.#findChoice();
    return shown === 'DRAWN' || (shown === 'TYPED' && (!this.#hasSearched || (await isSelected(option))));
  }

  /** Where several can be chosen, the list stays open and would cover what comes next. */
  async close(option: Locator, signal: AbortSignal): Promise<void> {
    for (let tries = 0; (await option.count()) > 0 && tries < 20; tries += 1) {
      const isOpen = tries === 5 && (await this.#readExpanded()) === 'true';
      if (isOpen) await this.#field.page().keyboard.press('Escape');
      await wait(50, undefined, { signal });
    }
  }
}

/** A list that has closed has taken the choice. */
const isSelected = async (option: Locator) =>
  (await option.count()) === 0 || (await partOf(option, selectedPart).count()) > 0;

const selectedPart: PageWork<undefined, PageElement | null> = (option) =>
  option.closest('[aria-selected]')?.getAttribute('aria-selected') === 'true' ? option : null;

/** The field, or what is drawn over it, once a press meets it. What is larger covers the page for a while. */
const pressable: PageWork<undefined, PageElement | null> = (field, tools) => {
  const { boxesOf, isSeen, isWithin, metAt } = tools;
  const heightOf = (one: PageElement) => one.getBoundingClientRect().height;
  const isMet = (box: PageElement) => {
    const met = metAt(box);
    return !!met && isWithin(met, box) && (box === field || heightOf(met) <= heightOf(box) + 1);
  };
  return boxesOf(field).find((box) => isSeen(box) && isMet(box)) ?? null;
};

const reachable: PageWork<undefined, PageElement | null> = (option, { isWithin, metAt }) =>
  isWithin(metAt(option), option) ? option : null;

/** Where several are chosen, they stand beside each other. */
const choiceShown: PageWork<string, 'DRAWN' | 'TYPED' | null> = (field, tools, wanted) => {
  const { boxesOf, isSameText, textOf } = tools;
  const shows = (text: string) => [text, ...text.split(/\n|, /)].some((one) => isSameText(one, wanted));
  if (boxesOf(field).map(textOf).some(shows)) return 'DRAWN';
  return shows(field.value ?? '') ? 'TYPED' : null;
};

type Memory = {
  vostrelField?: PageElement;
  vostrelTexts?: Set<PageElement>;
  vostrelInputs?: Set<PageElement>;
};

const keptField: PageWork<undefined, PageElement | null> = () => {
  const { vostrelField: field } = globalThis as Memory;
  return field?.isConnected ? field : null;
};

const rememberPage: PageWork<string, null> = (field, { isSameText, isSeen, styleOf }, text) => {
  const memory = globalThis as Memory;
  // A list that fades away can't be pressed any more, and may come again.
  const isThere = (one: PageElement) => isSeen(one) && styleOf(one).pointerEvents !== 'none';
  memory.vostrelField = field;
  const all = [...field.ownerDocument.querySelectorAll('body *')];
  memory.vostrelTexts = new Set(all.filter((one) => isSameText(one.textContent, text) && isThere(one)));
  memory.vostrelInputs = new Set(all.filter((one) => one.localName === 'input' && isThere(one)));
  return null;
};

/** Some options have no role, only the name. */
const newTexts: PageWork<string, PageElement[]> = (page, { isSameText, isSeen }, text) => {
  const { vostrelTexts: known } = globalThis as Memory;
  const isNew = (one: PageElement) =>
    one.childElementCount === 0 && isSameText(one.textContent, text) && !known?.has(one) && isSeen(one);
  return [...page.querySelectorAll('body *')].filter(isNew);
};

/** The field itself or the one that has come with its list. */
const searchField: PageWork<undefined, PageElement[]> = (page, { focused, isSeen, isWithin }) => {
  const { vostrelField: field, vostrelInputs: known } = globalThis as Memory;
  const isTyped = (one: PageElement) =>
    one.matches('input:not([type=checkbox],[type=radio])') && !one.readOnly;
  const isOfList = (one: PageElement) => !known?.has(one) || (field && isWithin(one, field));
  const active = focused();
  if (active && isTyped(active) && isOfList(active)) return [active];
  return [...page.querySelectorAll('input')].filter((one) => isTyped(one) && !known?.has(one) && isSeen(one));
};

/** Scrolls what lies over the page around the field. What was scrolled past too quickly comes by again. */
const scrollList: PageWork<undefined, null> = (field, { elementAt, isWithin, parentOf, styleOf }) => {
  const { left, top, bottom, width } = field.getBoundingClientRect();
  for (const y of [bottom + 30, top - 30, (top + bottom) / 2]) {
    let list: PageElement | undefined;
    for (let one = elementAt(left + width / 2, y); one && !isWithin(field, one); one = parentOf(one)) {
      const { overflowY, position = '' } = styleOf(one);
      if (!list && one.scrollHeight > one.clientHeight + 1 && overflowY !== 'visible') list = one;
      if (!list || !/absolute|fixed/.test(position)) continue;
      const before = list.scrollTop;
      list.scrollTop += list.clientHeight * 0.8;
      if (list.scrollTop === before) list.scrollTop = 0;
      return null;
    }
  }
  return null;
};
