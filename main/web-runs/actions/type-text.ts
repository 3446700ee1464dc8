import type { Locator } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import { ask } from '../page/own-world.ts';
import type { PageElement, PageWork } from '../page/page-element.ts';
import { rememberTyping } from './press-past-field.ts';

/**
 * Types a text into a field and makes sure that it got somewhere. Fields may rewrite it, pass the focus on or empty
 * themselves once they have it.
 */
export async function typeText(field: Locator, text: string): Promise<void> {
  const page = field.page().locator('css=html');
  await ask(field, rememberTyping);
  await ask(field, listen);
  await fillByKey(field, text);
  let fate = await ask(page, judge, text.trim());
  if (fate === 'AGAIN') {
    await fillByKey(field, text);
    fate = await ask(page, judge, text.trim());
  }
  if (fate === 'IN_PARTS') fate = (await typeOverParts(field, text)) ? 'TAKEN' : 'LOST';
  if (fate !== 'TAKEN') throw new LocalWebBoundaryError('TARGET_UNAVAILABLE');
}

/**
 * Some sites look at a field only when a key comes up in it, and the driver fills it without any. The key doesn't go down
 * before, as some sites would take that for the beginning of another letter.
 */
export async function fillByKey(field: Locator, text: string): Promise<void> {
  await field.fill(text);
  await field.page().keyboard.up(/\w$/.exec(text)?.[0] ?? 'Shift');
}

/** Some fields for dates pass the focus to parts of theirs, and take a whole date only while all of these are chosen. */
async function typeOverParts(field: Locator, text: string): Promise<boolean> {
  const { keyboard } = field.page();
  await keyboard.press('ControlOrMeta+a');
  if (text) await keyboard.insertText(text);
  else await keyboard.press('Delete');
  return (await field.inputValue()) === text.trim();
}

/** What a field held right when something was put into it, before the site answered to that. */
type Heard = { field: PageElement; text: string; isTyped: boolean };
type InputEvent = { isTrusted: boolean; composedPath(): PageElement[] };
type PageApis = {
  vostrelHeard?: Heard[];
  vostrelTarget?: PageElement;
  addEventListener(type: 'input', listener: (event: InputEvent) => void, isFirst: true): void;
  OffscreenCanvas: new (width: number, height: number) => { getContext(kind: '2d'): { fillStyle: string } };
};

const listen: PageWork<undefined, null> = (field) => {
  const page = globalThis as unknown as PageApis;
  page.vostrelTarget = field;
  const isNew = !page.vostrelHeard;
  page.vostrelHeard = [];
  if (!isNew) return null;
  page.addEventListener(
    'input',
    (event) => {
      const [field] = event.composedPath();
      if (!field) return;
      const text = field.value ?? field.textContent;
      page.vostrelHeard?.push({ field, text, isTyped: event.isTrusted });
    },
    true,
  );
  return null;
};

/**
 * The browser itself empties a date that is written in another way and moves a number into its range without a word, and
 * the site would get something else than the test says.
 */
const judge: PageWork<string, 'TAKEN' | 'LOST' | 'AGAIN' | 'IN_PARTS'> = (_, { focused }, text) => {
  const page = globalThis as unknown as PageApis;
  const { vostrelHeard: heard, vostrelTarget: target, OffscreenCanvas } = page;
  // Without the memory this is another page, to which the text has led.
  if (!heard) return 'TAKEN';
  const last = heard.at(-1);
  const active = focused();
  const isPart = (one?: PageElement | null) => one?.matches('[role=spinbutton][contenteditable]');
  if (isPart(last?.field ?? active) && !isPart(target)) return 'IN_PARTS';
  if (text === '') return 'TAKEN';
  const holds = (field: PageElement | null) =>
    !!field?.isConnected && (field.value ?? field.textContent) !== '';
  switch ((last?.field ?? active)?.type) {
    case 'date':
    case 'time':
    case 'datetime-local':
    case 'month':
    case 'week':
      // Some become a field for dates only with the focus, and can't be typed into any more.
      if (!last || last.isTyped) return 'AGAIN';
      return last.text ? 'TAKEN' : 'LOST';
    case 'range':
      return Number(text) === Number(last?.text) ? 'TAKEN' : 'LOST';
    case 'color': {
      const paint = new OffscreenCanvas(1, 1).getContext('2d');
      // Stays if the text is no color, for which the field would choose black.
      paint.fillStyle = '#ffffff';
      paint.fillStyle = text;
      return paint.fillStyle === last?.text ? 'TAKEN' : 'LOST';
    }
  }
  // Some editors do all the writing themselves, and no event tells of it. Else the field was replaced with the focus.
  if (!last) return active?.isContentEditable && active.textContent.includes(text) ? 'TAKEN' : 'AGAIN';
  const isElsewhere = active !== last.field && active?.matches('input,textarea,[contenteditable]');
  return last.text && (holds(last.field) || holds(active) || !isElsewhere) ? 'TAKEN' : 'LOST';
};
