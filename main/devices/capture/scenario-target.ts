/*
 * Turns a captured element and the selector chosen for it into a mapping target. The selector must
 * match one element, since matchCount is set to 1 without counting here.
 */
import type { IdSelector } from '../../../shared/contracts/devices/element-selector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';
import type { InspectorMappingTarget } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';

const longestLabel = 1000;

/** Describes an element of a capture to whoever writes scenarios for its app. */
export function toScenarioTarget(
  element: UiElement,
  { strategy, value }: IdSelector,
  captureId: string,
): InspectorMappingTarget {
  const { id, className, text, accessibilityId, resourceId, enabled, clickable, editable } = element;
  const allowedActions: InspectorMappingTarget['allowedActions'] = ['waitFor', 'assertVisible', 'assertText'];
  // Order matters to readers of the list: an enabled element that is clickable and editable gets
  // tap, waitFor, assertVisible, assertText, input. A disabled one keeps just the three middle
  // actions.
  if (enabled && clickable) allowedActions.unshift('tap');
  if (enabled && editable) allowedActions.push('input');
  return {
    id: `${captureId}:${id}`,
    screenId: captureId,
    selectorStrategy: strategy,
    selectorValue: value,
    label: (text ?? accessibilityId ?? resourceId ?? '').slice(0, longestLabel),
    role: className,
    allowedActions,
    matchCount: 1,
  };
}
