import type { VirtualDeviceSetupState } from '../../../shared/contracts/devices/virtual-device-setup.ts';

export type SetupFailureCode = NonNullable<VirtualDeviceSetupState['error']>;

/** A failure that the user can do something about. */
export class SetupFailure extends Error {
  override readonly name = 'SetupFailure';
  readonly code: SetupFailureCode;

  constructor(code: SetupFailureCode) {
    super(code);
    this.code = code;
  }
}
