import type { z } from 'zod';

/** What the server answers is checked before anybody relies on it. */
export function accept<Result>(schema: z.ZodType<Result>, value: unknown, refusal: string): Result {
  const { success, data } = schema.safeParse(value);
  if (!success) throw new Error(refusal);
  return data;
}
