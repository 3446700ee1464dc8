import { expect, test } from 'vitest';
import { htmlToTextLines } from './html-to-text-lines.ts';

test.each([
  ['<p>A<br/></p><P class="x"> B   and&nbsp;C </P><p></p>', ['A', 'B and C']],
  ['<ul><li>one</li><li>t\u200Bwo</li></ul>', ['one', 'two']],
  ['&lt;p&gt;A&lt;/p&gt;B<b>old</b>', ['A', 'Bold']],
  ['plain\r\n\r\ntext', ['plain', 'text']],
])('%s', (html, lines) => {
  expect(htmlToTextLines(html)).toEqual(lines);
});
