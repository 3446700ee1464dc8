import { createHash } from 'node:crypto';

/** The same for the same content, as long as it was put together in the same order. */
export function contentHash(content: unknown): string {
  return createHash('sha256').update(JSON.stringify(content)).digest('hex');
}
