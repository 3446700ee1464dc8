/*
 * Defines how a run's events are read in pages and checks that a page continues where the query
 * left off. The AI trace pages use the same check.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { ScopeId, SequenceNumber, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';

export const DiscoveryEventsQuery = z.strictObject({
  afterSequence: SequenceNumber.default(0),
  limit: z.int().min(1).max(200).default(50),
});
export type DiscoveryEventsQuery = z.infer<typeof DiscoveryEventsQuery>;

type Page = {
  afterSequence: number;
  nextSequence: number;
  lastEventSequence: number;
  hasMore: boolean;
  events: readonly { sequence: number }[];
};

/** A page follows `afterSequence` without repeats, and its end tells where the next one begins. */
export function isPageInOrder(page: Page): boolean {
  // Starting from the cursor lets one comparison reject repeats, disorder and events from before
  // the page; gaps pass.
  let previous = page.afterSequence;
  for (const { sequence } of page.events) {
    if (sequence <= previous) return false;
    previous = sequence;
  }
  // After 10, events 11 and 14 need `nextSequence` 14, and `hasMore` then needs a last sequence
  // above 14. An empty page leaves `nextSequence` at `afterSequence` and can't claim more, or a
  // reader that follows it would ask for the same page again and again.
  return (
    page.nextSequence === previous &&
    page.nextSequence <= page.lastEventSequence &&
    (!page.hasMore || (page.events.length > 0 && page.nextSequence < page.lastEventSequence))
  );
}

export const DiscoveryEventsPage = z
  .strictObject({
    runId: ScopeId,
    projectId: ScopeId,
    serverTime: DateTime,
    lastEventSequence: SequenceNumber,
    afterSequence: SequenceNumber,
    nextSequence: SequenceNumber,
    hasMore: z.boolean(),
    events: z
      .array(
        z.strictObject({
          eventId: ScopeId,
          sequence: Version,
          eventType: z.string().regex(/^[A-Z_]{1,60}$/),
          createdAt: DateTime,
        }),
      )
      .max(200),
  })
  .check(rule(isPageInOrder));
export type DiscoveryEventsPage = z.infer<typeof DiscoveryEventsPage>;
