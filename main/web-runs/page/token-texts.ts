import type { PageElement, PageWork } from './page-element.ts';

type Box = { left: number; right: number; top: number; bottom: number; height: number };
type PageNode = PageElement & {
  nodeType: number;
  nodeValue: string;
  parentNode: { host: PageElement };
  childNodes: Iterable<PageNode>;
  shadowRoot?: PageNode | null;
};
type PageApis = {
  document: {
    createRange(): { selectNodeContents(node: PageNode): void; getClientRects(): ArrayLike<Box> };
  };
};
/** Of the page's text. */
type Part = { text: string; start: number; end: number };

/**
 * Finds the elements that hold a token, or a piece of one. Many sites put nothing between their elements, so that the
 * words of a menu or a table run together as a token does. Those that stand apart on the screen and look like words are
 * let through. Runs within the page: nothing from outside this function is known there.
 */
export const tokenTexts: PageWork<undefined, PageElement[]> = (root, { styleOf }) => {
  const { document } = globalThis as unknown as PageApis;
  const range = document.createRange();
  const texts: (Part & { element: PageElement })[] = [];
  /** All texts, with a line end between those that stand apart. */
  let page = '';
  let last: Box | undefined;
  let isNewLine = false;

  const isApart = (one: Box, next: Box) => {
    const middle = (next.top + next.bottom) / 2;
    const gap = Math.max(next.left - one.right, one.left - next.right);
    // A text that goes on in the next line is still one, and what only a screen reader says lies below another.
    return middle > one.top && middle < one.bottom ? Math.abs(gap) > one.height / 8 : isNewLine;
  };
  const readText = (node: PageNode) => {
    range.selectNodeContents(node);
    const boxes = range.getClientRects();
    if (!boxes[0]) {
      // Blanks between elements take no place on the screen, but hold words apart.
      if (!node.nodeValue.trim()) page += ' ';
      return;
    }
    if (last && isApart(last, boxes[0])) page += '\n';
    last = boxes[boxes.length - 1];
    isNewLine = false;
    const start = page.length;
    const text = node.nodeValue.replace(/[\u200b-\u200d\u2060\ufeff]/g, '').replace(/\s/g, ' ');
    page += text;
    texts.push({ text, start, end: page.length, element: node.parentElement ?? node.parentNode.host });
  };
  const read = (node: PageNode) => {
    if (node.nodeType === 3) return readText(node);
    const isLine =
      node.localName === 'br' ||
      (node.nodeType === 1 && !/^(inline|contents)$/.test(styleOf(node).display ?? ''));
    isNewLine ||= isLine;
    for (const child of node.childNodes) read(child);
    if (node.shadowRoot) read(node.shadowRoot);
    isNewLine ||= isLine;
  };
  read(root as PageNode);

  /** Hardly any piece of a token looks like this, so that none goes on beyond it. */
  const isWord = ({ text }: Part) => /^(?=.*[aeiou])[A-Z][a-z]+$|^([A-Z][a-z]{2,}){2}$/.test(text);
  const wordOrNumber = /^([A-Z]?[a-z]{0,20}|[A-Z]{0,20}|[A-Z]?[a-z]+([A-Z][a-z]+){1,2})\d{0,11}$/;
  const amount = /^\d{1,3}[A-Za-z]{0,2}$/;
  /** Hardly any word of a European language has such letters side by side, and most tokens do. */
  const oddLetters = /[jqv](?![aeiour])|[bcfghkmptwxyz][jqvx]|[cfgkpwxz][bdwz]/i;
  const isPlain = (part: Part) => {
    const { text } = part;
    if (isWord(part) || amount.test(text)) return true;
    return wordOrNumber.test(text) && (text.length < 4 || !oddLetters.test(text));
  };
  const lengthOf = (parts: Part[]) => parts.reduce((sum, { text }) => sum + text.length, 0);
  const isLong = (parts: Part[]) => lengthOf(parts) >= 16;
  const isMixed = (parts: Part[]) => isLong(parts) && lengthOf(parts.filter((part) => !isPlain(part))) > 5;
  /** Tokens are cut into pieces of one length. So are the numbers of a list, but these begin alike or count on. */
  const isTelling = (piece: Part, index: number, pieces: Part[]) => {
    const { text } = piece;
    const before = pieces[index - 1]?.text ?? '';
    const isAlike = before.startsWith(text.slice(0, Math.ceil(text.length / 2)));
    return !isWord(piece) && !isAlike && Math.abs(Number(text) - Number(before)) !== 1;
  };

  const isHidden = new Uint8Array(page.length);
  const hide = (parts: Part[]) => void isHidden.fill(1, parts[0]?.start, parts.at(-1)?.end);
  const find = (pattern: RegExp, { text, start }: Pick<Part, 'text' | 'start'>): Part[] =>
    [...text.matchAll(pattern)].map((match) => {
      const from = start + match.index;
      return { text: match[0], start: from, end: from + match[0].length };
    });
  const group = (parts: Part[], belongs: (next: Part, before: Part) => boolean) => {
    const groups: Part[][] = [];
    for (const part of parts) {
      const before = groups.at(-1)?.at(-1);
      if (before && belongs(part, before)) groups.at(-1)?.push(part);
      else groups.push([part]);
    }
    return groups;
  };
  const hideCut = (pieces: Part[]) => {
    const groups = group(pieces, (next, before) => next.text.length === before.text.length);
    groups.forEach((same, index) => {
      const isShorter = (next: Part) => next.text.length < (same[0]?.text.length ?? 0) && !isWord(next);
      const rest = (groups[index + 1] ?? []).slice(0, 1).filter(isShorter);
      const telling = same.filter(isTelling);
      if (telling.length > 2 && isLong([...telling, ...rest])) hide([...same, ...rest]);
    });
  };

  const all = { text: page, start: 0 };
  const whole = /\b[\w+/=-]{24,}\b/g;
  const signed = /\be\n?y\n?J(?:\n?[\w.-]){20,}/g;
  /** Twelve small words or more open a wallet. */
  const phrase = /(?:\b(?:\d+\n)?[a-z]{3,8}\n){11,}(?:\d+\n)?[a-z]{3,8}\b/g;
  for (const token of [whole, signed, phrase].flatMap((pattern) => find(pattern, all))) hide([token]);
  for (const run of find(/(?:[\w+/=-]\n?){24,}/g, all)) {
    const pieces = find(/.+/g, run);
    hideCut(pieces);
    hideCut(pieces.filter(({ text }) => !/^\d{1,2}$/.test(text)));
    const parts = find(/[A-Za-z\d]+/g, run);
    group(parts, (next, before) => !isWord(next) && !isWord(before))
      .filter(isMixed)
      .forEach(hide);
  }
  return texts
    .filter(({ start, end }) => isHidden.subarray(start, end).includes(1))
    .map(({ element }) => element);
};
