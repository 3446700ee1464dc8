/*
 * Plays a scripted list of screenshots to the screen watch, then checks the code it ends with and
 * how many entries it never asked for. Strings are returned as pictures and errors are thrown; the
 * pause resolves at once, so no real time passes.
 */
import { expect, test } from 'vitest';
import { tinyPng } from '../webdriver/scripted-server.fixture.ts';
import { DesignCaptureError } from './design-capture-error.ts';
import { watchScreen } from './watch-screen.ts';

const notReached = new Error('The phone is away');

// In the first case the picture after four failures resets the count, so the watch ends at the
// tenth entry. Without the reset it would end at the sixth and leave four unseen.
test.for<[string, (string | Error)[], DesignCaptureError['code'], unseen: number]>([
  [
    'the fifth failure in a row',
    [...Array(4).fill('no PNG'), tinyPng, ...Array(5).fill(notReached)],
    'DEVICE_DISCONNECTED',
    0,
  ],
  [
    'a lease that is not confirmed',
    [tinyPng, new DesignCaptureError('SESSION_CHANGED'), tinyPng],
    'SESSION_CHANGED',
    1,
  ],
  ['the last reader', [tinyPng, tinyPng], 'ABANDONED', 0],
])('ends with %s', async ([, screen, code, unseen]) => {
  const left = [...screen];
  const watching = watchScreen(
    {
      renewLease: async () => {},
      takeScreenshot: async () => {
        const shot = left.shift();
        if (typeof shot === 'string') return shot;
        throw shot;
      },
      onFrame: () => {},
      isAbandoned: () => left.length === 0,
      pause: async () => {},
    },
    new AbortController().signal,
  );
  await expect(watching).rejects.toMatchObject({ code });
  expect(left).toHaveLength(unseen);
});
