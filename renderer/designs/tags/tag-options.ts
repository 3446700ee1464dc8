import {
  CREATE_TAG_OPTION_VALUE,
  designTagNameSchema,
  normalizeTagNameKey,
  type Tag,
} from '../../core/data/designs/tags.ts';
import { isSameTag } from './chosen-names.ts';

export type TagOption = { value: string; label: string };

/** A tag that is being made: it is shown and can be taken away again before the service knows it. */
export type PendingTag = { id: string; name: string; isSelected: boolean };

/** The name that the search text would give a new tag, unless it is no name or there is such a tag. */
export function newTagName(search: string, tags: readonly Tag[]): string | undefined {
  const { data: name } = designTagNameSchema.safeParse(search);
  return name && !tags.some((tag) => isSameTag(tag.name, name)) ? name : undefined;
}

export const isInvalidName = (search: string) =>
  search.trim() !== '' && !designTagNameSchema.safeParse(search).success;

export function matchTags(options: readonly TagOption[], search: string): TagOption[] {
  const key = normalizeTagNameKey(search);
  return options.filter(
    ({ value, label }) => value === CREATE_TAG_OPTION_VALUE || normalizeTagNameKey(label).includes(key),
  );
}
