/** The text of a step's details with its line breaks, for reading only. */
export function draftStepText(html: string): string {
  const text = html
    .replace(/<br\s*\/?>|<\/p>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/\n{3,}/g, '\n\n');
  // Character references are decoded last, or text about a tag would go with the tags. Nothing of it is run.
  const decoder = document.createElement('textarea');
  decoder.innerHTML = text.replaceAll('<', '&lt;');
  return decoder.value.trim();
}
