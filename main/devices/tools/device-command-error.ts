import type { IosSessionFailureCode } from '../../../shared/contracts/devices/ios-session-failure.ts';
import type { DeviceCommandErrorCode } from '../../../shared/contracts/devices/runner-diagnostics.ts';

/** An outside tool, or a device behind it, did not give a usable answer. */
export class DeviceCommandError extends Error {
  override readonly name = 'DeviceCommandError';
  readonly code: DeviceCommandErrorCode;
  readonly iosSessionFailureCode?: IosSessionFailureCode;

  constructor(code: DeviceCommandErrorCode, iosSessionFailureCode?: IosSessionFailureCode) {
    super(`Device command ${code}`);
    this.code = code;
    if (iosSessionFailureCode) this.iosSessionFailureCode = iosSessionFailureCode;
  }
}
