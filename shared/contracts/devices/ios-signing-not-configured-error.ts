import { IosSessionStartError } from './ios-session-start-error.ts';

/** A real iOS device was asked for, but the account has no signing settings. */
export class IosSigningNotConfiguredError extends IosSessionStartError {
  constructor() {
    super('IOS_SIGNING_NOT_CONFIGURED');
  }
}
