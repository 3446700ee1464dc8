import { sendAgain } from '../../core/http/send-again.ts';
import { DeviceCommandError } from './device-command-error.ts';

/** Reads something of a phone, and again if that fails: whatever restarts adb takes every phone away for a moment. */
export const readAgain = <Result>(signal: AbortSignal, read: () => Promise<Result>): Promise<Result> =>
  sendAgain(signal, read, (error) => !(error instanceof DeviceCommandError && error.code === 'UNAVAILABLE'));
