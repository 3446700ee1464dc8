import type { DesignCaptureCode } from '../../../shared/contracts/devices/design-capture.ts';

/** Ends a capture for a reason that pages know. */
export class DesignCaptureError extends Error {
  override readonly name = 'DesignCaptureError';
  readonly code: DesignCaptureCode;
  /** The device may still be held. */
  readonly cleanupUnconfirmed: boolean;

  constructor(
    code: DesignCaptureCode,
    { cleanupUnconfirmed = false, ...options }: ErrorOptions & { cleanupUnconfirmed?: boolean } = {},
  ) {
    super(code, options);
    this.code = code;
    this.cleanupUnconfirmed = cleanupUnconfirmed;
  }
}
