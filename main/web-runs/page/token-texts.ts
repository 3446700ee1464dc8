import type { findTokens } from './find-tokens.ts';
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
  eval: (text: string) => typeof findTokens;
};

/** The elements that hold a token, or a piece of one. They are judged by `findTokens`, whose text is handed in. */
export const tokenTexts: PageWork<string, PageElement[]> = (root, { styleOf }, judge) => {
  const { document, eval: read } = globalThis as unknown as PageApis;
  const range = document.createRange();
  const texts: { element: PageElement; start: number; end: number }[] = [];
  let page = '';
  let last: Box | undefined;
  let isNewLine = false;

  const isApart = (one: Box, next: Box) => {
    const middle = (next.top + next.bottom) / 2;
    const gap = Math.max(next.left - one.right, one.left - next.right);
    // A text that goes on in the next line is still one, and what only a screen reader says lies below another.
    return middle > one.top && middle < one.bottom ? Math.abs(gap) > one.height / 8 : isNewLine;
  };
  const addText = (node: PageNode) => {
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
    page += node.nodeValue.replace(/[\u200b-\u200d\u2060\ufeff]/g, '').replace(/\s/g, ' ');
    texts.push({ element: node.parentElement ?? node.parentNode.host, start, end: page.length });
  };
  const add = (node: PageNode) => {
    if (node.nodeType === 3) return addText(node);
    const isLine =
      node.localName === 'br' ||
      (node.nodeType === 1 && !/^(inline|contents)$/.test(styleOf(node).display ?? ''));
    isNewLine ||= isLine;
    for (const child of node.childNodes) add(child);
    if (node.shadowRoot) add(node.shadowRoot);
    isNewLine ||= isLine;
  };
  add(root as PageNode);

  const isHidden = new Uint8Array(page.length);
  for (const { start, end } of read(`(${judge})`)(page)) isHidden.fill(1, start, end);
  return texts
    .filter(({ start, end }) => isHidden.subarray(start, end).includes(1))
    .map(({ element }) => element);
};
