// A tag ends at the next "<" at the latest, or a text full of them would take seconds.
const blockTag =
  /<\/?(?:address|article|aside|blockquote|br|dd|details|dialog|div|dl|dt|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|tbody|td|tfoot|th|thead|tr|ul)(?:[\s/][^<>]*)?>/gi;
const anyTag = /<(?:\/?[a-z]|[!?])[^<>]*>/gi;
/** A joiner between two emoji makes them one, such as a family. */
const invisible =
  /[\u200B\u200C\uFEFF\u00AD]|(?<!\p{Extended_Pictographic}|\p{Emoji_Modifier}|\uFE0F)\u200D|\u200D(?!\p{Extended_Pictographic})/gu;

/** The plain lines of stored rich text. */
export function htmlToTextLines(html: string): string[] {
  // A sign that was stored as a reference is a word of the text, and no markup.
  return decodeReferences(html.replace(blockTag, '\n').replace(anyTag, ''))
    .replace(invisible, '')
    .split(/\r?\n/)
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
}

/** A text area reads character references and runs nothing of what it holds. */
export function decodeReferences(html: string): string {
  const decoder = document.createElement('textarea');
  decoder.innerHTML = html;
  return decoder.value;
}
