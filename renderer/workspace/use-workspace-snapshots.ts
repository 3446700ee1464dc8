import { useMemo } from 'react';
import {
  DEFAULT_DESIGN_TAG_FILTER,
  type DesignTagFilter,
  MAX_DESIGN_TAGS,
} from '../core/data/designs/design-tag-filter.ts';
import { isWorkspaceCapacityError, useMappingSnapshot } from '../core/data/designs/mapping.ts';

/** The project as the tag filter shows it and as a whole; without a tag both are one reading. */
export function useWorkspaceSnapshots(
  projectId: string,
  tagIds: readonly string[],
  isTagsResolving: boolean,
) {
  const filter: DesignTagFilter = useMemo(
    () => ({ ...DEFAULT_DESIGN_TAG_FILTER, tagIds: tagIds.slice(0, MAX_DESIGN_TAGS) }),
    [tagIds],
  );
  const filtered = useMappingSnapshot(projectId, filter, { enabled: !isTagsResolving });
  const full = useMappingSnapshot(projectId, DEFAULT_DESIGN_TAG_FILTER, { enabled: !isTagsResolving });

  const failed = [filtered, full].filter(({ isError }) => isError);
  const isTooLarge = failed.length > 0 && failed.every(({ error }) => isWorkspaceCapacityError(error));
  return {
    filter,
    filtered,
    full,
    isLoading: isTagsResolving || filtered.isLoading || full.isLoading,
    failureCount: Math.max(filtered.failureCount, full.failureCount),
    hasFailed: failed.length > 0,
    isTooLarge,
    /** After a failed refresh, the last data is still shown. */
    isShown: !isTooLarge && failed.every(({ data }) => data),
    isRetrying: filtered.isFetching || full.isFetching,
    retry: () => {
      void filtered.refetch();
      void full.refetch();
    },
  };
}
