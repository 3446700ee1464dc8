import { z } from 'zod';

/** A list of codes that a model has written, without those that it has thought up: the rest may have been paid for. */
export const knownCodes = <Code extends string>(code: z.ZodType<Code>) =>
  z
    .array(z.unknown())
    .transform((codes) => [...new Set(codes.flatMap((value) => code.safeParse(value).data ?? []))]);
