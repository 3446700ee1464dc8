/*
 * Supplies the rich-text tests with clipboard contents, with stored texts, and with a way to bring
 * the former into the page. A `Clipboard` describes in plain data what `paste` turns into a
 * `DataTransfer` inside the browser. `pasted` pairs such contents with the HTML expected in
 * storage; `written` lists HTML that has to survive an edit elsewhere in its text, or a pair where
 * the editor's own form differs. The tests compare these texts as whole strings, so attribute
 * order, tabs and empty paragraphs count.
 */
import type { Page } from 'playwright-core';

/**
 * Has to stay plain data, because Playwright serialises it on its way into the page; files are
 * therefore given by type and size and built there.
 */
export type Clipboard = {
  html?: string;
  text?: string;
  /** Type and size of each file. */
  files?: [type: string, bytes: number][];
};

/** Pastes into the text that has the focus what another program has copied. */
export const paste = (page: Page, copied: Clipboard): Promise<void> =>
  page.evaluate(async ({ html, text, files = [] }) => {
    const clipboardData = new DataTransfer();
    // A format without content is not set, so a handler finds no entry for it rather than an empty
    // one.
    if (html) clipboardData.setData('text/html', html);
    if (text) clipboardData.setData('text/plain', text);
    const canvas = new OffscreenCanvas(60, 40);
    // Called for its effect alone: the canvas gets its context before it is encoded. Nothing is
    // drawn, so the picture is blank.
    canvas.getContext('2d');
    // The encoding defaults to PNG, and the bytes stay PNG whatever `type` a file claims.
    const dot = await (await canvas.convertToBlob()).arrayBuffer();
    for (const [index, [type, bytes]] of files.entries()) {
      // Padding brings the file up to `bytes`, and the index adds one more byte: 10_485_761
      // becomes 10_485_762. With 0 there is no padding, only the picture and its index. The index
      // also makes two files of one paste differ in content.
      const parts = [dot, new Uint8Array(Math.max(0, bytes - dot.byteLength)), `${index}`];
      // Names count from 1 and end in the subtype, so a second file of type `image/svg+xml` is
      // `2.svg+xml`, the name that the refusal message quotes.
      clipboardData.items.add(new File(parts, `${index + 1}.${type.split('/')[1]}`, { type }));
    }
    // A scripted paste event inserts nothing by itself, so whatever appears was put there by a
    // handler. It has to bubble to reach handlers further up, and be cancelable for
    // `preventDefault` to register.
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  }, copied);

/**
 * Goes with several samples to opposite ends: beside the HTML of a word processor or spreadsheet
 * no picture is expected, while beside a bare `img` or a file name the file itself is stored.
 */
const file: Clipboard['files'] = [['image/png', 0]];
/**
 * Kept in the order in which the editor writes these attributes, ahead of `href`.
 */
const link = 'target="_blank" rel="noopener noreferrer nofollow"';

