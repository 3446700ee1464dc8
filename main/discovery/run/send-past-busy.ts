import { sendAgain, sendUntilAnswered } from '../../core/http/send-again.ts';
import { isBusyRefusal } from './passing-refusal.ts';

/**
 * Sends a request until the service answers, and a few times more while its refusal `mayPass`. As `sendUntilAnswered`,
 * this is only for requests that change nothing when they come twice.
 */
export const sendPastBusy = <Reply>(
  signal: AbortSignal,
  send: () => Promise<Reply>,
  mayPass = isBusyRefusal,
): Promise<Reply> => sendAgain(signal, () => sendUntilAnswered(signal, send), mayPass);
