export type MarkupTag = { name: string; isEnd: boolean; attributes: string };

const tagName = /<(\/?)([a-z][a-z0-9:-]*)(?=[\s/>])/iy;
/** No two alternatives match at the same character, or a tag without an end would be tried in countless ways. */
const attributesAndEnd = /((?:[^>=]|=\s*"[^"]*"|=\s*'[^']*'|=(?!\s*["']))*)>/y;
const declaration = /<(?:!--|!doctype|!\[|\?xml)/iy;
const codes = new Set(['script', 'style']);

/**
 * Takes HTML apart into text and tags, in time that grows with its length alone. What only looks like markup, or
 * never ends, is text: nobody's words get lost behind a lone "<".
 */
export function* readMarkup(html: string): Generator<string | MarkupTag> {
  let end = 0;
  for (let start = html.indexOf('<'); start >= 0; start = html.indexOf('<', end)) {
    if (start > end) yield html.slice(end, start);
    const name = matchAt(tagName, html, start);
    if (name) {
      const rest = matchAt(attributesAndEnd, html, tagName.lastIndex);
      if (!rest) return yield asText(html.slice(start));
      const tag = { name: name[2]?.toLowerCase() ?? '', isEnd: name[1] === '/', attributes: rest[1] ?? '' };
      yield tag;
      end = attributesAndEnd.lastIndex;
      if (!tag.isEnd && codes.has(tag.name)) end = endOf(`</${tag.name}`, html, end) ?? html.length;
    } else if (matchAt(declaration, html, start)) {
      const mark = html.startsWith('<!--', start) ? '-->' : '>';
      const found = endOf(mark, html, start);
      if (found === undefined) return yield asText(html.slice(start));
      end = found + mark.length;
    } else {
      yield '&lt;';
      end = start + 1;
    }
  }
  if (end < html.length) yield html.slice(end);
}

const asText = (markup: string) => markup.replaceAll('<', '&lt;');

function matchAt(pattern: RegExp, text: string, place: number): RegExpExecArray | null {
  pattern.lastIndex = place;
  return pattern.exec(text);
}

function endOf(mark: string, html: string, from: number): number | undefined {
  const pattern = new RegExp(mark, 'gi');
  pattern.lastIndex = from;
  return pattern.exec(html)?.index;
}

/** The named attributes of a tag, ready to be written into another one. */
export function pickAttributes(attributes: string, names: readonly string[]): string {
  const picked = new Map<string, string>();
  const pattern = /([^\s"'/=]+)(?:\s*=\s*("[^"]*"|'[^']*'|[^\s"']+))?/g;
  for (const [, name = '', written = ''] of names.length ? attributes.matchAll(pattern) : []) {
    const key = name.toLowerCase();
    const value = /^["']/.test(written) ? written.slice(1, -1) : written;
    if (names.includes(key) && !picked.has(key)) picked.set(key, value.replaceAll('"', '&quot;'));
  }
  return [...picked].map(([name, value]) => ` ${name}="${value}"`).join('');
}
