/*
 * Narrows whatever an inspection throws to two error types, and picks the one word that a log may
 * show for each.
 */
import { ZodError } from 'zod';
import {
  IosSessionStartError,
  iosSessionFailureCodeOf,
} from '../../../shared/contracts/devices/ios-session-start-error.ts';
import { toInspectorError } from '../capture/capture-failure.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { DeviceNotLeftError } from '../inspect-lease/device-not-left-error.ts';
import { DeviceRefusedError } from '../inspect-lease/device-refused-error.ts';

/** Gives every failure of an inspection a message that pages can read. */
export function toInspectionFailure(cause: unknown): InspectorError | IosSessionStartError {
  // Passed through as it is, so translating twice, as happens with a failed lease check, keeps its
  // code.
  if (cause instanceof IosSessionStartError) return cause;
  // While the session is still open, the iOS reason lies in the failure of the work, not in the
  // error about leaving.
  const isHeld = cause instanceof DeviceNotLeftError && cause.isSessionOpen;
  const iosCode = iosSessionFailureCodeOf(isHeld ? cause.workFailure : cause);
  if (iosCode) return new IosSessionStartError(iosCode, isHeld, { cause });
  // Failing to leave a device without an open session counts as a refusal. With one still open it
  // goes on to `toInspectorError`.
  const isRefused = cause instanceof DeviceRefusedError || (cause instanceof DeviceNotLeftError && !isHeld);
  return isRefused ? new InspectorError('SESSION_REQUIRED', { cause }) : toInspectorError(cause);
}

/** What may be logged: anything more could quote the screen. */
export function describeInspectionFailure(failure: InspectorError | IosSessionStartError): string {
  if (failure.cause instanceof ZodError) return 'INVALID_REPLY';
  const isNamed = failure instanceof InspectorError && failure.code !== 'CAPTURE_FAILED';
  return isNamed ? failure.code : 'NATIVE_OPERATION_FAILED';
}
