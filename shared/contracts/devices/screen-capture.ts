/** One element of a screen's hierarchy. Sizes and places are in the units of the device's window. */
export type UiElement = {
  id: string;
  className: string;
  resourceId?: string;
  accessibilityId?: string;
  /** Absent for editable elements, so that nothing typed is passed on. */
  text?: string;
  bounds: { x: number; y: number; width: number; height: number };
  clickable: boolean;
  enabled: boolean;
  editable: boolean;
  scrollable: boolean;
  /** The element's position, from the root down. */
  xpath: string;
  /** How many elements of the screen share the identifier; 0 without one. */
  resourceIdMatches: number;
  accessibilityIdMatches: number;
  isAmbiguous: boolean;
};

/** A device's screen with its elements, usable until `expiresAt`. */
export type ScreenCapture = {
  captureId: string;
  deviceId: string;
  /** Milliseconds since the epoch, as `expiresAt`. */
  timestamp: number;
  expiresAt: number;
  /** PNG. */
  screenshotBase64: string;
  screenshotWidth: number;
  screenshotHeight: number;
  width: number;
  height: number;
  originX: number;
  originY: number;
  orientation: 'PORTRAIT' | 'LANDSCAPE';
  elements: UiElement[];
};
