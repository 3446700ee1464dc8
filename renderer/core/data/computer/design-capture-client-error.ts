import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { DesignCaptureCode } from '../../../../shared/contracts/devices/design-capture.ts';

/** A live picture of a device did not start. */
export class DesignCaptureClientError extends Error {
  override readonly name = 'DesignCaptureClientError';
  readonly code: DesignCaptureCode;
  /** The device may still be held by the session that failed. */
  readonly cleanupUnconfirmed: boolean;

  constructor(code: DesignCaptureCode, cleanupUnconfirmed = false) {
    super(code);
    this.code = code;
    this.cleanupUnconfirmed = cleanupUnconfirmed;
  }
}

/** What to tell the user; any other code reads `designCapture.startFailed`. */
export const DESIGN_CAPTURE_MESSAGE_KEYS = {
  BUSY: 'designCapture.busy',
  LEASE_UNAVAILABLE: 'designCapture.busy',
  TARGET_MISSING: 'executionTargets.missing',
  DEVICE_UNAVAILABLE: 'desktopRun.deviceUnavailable',
  ENGINE_UNAVAILABLE: 'discoveryEngine.startFailed',
  IOS_SIGNING_NOT_CONFIGURED: 'desktopIosSigning.required',
} as const satisfies Partial<Record<DesignCaptureCode, MessageKey>>;
