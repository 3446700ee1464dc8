/** Why a device cannot be had, or is no longer this computer's to use. */
export type DeviceRefusal =
  'DEVICE_UNAVAILABLE' | 'ENGINE_UNAVAILABLE' | 'LEASE_UNAVAILABLE' | 'SESSION_CHANGED';

export class DeviceRefusedError extends Error {
  override readonly name = 'DeviceRefusedError';
  readonly code: DeviceRefusal;

  constructor(code: DeviceRefusal) {
    super(code);
    this.code = code;
  }
}
