import { designTagNameSchema, normalizeTagNameKey, type Tag } from '../../core/data/designs/tags.ts';
import { hasName } from './chosen-names.ts';

/** What the list of the filter offers: a tag to choose, or a new one to be made of the search text. */
export type TagRow = { key: string; name: string; disabled: boolean; tag?: Tag };

type Options = {
  tags: readonly Tag[];
  search: string;
  names: readonly string[];
  maxTags: number;
  canCreate: boolean;
  isCreating: boolean;
};

export function tagRows({ tags, search, names, maxTags, canCreate, isCreating }: Options): TagRow[] {
  const key = normalizeTagNameKey(search);
  const isFull = names.length >= maxTags;
  const rows: TagRow[] = tags
    .filter(({ name }) => normalizeTagNameKey(name).includes(key))
    .map((tag) => ({ key: tag.id, name: tag.name, disabled: isFull && !hasName(names, tag.name), tag }));
  const { data: newName } = designTagNameSchema.safeParse(search);
  if (
    canCreate &&
    newName &&
    !hasName(
      tags.map(({ name }) => name),
      newName,
    )
  )
    rows.push({ key: 'new', name: newName, disabled: isFull || isCreating });
  return rows;
}
