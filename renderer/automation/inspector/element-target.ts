import type { InspectorTargetRef, ValidatedTarget } from '../../../shared/contracts/devices/inspector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

/** An element that was found again on the device, with what is needed to save it. */
export type PickedTarget = ValidatedTarget & { elementId: string };

/** The selector that belongs to this element alone; undefined when it shares each with others. */
export function targetStrategyOf(element: UiElement): InspectorTargetRef['strategy'] | undefined {
  if (element.resourceId && element.resourceIdMatches === 1) return 'resourceId';
  if (element.accessibilityId && element.accessibilityIdMatches === 1) return 'accessibilityId';
  return undefined;
}

export const nameOfElement = ({ accessibilityId, resourceId, className }: UiElement) =>
  accessibilityId || resourceId || className;
