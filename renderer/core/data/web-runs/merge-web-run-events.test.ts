import { expect, test } from 'vitest';
import type { WebRunView } from '../../../../shared/contracts/web-runs/web-run.ts';
import { mergeWebRunEvents } from './merge-web-run-events.ts';

const hash = 'a'.repeat(64);

type Page = {
  events?: number[];
  next?: number;
  last?: number;
  version?: number;
  runId?: string;
  at?: string;
};

/** A page with the events of these numbers. */
function page({ events = [], version = 1, runId = 'r1', at = '2026-01-01T00:00:00Z', ...known }: Page) {
  const last = known.last ?? events.at(-1) ?? 0;
  const nextSequence = known.next ?? events.at(-1) ?? 0;
  const view: WebRunView = {
    run: {
      ...{ schemaVersion: 1, id: runId, projectId: 'p1', scriptId: 's1', version, inputHash: hash },
      ...{ status: 'RUNNING', verdict: 'NOT_EVALUATED', resultCommentId: null, reviewStatus: 'PENDING' },
      ...{ reviewVersion: 0, createdAt: at, completedAt: null },
    },
    ...{ scriptVersion: 1, deadlineAt: null, errorCode: null, cleanupConfirmed: false, steps: [] },
    events: events.map((sequence) => ({
      ...{ projectId: 'p1', runId, occurredAt: at },
      event: {
        ...{ schemaVersion: 1, sequence, type: 'RUN_STATE', stepId: null },
        payload: { status: 'RUNNING' },
      },
    })),
    ...{ nextSequence, lastSequence: last, hasMore: nextSequence < last },
  };
  return view;
}

const numbers = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);
const five = () => mergeWebRunEvents(undefined, page({ events: numbers(1, 5) }));

test.for<[string, Page, object]>([
  ['the next page', { events: [6, 7], last: 9 }, { next: 7, hasMore: true, held: numbers(1, 7), version: 1 }],
  ['a page again', { events: [4, 5] }, { next: 5, hasMore: false, held: numbers(1, 5), version: 1 }],
  ['a page of another run', { events: [1], runId: 'r2' }, { next: 1, hasMore: false, held: [1], version: 1 }],
  [
    'a newer state alone',
    { last: 5, version: 2 },
    { next: 5, hasMore: false, held: numbers(1, 5), version: 2 },
  ],
])('%s is added to what is known', ([, next, expected]) => {
  const { state, recentEvents } = mergeWebRunEvents(five(), page(next));
  const held = recentEvents.map(({ event }) => event.sequence);
  expect({ next: state.nextSequence, hasMore: state.hasMore, held, version: state.run.version }).toEqual(
    expected,
  );
});

test('a late page keeps the newer state and still adds its events', () => {
  const known = mergeWebRunEvents(undefined, page({ events: numbers(1, 5), last: 6, version: 3 }));
  const { state, recentEvents } = mergeWebRunEvents(known, page({ events: [6], version: 2 }));
  expect([state.run.version, state.hasMore, recentEvents.length]).toEqual([3, false, 6]);
});

test('only the latest events are kept', () => {
  const first = mergeWebRunEvents(undefined, page({ events: numbers(1, 150) }));
  const { recentEvents } = mergeWebRunEvents(first, page({ events: numbers(151, 250) }));
  expect([recentEvents.length, recentEvents[0]?.event.sequence]).toEqual([200, 51]);
});

test.for<[Page, string]>([
  [{ events: [5], at: '2026-01-01T00:00:01Z' }, 'WEB_EVENT_REPLAY_CONFLICT'],
  [{ events: [6, 8] }, 'WEB_EVENT_SEQUENCE_GAP'],
  [{ last: 4 }, 'WEB_EVENT_SEQUENCE_GAP'],
])('a page of %j is refused', ([next, message]) => {
  expect(() => mergeWebRunEvents(five(), page(next))).toThrow(message);
});
