import { z } from 'zod';
import type { Selection } from '../../../core/selection.ts';

/** A query arrives as text, its numbers too. */
export const numeric = <Query extends z.ZodType>(query: Query) =>
  z.preprocess(
    (texts) =>
      Object.fromEntries(Object.entries(texts as object).map(([name, text]) => [name, Number(text)])),
    query,
  );

/** The next part of a log whose entries are numbered from 1 without gaps. */
export function pageAfter<Entry extends { sequence: number }, Shown>(
  log: Selection<Entry>,
  { afterSequence, limit }: { afterSequence: number; limit: number },
  show: (entry: Entry) => Shown,
) {
  const lastEventSequence = log.count();
  const entries = log.slice(afterSequence, limit);
  const nextSequence = entries.at(-1)?.sequence ?? afterSequence;
  return {
    afterSequence,
    nextSequence,
    lastEventSequence: Math.max(lastEventSequence, afterSequence),
    hasMore: entries.length > 0 && nextSequence < lastEventSequence,
    events: entries.map(show),
  };
}
