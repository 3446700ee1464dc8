import type { WebRunEventRecord, WebRunView } from '../../../../shared/contracts/web-runs/web-run.ts';

const mostKept = 200;

/** A run as far as its events have been read; `state.nextSequence` is where the next page begins. */
export type WebRunDetail = { state: WebRunView; recentEvents: WebRunEventRecord[] };

/** Adds a page to what is known. A page that comes late never replaces a newer state of the run. */
export function mergeWebRunEvents(previous: WebRunDetail | undefined, page: WebRunView): WebRunDetail {
  const known = previous?.state.run.id === page.run.id ? previous : undefined;
  const events = new Map(known?.recentEvents.map((record) => [record.event.sequence, record]));
  for (const record of page.events) {
    const held = events.get(record.event.sequence);
    if (held && JSON.stringify(held) !== JSON.stringify(record)) throw new Error('WEB_EVENT_REPLAY_CONFLICT');
    events.set(record.event.sequence, record);
  }

  const base = known && known.state.run.version > page.run.version ? known.state : page;
  let nextSequence = known?.state.nextSequence ?? 0;
  while (events.has(nextSequence + 1)) nextSequence++;
  if (page.nextSequence > nextSequence || base.lastSequence < nextSequence)
    throw new Error('WEB_EVENT_SEQUENCE_GAP');

  return {
    state: { ...base, nextSequence, hasMore: nextSequence < base.lastSequence },
    recentEvents: [...events.values()]
      .sort((one, other) => one.event.sequence - other.event.sequence)
      .slice(-mostKept),
  };
}
