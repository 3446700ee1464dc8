import type { Net } from 'electron';
import { app } from './app.ts';

/** Fails as the shell's own network does, in other ways than Node's `fetch`. */
export const net: Pick<Net, 'fetch'> = {
  async fetch(input, init) {
    if (!app.isReady()) throw new Error('net requests can only be made after the app is ready');
    try {
      return await fetch(input, init);
    } catch (cause) {
      throw new Error('net::ERR_FAILED', { cause });
    }
  },
};
