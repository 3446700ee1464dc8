import { z } from 'zod';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';

const TITLE_MAX_LENGTH = 200;

export const designFormSchema = z.object({
  title: z.string().trim().min(1, 'validation.titleRequired').max(TITLE_MAX_LENGTH),
  description: z.string(),
  tagIds: designTagIdsSchema,
});
export type DesignFormValues = z.infer<typeof designFormSchema>;

/** An image that the service has stored, or none; the two always change together. */
export type DesignImage = { imageUrl: string | null; imageKey: string | null };

export const NO_IMAGE: DesignImage = { imageUrl: null, imageKey: null };

export type DesignValues = DesignFormValues & DesignImage;

export const NO_DESIGN: DesignValues = { title: '', description: '', tagIds: [], ...NO_IMAGE };

/** The part of a file's name that can be a title. */
export const fileTitle = (fileName: string) => fileName.replace(/\.[^/.]+$/, '');

export const fitTitle = (title: string) => title.slice(0, TITLE_MAX_LENGTH);

/** Some designs of a list were stored before one failed; it and those after it were not. */
export class DesignsUnsavedError extends Error {
  override readonly name = 'DesignsUnsavedError';
  readonly savedCount: number;

  constructor(savedCount: number, cause: unknown) {
    super('Not every design was saved', { cause });
    this.savedCount = savedCount;
  }
}
