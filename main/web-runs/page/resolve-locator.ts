import type { Locator, Page } from 'playwright-core';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebLocator } from '../../../shared/contracts/web-runs/web-script.ts';

/** Finds a script's element on the page. */
export function resolveLocator(page: Page, locator: WebLocator): Locator {
  switch (locator.by) {
    case 'role':
      return page.getByRole(locator.role, { name: locator.name, exact: true });
    case 'label': {
      const { value } = locator;
      return page
        .getByLabel(value, { exact: true })
        .or(page.getByRole('combobox', { name: value, exact: true }));
    }
    case 'testId':
      return page.getByTestId(locator.value);
    case 'css':
      // What follows would be read by another of the driver's engines.
      if (locator.value.includes('>>')) throw new LocalWebBoundaryError('SELECTOR_UNSUPPORTED');
      return page.locator(`css=${locator.value}`);
  }
}
