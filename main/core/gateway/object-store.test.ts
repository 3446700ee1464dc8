import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { sendToStorage } from './object-store.ts';

test('an upload that is cut short ends alone', async () => {
  const stop = new AbortController();
  const picture = new File([new Uint8Array(300_000)], 'picture.png');
  const sent = sendToStorage({ url: 'https://files.example', fields: {} }, picture, stop.signal);
  stop.abort();
  await expect(sent).rejects.toThrow('aborted');
  // A rejection that nobody handles comes a turn later and fails the test run, as it would end the application.
  await nextTurn();
});
