import type { z } from 'zod';
import { type ApiEnvelope, requireData } from '../../transport/require-data.ts';

/** Takes a reply only when it is the record in every field: what a run did must not be shown half. */
export async function readRecord<Row>(schema: z.ZodType<Row>, reply: Promise<ApiEnvelope<unknown>>) {
  return schema.parse(requireData((await reply).data));
}
