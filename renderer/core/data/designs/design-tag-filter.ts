import { z } from 'zod';

/** Most tags on one design and in one filter. */
export const MAX_DESIGN_TAGS = 20;

export const designTagIdsSchema = z
  .array(z.string().trim().min(1).max(200))
  .max(MAX_DESIGN_TAGS)
  .refine((ids) => new Set(ids).size === ids.length, 'duplicate tag IDs')
  .transform((ids) => ids.toSorted());

/** Which designs a read model shows: those with any of the tags whose title holds the search text. */
export const designTagFilterSchema = z.object({
  tagIds: designTagIdsSchema.default([]),
  tagMatch: z.literal('ANY').default('ANY'),
  search: z.string().trim().max(200).default(''),
});
export type DesignTagFilter = z.input<typeof designTagFilterSchema>;

export const DEFAULT_DESIGN_TAG_FILTER = {
  tagIds: [],
  tagMatch: 'ANY',
  search: '',
} satisfies DesignTagFilter;

/** The filter as the read models take it; a filter that breaks its rules fails here, before any request. */
export function designTagFilterParams(filter: DesignTagFilter) {
  const { tagMatch, search, tagIds } = designTagFilterSchema.parse(filter);
  return { tagMatch, search, tagIds };
}
