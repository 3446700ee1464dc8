import { decodeReferences, htmlToTextLines } from './html-to-text-lines.ts';

const tag = /<(\/?)([a-z][a-z0-9]*)(?:[\s/][^<>]*)?>/gi;
/** Elements that HTML lets stand without an end tag. */
const endless = new Set(
  'area br col dd dt embed hr img input li link meta p source tbody td tfoot th thead tr track wbr'.split(
    ' ',
  ),
);

/**
 * The plain lines of a text that somebody pasted, who may have copied the source of a page. Only whole HTML elements
 * are markup: "<" and ">" also compare amounts, or enclose the name of a thing.
 */
export function pastedTextToLines(text: string): string[] {
  const source = decodeReferences(text);
  let html = '';
  let end = 0;
  for (const { index, 0: markup } of findMarkup(source)) {
    html += escapeText(source.slice(end, index)) + markup;
    end = index + markup.length;
  }
  return htmlToTextLines(html + escapeText(source.slice(end)));
}

function findMarkup(source: string): RegExpExecArray[] {
  const found = new Set<RegExpExecArray>();
  const open = new Map<string, RegExpExecArray[]>();
  for (const match of source.matchAll(tag)) {
    const name = match[2]?.toLowerCase() ?? '';
    if (!isElement(name)) continue;
    if (endless.has(name)) found.add(match);
    else if (match[1]) {
      const start = open.get(name)?.pop();
      if (start) found.add(start).add(match);
    } else if (!open.get(name)?.push(match)) open.set(name, [match]);
  }
  return [...found].sort((one, other) => one.index - other.index);
}

const isElement = (name: string) => !(document.createElement(name) instanceof HTMLUnknownElement);

const escapeText = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
