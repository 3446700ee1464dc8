import type { CDPSession } from 'playwright-core';

type PageNode = {
  nodeType: number;
  nodeName: string;
  nodeValue: string;
  children?: PageNode[];
  shadowRoots?: PageNode[];
  shadowRootType?: string;
};

export type PageTexts = {
  /** All that the page may show, its frames apart, in pieces as they stand in the document. */
  shown: string[];
  /** Those of them that nothing from outside can find and cover. */
  outOfReach: string[];
};

const textNode = 3;
const silent = new Set(['SCRIPT', 'STYLE', 'TEMPLATE', 'NOSCRIPT']);

/** Also reads what a page keeps from its own scripts. */
export async function readPageTexts(protocol: CDPSession): Promise<PageTexts> {
  const { root } = await protocol.send('DOM.getDocument', { depth: -1, pierce: true });
  const texts: PageTexts = { shown: [], outOfReach: [] };
  collect(root, false, texts);
  return texts;
}

function collect(node: PageNode, isWithin: boolean, texts: PageTexts): void {
  const { nodeType, nodeName, nodeValue, children = [], shadowRoots = [] } = node;
  if (silent.has(nodeName)) return;
  const isOutOfReach = isWithin || node.shadowRootType === 'closed' || nodeName === 'math';
  if (nodeType === textNode) {
    texts.shown.push(nodeValue);
    if (isOutOfReach) texts.outOfReach.push(nodeValue);
  }
  for (const part of [...children, ...shadowRoots]) collect(part, isOutOfReach, texts);
}
