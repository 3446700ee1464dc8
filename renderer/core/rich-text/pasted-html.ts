import { isFileReference } from '../data/files/file-references.ts';
import { isOnOwnDisk } from './link-address.ts';
import { simplifyMarkup } from './simplify-markup.ts';

/** Cells without their table would be read as one text. */
const partOfTable = /^\s*(?:<meta[^>]*>\s*)?<(?:t[dhr]|tbody|thead|tfoot|colgroup|col)[\s>]/i;

/** Within this document nothing loads or runs. */
const parse = (html: string): HTMLElement =>
  new DOMParser().parseFromString(partOfTable.test(html) ? `<table>${html}</table>` : html, 'text/html').body;

/** Chats write these as pictures. */
const emoji = /^(?:\p{RGI_Emoji}|\p{Extended_Pictographic})+$/v;

/** Whether pasted HTML holds a text. Spreadsheets, for one, put a picture of it beside it, as a file. */
export function holdsText(html: string): boolean {
  const body = parse(html);
  for (const code of body.querySelectorAll('style, script')) code.remove();
  const pictures = [...body.querySelectorAll('img')];
  return body.textContent.trim() !== '' || pictures.some(({ dataset }) => isFileReference(dataset.reference));
}

/** Leaves of pasted HTML what may be stored, and counts the pictures that can't be taken along. */
export function readPastedHtml(html: string): { html: string; lostPictures: number } {
  const body = parse(html);
  let lostPictures = 0;
  for (const picture of body.querySelectorAll('img')) {
    const { alt, dataset } = picture;
    const source = picture.getAttribute('src') ?? '';
    if (isFileReference(dataset.reference)) {
      picture.setAttribute('src', dataset.reference?.replace(/&variant=thumb$/, '') ?? '');
    } else if (emoji.test(alt)) {
      picture.replaceWith(alt);
    } else if (!/^https?:/i.test(source) && !isFileReference(source)) {
      picture.remove();
      lostPictures += 1;
    }
  }
  for (const link of body.querySelectorAll('a')) {
    if (isOnOwnDisk(link.getAttribute('href') ?? '')) link.removeAttribute('href');
    link.target = '_blank';
    link.rel = 'noopener noreferrer nofollow';
  }
  for (const table of body.querySelectorAll('table')) if (body.contains(table)) writeAsLines(table);
  return { html: body.innerHTML, lostPictures };
}

/** Writes a table as stored ones are read: a line for each row, with tabs between its cells. */
function writeAsLines(table: HTMLTableElement): void {
  const page = table.ownerDocument;
  const texts = page.createTreeWalker(table, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!text.parentElement?.closest('pre')) text.data = withoutLayout(text);
  }
  const lines = page.createElement('div');
  // Otherwise the tabs would be read as spaces.
  lines.style.whiteSpace = 'pre-wrap';
  const rows = [table.caption, ...table.rows].map((row) => simplifyMarkup(row?.outerHTML ?? ''));
  lines.innerHTML = rows.join('');
  table.replaceWith(lines);
  // It described how the table was cut out of its text.
  for (const cut of page.querySelectorAll('[data-pm-slice]')) cut.removeAttribute('data-pm-slice');
}

/** Line breaks and indents of the source are no part of a cell's text. */
function withoutLayout({ data, parentElement, previousSibling, nextSibling }: Text): string {
  const text = data.replace(/[ \t\r\n\f]+/g, ' ');
  if (!parentElement?.matches('td, th, p, div, li')) return text;
  const start = previousSibling ? text : text.trimStart();
  return nextSibling ? start : start.trimEnd();
}
