import { sendAgain } from '../../core/http/send-again.ts';
import { isServiceFault } from './passing-refusal.ts';

const pausesMs = [2000, 4000, 8000, 16_000];

/** Gives a failing service the time to start anew, where no phone waits for it. */
export const outlastFault = <Reply>(signal: AbortSignal, ask: () => Promise<Reply>): Promise<Reply> =>
  sendAgain(signal, ask, isServiceFault, pausesMs);
