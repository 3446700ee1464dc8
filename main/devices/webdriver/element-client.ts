import { z } from 'zod';
import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { withinReach } from '../hierarchy/within-reach.ts';
import { accept } from './accept.ts';
import { AppiumCommandError } from './appium-command-error.ts';
import type { CommandOptions } from './appium-connection.ts';
import { AppiumSession } from './appium-session.ts';
import { type Locator, locatorsOf } from './element-locators.ts';
import { isRecord } from './is-record.ts';

export type FoundElement = {
  /** The server's reference, good for this screen only. */
  id: string;
  text: string | null;
  visible: boolean;
};

const elementKey = 'element-6066-11e4-a52e-4f735466cecf';
const Filled = z.string().min(1);
const resetLimitMs = 2000;

/** Finds the elements of a device's screen and tells of them. */
export class ElementClient extends AppiumSession {
  /** Searches the whole screen, or one of its elements. */
  async findElements(
    strategy: SelectorStrategy = 'resourceId',
    value: string,
    options?: CommandOptions,
    scopeId?: string,
  ): Promise<FoundElement[]> {
    const { platform } = this.getDeviceBinding();
    const locators = locatorsOf(strategy, value, platform);
    if (!value) return [];
    for (const locator of locators) {
      const found = await this.search(locator, options, scopeId);
      if (found.length === 0) continue;
      const isNamed = strategy === 'accessibilityId' || strategy === 'resourceId';
      return platform === 'ios' && isNamed ? this.#chooseMeant(found, options) : found;
    }
    return [];
  }

  /** The one element that matches, if any does. */
  async findElement(
    strategy: SelectorStrategy = 'resourceId',
    value: string,
    options?: CommandOptions,
  ): Promise<FoundElement | undefined> {
    const [element, ...others] = await this.findElements(strategy, value, options);
    if (others.length > 0) throw new Error('MULTIPLE_ELEMENTS_MATCHED');
    return element;
  }

  async tapElement(elementId: string, options?: CommandOptions): Promise<void> {
    await this.post(elementPath(elementId, 'click'), {}, options);
  }

  async isElementEnabled(elementId: string, options?: CommandOptions): Promise<boolean> {
    return (await this.get(elementPath(elementId, 'enabled'), options)) === true;
  }

  async readText(elementId: string, options?: CommandOptions): Promise<string | null> {
    const text = await this.get(elementPath(elementId, 'text'), options);
    return typeof text === 'string' ? text : null;
  }

  /** Nothing where the server doesn't know the attribute, as they differ between its versions. */
  async readAttribute(elementId: string, name: string, options?: CommandOptions): Promise<string> {
    try {
      const value = await this.get(elementPath(elementId, `attribute/${name}`), options);
      // Android's driver makes a text of whatever it hears, also of nothing.
      return value === 'null' ? '' : String(value ?? '');
    } catch (error) {
      if (error instanceof AppiumCommandError && !error.isElementGone) return '';
      throw error;
    }
  }

  /** Whether an element is as an XPath says. Android's driver tells some attributes to nobody but a search. */
  async matches(elementId: string, condition: string, options?: CommandOptions): Promise<boolean> {
    const itself = { using: 'xpath', value: `/*[${condition}]` };
    const found = await this.post(elementPath(elementId, 'elements'), itself, options);
    return Array.isArray(found) && found.length > 0;
  }

  /** Whether a field of an Android app takes a text as it is. Older drivers know nothing against it. */
  async takesText(elementId: string, options?: CommandOptions): Promise<boolean> {
    const tellActions = async (includeA11yActionsInPageSource: boolean, limits?: CommandOptions) =>
      this.post('/appium/settings', { settings: { includeA11yActionsInPageSource } }, limits);
    const isReady = `not(@actions) or contains(@actions, 'ACTION_SET_TEXT') or @focused='true'`;
    try {
      await tellActions(true, options);
      return await this.matches(elementId, isReady, options);
    } catch (error) {
      if (error instanceof AppiumCommandError && !error.isElementGone) return true;
      throw error;
    } finally {
      // Also after a stop: left on, it would make every screen look changed.
      await tellActions(false, { signal: timeLimit(resetLimitMs) }).catch(() => {});
    }
  }

  /** Types behind what stands in the field. */
  async inputText(elementId: string, text: string, options?: CommandOptions): Promise<void> {
    await this.post(elementPath(elementId, 'value'), { text }, options);
  }

  async clearText(elementId: string, options?: CommandOptions): Promise<void> {
    await this.post(elementPath(elementId, 'clear'), {}, options);
  }

  /** As `findElements`, in the server's own words. */
  async search(locator: Locator, options?: CommandOptions, scopeId?: string): Promise<FoundElement[]> {
    const path = scopeId === undefined ? '/elements' : elementPath(scopeId, 'elements');
    const found = await this.post(path, locator, options);
    if (!Array.isArray(found)) throw new Error('Invalid Appium elements response');
    return Promise.all(found.map((reference) => this.#describe(elementIdOf(reference), options)));
  }

  protected get(suffix: string, options?: CommandOptions): Promise<unknown> {
    return this.request(this.sessionPath(suffix), 'GET', undefined, options);
  }

  protected post(suffix: string, body: unknown, options?: CommandOptions): Promise<unknown> {
    return this.request(this.sessionPath(suffix), 'POST', body, options);
  }

  /** As a captured screen counts them, where only what can be seen is listed. */
  async #chooseMeant(named: FoundElement[], options?: CommandOptions): Promise<FoundElement[]> {
    const seen = withinReach(named, ({ visible }) => visible);
    if (seen.length === 1) return seen;
    const accessible = await Promise.all(
      seen.map(async ({ id }) => /^(?:true|1)$/.test(await this.readAttribute(id, 'accessible', options))),
    );
    return withinReach(seen, (element) => accessible[seen.indexOf(element)] === true);
  }

  async #describe(id: string, options?: CommandOptions): Promise<FoundElement> {
    const [text, displayed] = await Promise.all([
      this.readText(id, options),
      this.get(elementPath(id, 'displayed'), options),
    ]);
    return { id, text, visible: displayed === true };
  }
}

export function elementPath(elementId: string, property: string): string {
  return `/element/${encodeURIComponent(elementId)}/${property}`;
}

function elementIdOf(reference: unknown): string {
  const { [elementKey]: id, ELEMENT: olderId } = isRecord(reference) ? reference : {};
  return accept(Filled, id ?? olderId, 'Invalid Appium element identifier');
}
