import type { Locator, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';
import { escapePattern } from './escape-pattern.ts';
import { besideList } from './open-list.ts';
import { partOf } from './own-world.ts';
import type { PageElement, PageWork } from './page-element.ts';

type Role = Extract<WebLocator, { by: 'role' }>['role'];

/** These have a label. */
const fieldRoles: readonly Role[] = ['textbox', 'searchbox', 'checkbox', 'radio', 'combobox', 'spinbutton'];

const typedFields =
  'css=input:not([type=checkbox],[type=radio]),textarea,select,[contenteditable],[role=textbox],[role=combobox]';
const opener = 'css=button[aria-haspopup=listbox]';
/** What a field opens often has the field's label, too. */
const notOpened = 'css=:not([role=listbox],[role=dialog])';

export type Meaning = {
  /** A field is meant, and no button beside it. */
  isTyped?: boolean;
  /** What is hidden from screen readers may be meant, too. */
  includeHidden?: boolean;
};

/**
 * Finds a script's element on the page as it is now. What nobody can see is not meant, such as the same field in a
 * closed dialog.
 */
export async function resolveLocator(
  page: Page,
  locator: WebLocator,
  meaning: Meaning = {},
): Promise<Locator> {
  const [likeliest, ...others] = candidates(page, locator, meaning).map(inSight);
  if (!likeliest) throw new LocalWebBoundaryError('SELECTOR_UNSUPPORTED');
  const isNamed = locator.by === 'role' || locator.by === 'label';
  const outermost = (found: Locator) => (isNamed ? partOf(found, outermostBox) : found);
  for (const found of [likeliest, ...others]) {
    if ((await found.count()) === 0) continue;
    const outer = outermost(found);
    return (await outer.count()) > 0 ? outer : found;
  }
  return outermost(likeliest);
}

/** The likeliest first. */
function candidates(page: Page, locator: WebLocator, { isTyped = false, includeHidden }: Meaning): Locator[] {
  switch (locator.by) {
    case 'role': {
      const { role, name } = locator;
      const names = fieldRoles.includes(role) ? [name, asRead(name)] : [name];
      const found = names.map((one) => byRole(page, role, one, includeHidden));
      const besides = names.map((one) => besideList(byRole(page, role, one, true)));
      if (role !== 'combobox') return [...found, ...besides];
      // Some are a button that opens a list.
      const openers = names.map((one) => page.getByLabel(one, { exact: true }).and(page.locator(opener)));
      return [...found, ...openers, ...besides];
    }
    case 'label':
      return [locator.value, asRead(locator.value)].flatMap((name) => byLabel(page, name, isTyped));
    case 'testId':
      return [page.getByTestId(locator.value)];
    case 'css':
      // What follows would be read by another of the driver's engines.
      if (locator.value.includes('>>')) throw new LocalWebBoundaryError('SELECTOR_UNSUPPORTED');
      return [page.locator(`css=${locator.value}`)];
  }
}

function byRole(
  page: Page,
  role: Role,
  name: string | RegExp,
  includeHidden = role === 'checkbox' || role === 'radio',
): Locator {
  const options = { name, exact: true, includeHidden };
  const found = page.getByRole(role, options);
  return role === 'checkbox' ? found.or(page.getByRole('switch', options)) : found;
}

function byLabel(page: Page, name: string | RegExp, isTyped: boolean): Locator[] {
  const found = page.getByLabel(name, { exact: true }).or(page.getByRole('combobox', { name, exact: true }));
  // Some fields have a second one beside them that nobody but the site's own form knows.
  const told = found.and(page.locator('css=:not([aria-hidden=true])'));
  return [
    ...(isTyped ? [told, found].map((fields) => fields.and(page.locator(typedFields))) : []),
    told.and(page.locator(notOpened)),
    found,
    // Within components of their own, labels don't lead to their fields.
    byRole(page, 'checkbox', name).or(byRole(page, 'radio', name)),
  ];
}

/** Some components are a check box themselves and keep another one of the same name within. */
const outermostBox: PageWork<undefined, PageElement | null> = (element, { isSeen, isTicked, parentOf }) => {
  if (!isTicked(element)) return element;
  const likewise = element.type === 'radio' ? '[role=radio]' : '[role=checkbox],[role=switch]';
  for (let box = parentOf(element); box; box = parentOf(box)) {
    if (box.localName.includes('-') && box.matches(likewise) && isSeen(box)) return null;
  }
  return element;
};

/** A name as people say it: without the star of a field that has to be filled in, and without a colon. */
function asRead(name: string): RegExp {
  const words = name.replace(/^[\s*＊]+|[\s*＊:：]+$/g, '') || name;
  return new RegExp(`^[\\s*＊]*${words.split(/\s+/).map(escapePattern).join('\\s+')}[\\s*＊:：]*$`);
}

function inSight(found: Locator): Locator {
  // The title is shown by the window.
  const title = found.and(found.page().locator('css=head > title'));
  return found.filter({ visible: true }).or(partOf(found, shownByAnother)).or(title);
}

/** A check box is often hidden under its label, and a closed list shows its chosen option in its own place. */
const shownByAnother: PageWork<undefined, PageElement | null> = (element, { isSeen, isTicked }) => {
  const list = element.matches('option:checked') ? element.closest('select') : null;
  const others = isTicked(element) ? [...(element.labels ?? [])] : [list];
  return others.some((one) => one && isSeen(one)) ? element : null;
};
