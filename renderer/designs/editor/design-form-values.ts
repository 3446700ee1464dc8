import { z } from 'zod';
import { type Design, tagIdsOf } from '../../core/data/designs/design-records.ts';
import { designTagIdsSchema } from '../../core/data/designs/design-tag-filter.ts';
import { inOneForm } from '../../core/language/one-form.ts';

const TITLE_MAX_LENGTH = 200;

/** An image that the service has stored, or none; the two always change together. */
const designImageSchema = z.object({ imageUrl: z.string().nullable(), imageKey: z.string().nullable() });
export type DesignImage = z.infer<typeof designImageSchema>;

export const designFormSchema = z.object({
  title: z.string().trim().min(1, 'validation.titleRequired').max(TITLE_MAX_LENGTH),
  description: z.string(),
  tagIds: designTagIdsSchema,
  image: designImageSchema,
});
export type DesignValues = z.infer<typeof designFormSchema>;

export const NO_IMAGE: DesignImage = { imageUrl: null, imageKey: null };

export const NO_DESIGN: DesignValues = { title: '', description: '', tagIds: [], image: NO_IMAGE };

export const valuesOf = ({ title, description, imageUrl, imageKey, tags }: Design): DesignValues => ({
  title,
  description: description ?? '',
  tagIds: tagIdsOf({ tags }),
  image: { imageUrl, imageKey },
});

type Content = Omit<DesignValues, 'image'> & DesignImage;

/** The values as the service names them. */
export function contentOf(values: DesignValues): Content;
export function contentOf(values: Partial<DesignValues>): Partial<Content>;
export function contentOf({ image, ...fields }: Partial<DesignValues>): Partial<Content> {
  return { ...fields, ...image };
}

/** The part of a file's name that can be a title. */
export const fileTitle = (fileName: string) => inOneForm(fileName).replace(/\.[^/.]+$/, '');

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
