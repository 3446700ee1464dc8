import { type IdSelector, idSelectorsOf } from '../../../shared/contracts/devices/element-selector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

const longestValue = 500;

/**
 * What a scenario written for an app may name an element by: the app's own id, else a description. An id without a package
 * comes last, as it may be made anew with each start of the app.
 */
export function lastingSelectorOf(element: UiElement, appIdentifier: string): IdSelector | undefined {
  const selectors = idSelectorsOf(element);
  const selector =
    selectors.find(({ value }) => value.startsWith(`${appIdentifier}:id/`)) ??
    selectors.find(({ strategy }) => strategy === 'accessibilityId') ??
    selectors.find(({ value }) => !value.includes(':id/'));
  return selector && selector.value.length <= longestValue ? selector : undefined;
}
