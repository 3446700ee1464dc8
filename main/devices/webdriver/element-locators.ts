import { quoteForXpath } from '../../../shared/contracts/devices/quote-for-xpath.ts';
import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

const locators: Partial<Record<SelectorStrategy, string>> = {
  resourceId: 'id',
  accessibilityId: 'accessibility id',
  xpath: 'xpath',
  uiAutomator: '-android uiautomator',
  predicateString: '-ios predicate string',
  classChain: '-ios class chain',
};

/** How the automation server is asked for elements. */
export type Locator = { using: string; value: string };

/** The ways to look for what a selector names, each for when those before it find nothing. */
export function locatorsOf(strategy: SelectorStrategy, value: string, platform: MobilePlatform): Locator[] {
  const using = locators[strategy];
  if (!using) throw new Error(`Unsupported selector strategy: ${strategy}`);
  const locator = { using, value };
  if (strategy !== 'resourceId' || platform !== 'android') return [locator];

  // React Native, Compose, Flutter and web pages give ids that name no package. The server finds none of them by `id`,
  // as it puts the app's package before a plain one.
  const [, app, plainId = value] = /^([\w.]+):id\/(.+)$/s.exec(value) ?? [];
  const id = quoteForXpath(plainId);
  if (app) return [locator, { using: 'xpath', value: `//*[@resource-id=${id} and @package='${app}']` }];
  const withPackage = `concat(@package, ':id/', ${id})`;
  return [{ using: 'xpath', value: `//*[@resource-id=${id} or @resource-id=${withPackage}]` }];
}
