import { expect, test } from 'vitest';
import { parseDraftProgress } from './draft-progress.ts';

const line = (sent: number, more: object = {}) =>
  JSON.stringify({
    type: 'progress',
    data: { phase: 'generating', sent, received: 0, elapsedMs: 10, ...more },
  });

test.each([
  ['a line that is still arriving', `${line(0)}\n${line(1)}\n${line(2).slice(0, 30)}`, 1],
  ['nothing but such a line', line(1), undefined],
  ['counts and phases that do not exist', `${line(0)}\n${line(3)}\n${line(1, { phase: 'dreaming' })}\n`, 0],
  ['other lines, empty and broken ones', `${line(1)}\n\n{"type":"result"}\nnull\n{oops\n`, 1],
])('the newest progress stands in spite of %s', (_case, text, sent) => {
  expect(parseDraftProgress(text)?.sent).toBe(sent);
});
