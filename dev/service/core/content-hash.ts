import { createHash } from 'node:crypto';

/** The same for the same content, whatever order its fields came in. */
export function contentHash(content: unknown): string {
  return createHash('sha256')
    .update(JSON.stringify(content, (_, value) => (isRecord(value) ? sorted(value) : value)))
    .digest('hex');
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const sorted = (record: object) =>
  Object.fromEntries(Object.entries(record).sort(([one], [other]) => (one < other ? -1 : 1)));
