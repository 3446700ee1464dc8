/*
 * Compares tag names by their normalized key, so that spellings with the same key count as one
 * name when it is looked up, added or removed.
 */
import { normalizeTagNameKey } from '../../core/data/designs/tags.ts';

export const isSameTag = (name: string, other: string) =>
  normalizeTagNameKey(name) === normalizeTagNameKey(other);

export const hasName = (names: readonly string[], name: string) =>
  names.some((chosen) => isSameTag(chosen, name));

/** Adds or removes a name; a full list takes no more. */
export function toggleName(names: readonly string[], name: string, maxTags: number): string[] {
  // Removing comes before the limit, so a full list can still lose a name.
  if (hasName(names, name)) return names.filter((chosen) => !isSameTag(chosen, name));
  return names.length < maxTags ? [...names, name] : [...names];
}
