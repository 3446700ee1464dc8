const blocks =
  'address|article|aside|blockquote|br|dd|details|dialog|div|dl|dt|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|table|tbody|td|tfoot|th|thead|tr|ul';
const blockTag = new RegExp(`</?(?:${blocks})(?=[\\s/>])[^>]*>`, 'gi');
const anyTag = /<[^>]*>/g;
const invisible = /\u200B|\u200C|\u200D|\uFEFF|\u00AD/g;

/** A text area reads character references and runs no markup. */
function decodeReferences(text: string): string {
  const area = document.createElement('textarea');
  area.innerHTML = text;
  return area.value;
}

/** The lines that a reader of pasted text sees, whether it came with markup or without. */
export function htmlToTextLines(text: string): string[] {
  return decodeReferences(text)
    .replace(blockTag, '\n')
    .replace(anyTag, '')
    .replace(invisible, '')
    .split(/\r?\n/)
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .filter((line) => line !== '');
}
