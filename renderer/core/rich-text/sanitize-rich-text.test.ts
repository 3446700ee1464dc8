/*
 * Runs markup through sanitizeRichText and compares the result as a string. The first table is
 * about what is taken out, the second about words and breaks that have to survive.
 */
import { expect, test } from 'vitest';
import { sanitizeRichText } from './sanitize-rich-text.ts';

/**
 * A fragment has no innerHTML, so a div holds its nodes to be read.
 */
function read(html: string): string {
  const place = document.createElement('div');
  place.append(sanitizeRichText(html));
  return place.innerHTML;
}

// A row with undefined expects its markup back unchanged, as the default safe = html then applies.
// An element may outlast its attribute: the link to javascript: stays as a bare link around its
// text.
test.for([
  ['<p>Open <strong>login</strong></p><ol start="2"><li><p>x</p></li></ol>', undefined],
  ['<p>a</p><p></p><pre><code>b\n\n  c</code></pre><blockquote><p>d<br>e</p></blockquote><hr>', undefined],
  ['<img src="/api/file?key=a%2Fb" alt="Cart">', undefined],
  ['<p onclick="steal()" style="position:fixed">a<script>steal()</script></p>', '<p>a</p>'],
  ['<a href="javascript:steal()">a</a><a href="file:///etc/passwd">b</a>', '<p><a>a</a><a>b</a></p>'],
  ['<img src="x" onerror="steal()"><iframe src="https://a.example"></iframe>', '<img>'],
  ['<form action="https://a.example"><button>Sign in</button></form>', '<p>Sign in</p>'],
  [`<img alt='"><img src=x onerror=steal()>'>`, '<img alt="&quot;&gt;&lt;img src=x onerror=steal()&gt;">'],
] as const)('reduces %s to what the editor writes', ([html, safe = html]) => {
  expect(read(html)).toBe(safe);
});

// Cells of a row are joined by a tab and each row becomes a paragraph. A "<" that opens no
// complete tag comes out as text, as in "a < b" or the unfinished "<y then" at the end.
test.for([
  ['<div>Open the app</div><div>Log in</div>', '<p>Open the app</p><p>Log in</p>'],
  ['<div>a<p>b</p>c<section>d</section></div>e', '<p>a</p><p>b</p><p>c</p><p>d</p><p>e</p>'],
  ['<dl><dt>Name</dt><dd>Mina</dd></dl>', '<p>Name</p><p>Mina</p>'],
  [
    '<table><thead><tr><th>ID</th><th>PW</th></tr></thead>\n<tr>\n<td><p>a</p></td>\n<td><p>b</p></td></tr></table>',
    '<p>ID\tPW</p><p>a\tb</p>',
  ],
  [
    '<ul>\n  <li>a</li>\n  <ul><li>b</li></ul>\n</ul>',
    '<ul><li><p>a</p><ul><li><p>b</p></li></ul></li></ul>',
  ],
  ['<pre>a<br>b<div>c</div></pre>', '<pre>a\nb\nc</pre>'],
  ['<b>a<div>b</div></b> c', '<p><b>a</b></p><p><b>b</b></p><p> c</p>'],
  [
    `a < b <me@qa.example> <p it's>Don't <y then`,
    `<p>a &lt; b &lt;me@qa.example&gt; </p><p>Don't &lt;y then</p>`,
  ],
] as const)('keeps the words of %s apart', ([html, kept]) => {
  expect(read(html)).toBe(kept);
});
