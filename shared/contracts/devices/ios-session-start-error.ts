import { IosSessionFailureCode } from './ios-session-failure.ts';

const prefix = 'IOS_SESSION_START_FAILURE:';
const unconfirmedSuffix = ':CLEANUP_UNCONFIRMED';

/**
 * An iOS automation session did not start. Between processes only an error's message survives, so the
 * message carries the code; `iosSessionFailureCodeOf` reads it back.
 */
export class IosSessionStartError extends Error {
  override readonly name = 'IosSessionStartError';
  readonly code: IosSessionFailureCode;
  /** Whether the device may still be held by the session that failed. */
  readonly cleanupUnconfirmed: boolean;

  constructor(code: string, cleanupUnconfirmed = false, options?: ErrorOptions) {
    const known = toFailureCode(code) ?? 'IOS_SESSION_FAILURE_UNKNOWN';
    super(`${prefix}${known}${cleanupUnconfirmed ? unconfirmedSuffix : ''}`, options);
    this.code = known;
    this.cleanupUnconfirmed = cleanupUnconfirmed;
  }
}

function toFailureCode(value: unknown): IosSessionFailureCode | undefined {
  return IosSessionFailureCode.safeParse(value).data;
}

const messageForm = new RegExp(`${prefix}([A-Z_]+)(?:${unconfirmedSuffix})?$`);
const signingForm = /(?:^|: )IOS_SIGNING_NOT_CONFIGURED$/;

/** Finds out why an iOS session failed, also from an error that has crossed a process boundary. */
export function iosSessionFailureCodeOf(error: unknown): IosSessionFailureCode | undefined {
  if (error instanceof IosSessionStartError) return error.code;
  if (!(error instanceof Error) || error.message.length > 1024) return undefined;
  const attached = 'iosSessionFailureCode' in error && toFailureCode(error.iosSessionFailureCode);
  if (attached) return attached;
  const carried = toFailureCode(messageForm.exec(error.message)?.[1]);
  if (carried) return carried;
  return signingForm.test(error.message) ? 'IOS_SIGNING_NOT_CONFIGURED' : undefined;
}

/** Whether an iOS session's failure leaves the device in doubt. */
export function isCleanupUnconfirmed(error: unknown): boolean {
  if (!iosSessionFailureCodeOf(error)) return false;
  if (error instanceof IosSessionStartError && error.cleanupUnconfirmed) return true;
  return error instanceof Error && error.message.endsWith(unconfirmedSuffix);
}
