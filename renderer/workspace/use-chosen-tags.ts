import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { projectTagsKey } from '../core/data/designs/design-keys.ts';
import { normalizeTagNameKey, type Tag, useProjectTags } from '../core/data/designs/tags.ts';

/** The tags that somebody filters by, with the names that they had then. An id is empty while it isn't known. */
export type TagChoice = { names: string[]; ids: string[] };

const findTag = (tags: readonly Tag[], name: string, id?: string) =>
  tags.find((tag) => (id ? tag.id === id : normalizeTagNameKey(tag.name) === normalizeTagNameKey(name)));

/** Follows the chosen tags through new names; one that is gone is chosen no more. */
export function useChosenTags(
  projectId: string,
  { names, ids }: TagChoice,
  onChange: (choice: TagChoice) => void,
) {
  const client = useQueryClient();
  const { data: tags, isLoading } = useProjectTags(projectId);
  const found = useMemo(
    () => names.map((name, at) => (tags ? findTag(tags, name, ids[at]) : { name, id: ids[at] ?? '' })),
    [names, ids, tags],
  );
  const chosen = useMemo(() => found.filter((tag) => tag !== undefined), [found]);

  // Before somebody gives the tag another name.
  const isLearning = found.some((tag, at) => tag?.id && !ids[at]);
  useEffect(() => {
    if (isLearning) onChange({ names, ids: found.map((tag, at) => tag?.id ?? ids[at] ?? '') });
  });

  return {
    isResolving: names.length > 0 && isLoading,
    names: useMemo(() => chosen.map(({ name }) => name), [chosen]),
    ids: useMemo(() => [...new Set(chosen.flatMap(({ id }) => id || []))], [chosen]),
    chooseNames: (wanted: string[]) => {
      // A tag that was made a moment ago is there already, but not drawn yet.
      const known = client.getQueryData<Tag[]>(projectTagsKey(projectId)) ?? [];
      onChange({ names: wanted, ids: wanted.map((name) => findTag(known, name)?.id ?? '') });
    },
  };
}
