/*
 * Runs the sanitizer on pairs of stored HTML and expected result, from markup that is kept to
 * scripts, links, frames and forms.
 */
import { expect, test } from 'vitest';
import { sanitizeRichText } from './sanitize-rich-text.ts';

// With `undefined` as its second part, a case expects its input back unchanged.
test.for([
  ['<p>Open <strong>login</strong></p><ol start="2"><li><p>x</p></li></ol>', undefined],
  ['<img src="/api/file?key=a%2Fb" alt="Cart">', undefined],
  ['<p onclick="steal()" style="position:fixed">a<script>steal()</script></p>', '<p>a</p>'],
  ['<a href="javascript:steal()">a</a><a href="file:///etc/passwd">b</a>', '<a>a</a><a>b</a>'],
  ['<img src="x" onerror="steal()"><iframe src="https://a.example"></iframe>', '<img>'],
  ['<form action="https://a.example"><button>Sign in</button></form>', 'Sign in'],
] as const)('reduces %s to what the editor writes', ([html, safe = html]) => {
  expect(sanitizeRichText(html)).toBe(safe);
});
