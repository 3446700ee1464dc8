/** The text of a step's details with its line breaks, for reading only. */
export function draftStepText(html: string): string {
  const text = html
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/\n{3,}/g, '\n\n');
  // Decoded after the tags were removed, or an escaped "&lt;b&gt;" would be removed too; a textarea runs nothing.
  const decoder = document.createElement('textarea');
  decoder.innerHTML = text.replaceAll('<', '&lt;');
  return decoder.value.trim();
}
