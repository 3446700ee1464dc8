import type { ClipboardEvent } from 'react';

const blocks = 'p, pre, h1, h2, h3, h4, h5, h6';

/** Rich text as plain lines, with the numbers of its lists. */
export function plainTextOf(content: ParentNode): string {
  for (const lineBreak of content.querySelectorAll('br')) lineBreak.replaceWith('\n');
  const lines = [...content.querySelectorAll(blocks)];
  // Of a word within a list only the word was copied.
  if (lines.length < 2) return lines[0]?.textContent ?? '';
  return lines.map((line) => numberOf(line) + line.textContent).join('\n');
}

function numberOf(line: Element): string {
  const item = line.parentElement;
  const list = item?.parentElement;
  if (!(item instanceof HTMLLIElement && list instanceof HTMLOListElement) || line.previousElementSibling)
    return '';
  const number = item.value || list.start + [...list.children].indexOf(item);
  const firstLetter = { a: 'a', A: 'A' }[list.type]?.charCodeAt(0);
  return `${firstLetter && number <= 26 ? String.fromCharCode(firstLetter + number - 1) : number}. `;
}

/**
 * Copies what is selected in a shown text. The browser's own plain text of it has several line breaks in a row and
 * no numbers.
 */
export function copySelection(event: ClipboardEvent<HTMLElement>): void {
  const view = event.currentTarget;
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || !view.contains(range.commonAncestorContainer)) return;
  let copy: Node = range.cloneContents();
  for (let around: Node | null = range.commonAncestorContainer; around; around = around.parentNode) {
    const outer = around.cloneNode();
    outer.appendChild(copy);
    copy = outer;
    if (around === view) break;
  }
  const content = copy as HTMLElement;
  if (content.querySelectorAll(blocks).length < 2) return;
  event.preventDefault();
  content.style.whiteSpace = 'pre-wrap';
  event.clipboardData.setData('text/html', content.outerHTML);
  event.clipboardData.setData('text/plain', plainTextOf(content));
}
