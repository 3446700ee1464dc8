import { randomUUID } from 'node:crypto';
import type { Locator, Selectors } from 'playwright-core';
import type { PageElement, PageTools, PageWork } from './page-element.ts';

const engine = `vostrel-${randomUUID()}`;
let opened: Promise<void> | undefined;

/**
 * Lets functions of ours look at a page's elements. The driver runs them in a world of their own, where the page can't
 * have changed what they need, such as `eval`. This has to come before a browser is connected.
 */
export function openOwnWorld(selectors: Selectors): Promise<void> {
  opened ??= selectors.register(engine, createEngine, { contentScript: true });
  return opened;
}

/** The elements that a function finds, starting from the target. */
export const partOf = <Input = undefined>(
  target: Locator,
  work: PageWork<Input, PageElement | PageElement[] | null>,
  input?: Input,
): Locator => target.locator(selectorOf('FIND', work, input));

/**
 * What a function says of the target, which may take a while to come. Nothing secret may be asked about, as the driver's
 * messages hold the question.
 */
export async function ask<Result, Input = undefined>(
  target: Locator,
  work: PageWork<Input, Result>,
  input?: Input,
  options?: { timeout: number },
): Promise<Result> {
  return JSON.parse((await target.locator(selectorOf('ASK', work, input)).textContent(options)) ?? '');
}

/** The driver must not find a selector of its own in it. */
const selectorOf = (kind: 'FIND' | 'ASK', work: unknown, input: unknown) =>
  `${engine}=${encodeURIComponent(JSON.stringify([kind, String(work), input])).replaceAll("'", '%27')}`;

type PageRoot = {
  activeElement: PageElement | null;
  elementFromPoint(x: number, y: number): PageElement | null;
};
type InnerElement = PageElement & {
  assignedSlot: PageElement | null;
  shadowRoot: PageRoot | null;
  getRootNode(): { host?: PageElement };
};
type PageApis = {
  document: PageRoot & { createElement(name: string): PageElement };
  eval: (text: string) => PageWork<unknown, unknown>;
  getComputedStyle: PageTools['styleOf'];
};

/** Runs within the page: nothing from outside this function is known there. */
function createEngine() {
  const { document, eval: read, getComputedStyle } = globalThis as unknown as PageApis;

  const innermost = (find: (root: PageRoot) => PageElement | null) => {
    let element = find(document) as InnerElement | null;
    for (;;) {
      const inner = element?.shadowRoot && (find(element.shadowRoot) as InnerElement | null);
      if (!inner || inner === element) return element;
      element = inner;
    }
  };
  const plain = (text: string) => text.replace(/\s+/g, ' ').trim();
  const tools: PageTools = {
    parentOf(element) {
      const { assignedSlot, parentElement, getRootNode } = element as InnerElement;
      return assignedSlot ?? parentElement ?? getRootNode.call(element).host ?? null;
    },
    isWithin(element, outer) {
      let one = element;
      while (one && one !== outer) one = tools.parentOf(one);
      return one === outer;
    },
    dialogOf(element) {
      let box = element;
      while (box && !box.matches('dialog,[role=dialog],[role=alertdialog]')) box = tools.parentOf(box);
      return box;
    },
    isSeen(element) {
      const { width, height } = element.getBoundingClientRect();
      return width > 0 && height > 0 && element.checkVisibility({ visibilityProperty: true });
    },
    isTicked: (element) => element.matches('input:is([type=checkbox],[type=radio])'),
    // biome-ignore lint/performance/useDomNodeTextContent: what isn't shown isn't read.
    textOf: ({ innerText, textContent }) => innerText ?? textContent,
    isSameText: (shown, expected) => plain(shown) === plain(expected),
    elementAt: (x, y) => innermost((root) => root.elementFromPoint(x, y)),
    metAt(element) {
      const look = () => {
        const { left, top, width, height } = element.getBoundingClientRect();
        return tools.elementAt(left + width / 2, top + height / 2);
      };
      const met = look();
      if (tools.isWithin(met, element)) return met;
      element.scrollIntoView({ block: 'center', behavior: 'instant' });
      return look();
    },
    focused: () => innermost((root) => root.activeElement),
    boxesOf(field) {
      const isOther = (one: PageElement) =>
        !tools.isWithin(field, one) &&
        one.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      const boxes = [field];
      for (let box = tools.parentOf(field); box; box = tools.parentOf(box)) {
        const others = box.querySelectorAll(
          'input,textarea,select,label,[role=combobox],[role=listbox],[role=option]',
        );
        if (box.getBoundingClientRect().height > 120 || [...others].some(isOther)) break;
        boxes.push(box);
      }
      return boxes;
    },
    styleOf: (element) => getComputedStyle(element),
  };

  return {
    queryAll(element: PageElement, selector: string): PageElement[] {
      const [kind, work, input] = JSON.parse(decodeURIComponent(selector));
      const result = read(`(${work})`)(element, tools, input);
      if (kind === 'FIND') return [result ?? []].flat() as PageElement[];
      // An answer comes out as the text of an element that the page doesn't have.
      const answer = document.createElement('data');
      answer.textContent = JSON.stringify(result ?? null);
      return [answer];
    },
  };
}
