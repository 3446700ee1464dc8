import type { z } from 'zod';
import { type ApiEnvelope, requireData } from '../../transport/require-data.ts';

/** Refuses a reply unless every field of the record fits: what a run did must not be shown half. */
export async function parseReply<Row>(schema: z.ZodType<Row>, reply: Promise<ApiEnvelope<unknown>>) {
  return schema.parse(requireData((await reply).data));
}
