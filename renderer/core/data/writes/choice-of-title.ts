/** A title that was stored takes the place of one that was refused before. */
export const choiceOfTitle = ({ seen, change }: { seen: { id: string }; change: { title?: string } }) =>
  change.title === undefined ? undefined : `title ${seen.id}`;