/** What people paste, as the programs copy it, and what is stored of it. */
export const pasted: [from: string, copied: Clipboard, stored: string][] = [
  [
    'a word processor',
    {
      html: `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><style>p.MsoNormal {margin:0}</style></head>
        <body lang=KO><!--StartFragment--><p class=MsoNormal><b>Sign
        in</b><o:p></o:p></p><p class=MsoNormal>with <i>Mina</i><img width=9 src="file:///C:/Users/mina/a.png"></p>
        <table class=MsoTableGrid><tr><td><p class=MsoNormal>ID<o:p></o:p></p></td><td>
        <p class=MsoNormal>PW<o:p></o:p></p></td></tr></table><!--EndFragment--></body></html>`,
      text: 'Sign in\nwith Mina',
      files: file,
    },
    '<p><strong>Sign in</strong></p><p>with <em>Mina</em></p><p>ID\tPW</p>',
  ],
  [
    'a spreadsheet',
    {
      html: `<html><head><style>td {color:black}</style></head><body><table border=0><!--StartFragment-->
        <col width=72><tr height=20><td height=20 class=xl65></td><td class=xl65>Price</td></tr>
        <tr height=20><td><b>Coffee </b>beans,
          roasted</td><td align=right>4,500</td></tr><!--EndFragment--></table></body></html>`,
      text: '\tPrice\r\nCoffee beans\t4,500\r\n',
      files: file,
    },
    '<p>\tPrice</p><p><strong>Coffee </strong>beans, roasted\t4,500</p>',
  ],
  [
    'a web spreadsheet',
    {
      html: `<meta charset='utf-8'><google-sheets-html-origin><style type="text/css"><!--td {border: 1px}--></style><table><colgroup><col width="100"/></colgroup><tbody><tr><td style="color:red">ID</td><td>PW</td></tr><tr><td>mina</td><td>1234</td></tr></tbody></table>`,
      text: 'ID\tPW\nmina\t1234',
    },
    '<p>ID\tPW</p><p>mina\t1234</p>',
  ],
  [
    'a chat',
    {
      html: `<meta charset='utf-8'><div style="white-space: pre-wrap;">Done <img alt="👍" src="https://chat.example/up.png"> see</div><div><a href="https://a.example/x">it</a></div>`,
      text: 'Done 👍 see\nit',
    },
    `<p>Done 👍 see</p><p><a ${link} href="https://a.example/x">it</a></p>`,
  ],
  [
    'a web page',
    {
      html: `<meta charset='utf-8'><h2 class="mantine-Title-root">Steps</h2><ol type="a"><li>One</li></ol><pre><code class="hljs language-js">a  b</code></pre><img src="https://a.example/b.png">`,
      text: 'Steps',
    },
    '<h2>Steps</h2><ol type="a"><li><p>One</p></li></ol><pre><code class="language-js">a  b</code></pre><img src="https://a.example/b.png">',
  ],
  [
    'a log',
    { text: 'start com.example.app/u0a1\n\nsee https://a.example/log?id=1.' },
    `<p>start com.example.app/u0a1</p><p></p><p>see <a ${link} href="https://a.example/log?id=1">https://a.example/log?id=1</a>.</p>`,
  ],
  ['a file manager', { text: '1.png', files: file }, '<img src="/api/file?key=…">'],
  [
    'a picture on a web page',
    { html: '<img src="https://a.example/c.png">', files: file },
    '<img src="/api/file?key=…">',
  ],
];

/** Texts as other clients of the service write them; those that the editor has to write differently name how. */
export const written: (string | [html: string, edited: string])[] = [
  '<p>a <strong>b</strong> <em>c</em> <s>d</s> <u>e</u> <code>f</code></p>',
  '<p>two  spaces</p><p></p><p>a<br>b</p>',
  '<p>a</p><p></p>',
  '<h1>a</h1><h2>b</h2><h3>c</h3><h4>d</h4><h5>e</h5><h6>f</h6>',
  '<ul><li><p>a</p><ul><li><p>b</p></li></ul></li><li><p>c</p></li></ul>',
  '<ol><li><p>a</p></li><li><p>b</p></li></ol>',
  '<ol start="3"><li><p>a</p></li></ol>',
  '<ol type="a"><li><p>a</p></li></ol>',
  '<blockquote><p>a</p><p>b</p></blockquote>',
  '<hr>',
  '<pre><code>a\n\n  b</code></pre>',
  '<pre><code class="language-json">{}</code></pre>',
  `<pre><code>${'a line of a log\n'.repeat(1000)}</code></pre>`,
  '<img src="/api/file?key=a%2Fb" alt="Cart">',
  '<img src="/api/file?key=a" width="320" height="200">',
  '<img src="https://a.example/b.png" title="Cart">',
  '<p><a href="https://a.example">a</a></p>',
  `<p><a ${link} href="https://a.example/?b=1&amp;c=2">a</a></p>`,
  '<p><a href="tel:0212345678">a</a> <a href="mailto:a@b.example">b</a></p>',
  '<p><a href="/projects/p1/testcase/t1">a</a> <a href="www.example.com/help">b</a></p>',
  '<p>👩🏽‍💻 &lt;code&gt; &amp;amp; 1 &lt; 2</p>',
  [
    '<img src="/api/file?key=a" style="max-width: 100%; width: 320px; height: auto">',
    '<img src="/api/file?key=a" width="320">',
  ],
  ['<ul><li>a</li><li>b</li></ul>', '<ul><li><p>a</p></li><li><p>b</p></li></ul>'],
  ['<p><b>a</b><i>b</i><strike>c</strike></p>', '<p><strong>a</strong><em>b</em><s>c</s></p>'],
  ['<p>a <img src="/api/file?key=a"> b</p>', '<p>a </p><img src="/api/file?key=a"><p> b</p>'],
  ['<p><img src="/api/file?key=a"></p>', '<img src="/api/file?key=a">'],
  ['<p class="mantine-x" style="color:red">a <span style="color:red">b</span></p>', '<p>a b</p>'],
  ['<table><tr><td></td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>', '<p>\tb</p><p>c\td</p>'],
];
