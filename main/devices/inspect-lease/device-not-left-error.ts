/** Work on a device is over, but the device may not be free. */
export class DeviceNotLeftError extends Error {
  override readonly name = 'DeviceNotLeftError';
  /** Whether the automation session may still run; otherwise only the service holds on to the device. */
  readonly isSessionOpen: boolean;
  /** What the work itself failed with, if it did. */
  readonly workFailure: unknown;
  /** Tries once more to leave the device. */
  readonly leaveAgain: () => Promise<void>;

  constructor(
    isSessionOpen: boolean,
    workFailure: unknown,
    leaveAgain: () => Promise<void>,
    options?: ErrorOptions,
  ) {
    super('DEVICE_NOT_LEFT', options);
    this.isSessionOpen = isSessionOpen;
    this.workFailure = workFailure;
    this.leaveAgain = leaveAgain;
  }
}
