const entities = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Text as it stands between the tags of HTML and XML. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>]/g, (character) => entities[character as keyof typeof entities]);
}

export function plainText(html: string): string {
  const text = html.replace(/<[^>]*>/g, ' ').trim();
  return Object.entries(entities).reduceRight(
    (left, [character, entity]) => left.replaceAll(entity, character),
    text,
  );
}
