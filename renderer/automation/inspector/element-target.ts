import type { ValidatedTarget } from '../../../shared/contracts/devices/inspector.ts';
import type { UiElement } from '../../../shared/contracts/devices/screen-capture.ts';

/** An element that was found again on the device, with what is needed to save it. */
export type PickedTarget = ValidatedTarget & { elementId: string };

export const nameOfElement = ({ accessibilityId, resourceId, text, className }: UiElement) =>
  accessibilityId || resourceId || text || className;
