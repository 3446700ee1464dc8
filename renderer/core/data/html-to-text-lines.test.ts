import { expect, test } from 'vitest';
import { htmlToTextLines } from './html-to-text-lines.ts';
import { pastedTextToLines } from './pasted-text-to-lines.ts';

const either: [string, string[]][] = [
  ['<p>A<br/></p><P class="x"> B   and&nbsp;C </P><p></p>', ['A', 'B and C']],
  ['<ul><li>one</li><li>t\u200Bwo</li></ul>', ['one', 'two']],
  ['plain\r\n\r\ntext', ['plain', 'text']],
  ['금액 < 10,000원 이고 수량 > 3개면', ['금액 < 10,000원 이고 수량 > 3개면']],
  ['A\u200Dfamily 👩🏽\u200D👧, a flag 🏳️\u200D🌈', ['Afamily 👩🏽\u200D👧, a flag 🏳️\u200D🌈']],
];

test.each<[string, string[]]>([
  ...either,
  ['<p>Enter the &lt;code&gt; &amp;amp; <b>go</b></p>', ['Enter the <code> &amp; go']],
])('stored text: %s', (html, lines) => expect(htmlToTextLines(html)).toEqual(lines));

test.each<[string, string[]]>([
  ...either,
  ['&lt;p&gt;A&lt;/p&gt;B<b>old</b>', ['A', 'Bold']],
  ['Enter the <code> from the SMS', ['Enter the <code> from the SMS']],
  ['<div>Say <name> & </b> to <name>Mina</name></div>', ['Say <name> & </b> to <name>Mina</name>']],
  ['<ul><li>one<li>two</ul>a<br>b', ['one', 'two', 'a', 'b']],
])('pasted text: %s', (text, lines) => expect(pastedTextToLines(text)).toEqual(lines));
