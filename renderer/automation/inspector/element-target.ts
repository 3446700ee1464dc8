import type { InspectorTargetRef, ValidatedTarget } from '../../../shared/contracts/devices/inspector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

/** An element that was found again on the device, with what it takes to save it. */
export type PickedTarget = ValidatedTarget & { elementId: string };

/** The way in which steps can name an element for good; none where every name is shared with other elements. */
export function targetStrategyOf(element: UiElement): InspectorTargetRef['strategy'] | undefined {
  if (element.resourceId && element.resourceIdMatches === 1) return 'resourceId';
  if (element.accessibilityId && element.accessibilityIdMatches === 1) return 'accessibilityId';
  return undefined;
}

export const nameOfElement = ({ accessibilityId, resourceId, className }: UiElement) =>
  accessibilityId || resourceId || className;
