// A tag ends at the next "<" at the latest, or a text full of them would take seconds.
const blockTag =
  /<\/?(?:address|article|aside|blockquote|br|dd|details|dialog|div|dl|dt|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|tbody|td|tfoot|th|thead|tr|ul)(?:[\s/][^<>]*)?>/gi;
const anyTag = /<[^<>]*>/g;
const invisible = /[\u200B-\u200D\uFEFF\u00AD]/g;

/** The plain lines of a piece of rich text, which the rule editor takes as one rule each. */
export function htmlToTextLines(html: string): string[] {
  return decodeReferences(html)
    .replace(blockTag, '\n')
    .replace(anyTag, '')
    .replace(invisible, '')
    .split(/\r?\n/)
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
}

/** A text area reads character references and runs nothing of what it holds. */
function decodeReferences(html: string): string {
  const decoder = document.createElement('textarea');
  decoder.innerHTML = html;
  return decoder.value;
}
