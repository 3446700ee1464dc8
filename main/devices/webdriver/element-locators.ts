import type { SelectorStrategy } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';

const locators: Partial<Record<SelectorStrategy, string>> = {
  resourceId: 'id',
  accessibilityId: 'accessibility id',
  xpath: 'xpath',
  uiAutomator: '-android uiautomator',
  predicateString: '-ios predicate string',
  classChain: '-ios class chain',
};

/** The automation server's own word for a way to find elements. */
export function locatorOf(strategy: SelectorStrategy): string {
  const locator = locators[strategy];
  if (!locator) throw new Error(`Unsupported selector strategy: ${strategy}`);
  return locator;
}
