import type { QueryClient, QueryFunctionContext, QueryKey } from '@tanstack/react-query';
import { currentReport, reportingAttempts } from '../../transport/failed-attempts.ts';
import { RequestCancelled } from '../../transport/request-failure.ts';
import { withinSession } from '../../transport/within-session.ts';
import { countOwnWrite } from './own-versions.ts';
import { noteOutdated } from './shown-snapshots.ts';

/** What a write changes: one record, or everything that belongs together when no record is named. */
export type Touched = {
  group: string;
  recordId?: string;
  /** Families of snapshots whose version moves with the write. */
  outdates?: QueryKey[];
};

type Turn = Touched & { over: Promise<void> };

const turns = new WeakMap<QueryClient, Set<Turn>>();

function turnsOf(client: QueryClient): Set<Turn> {
  const known = turns.get(client) ?? new Set();
  turns.set(client, known);
  return known;
}

/** Sends a write once all earlier writes that touch the same records have been answered. */
export async function takeTurn<Result>(
  client: QueryClient,
  touched: Touched,
  write: () => Promise<Result>,
): Promise<Result> {
  const running = turnsOf(client);
  const earlier = [...running].filter((turn) => overlap(turn, touched)).map(({ over }) => over);
  const { promise: over, resolve: end } = Promise.withResolvers<void>();
  const turn = { ...touched, over };
  running.add(turn);
  try {
    await withinSession(
      () => Promise.all(earlier),
      () => new RequestCancelled('Desktop session retired'),
    );
    const result = await write();
    countOwnWrite();
    noteOutdated(client, touched.outdates ?? []);
    return result;
  } finally {
    // The next one starts after the page has taken in this answer.
    setTimeout(() => {
      running.delete(turn);
      end();
    });
  }
}

function overlap(one: Touched, other: Touched): boolean {
  if (one.group !== other.group) return false;
  return !one.recordId || !other.recordId || one.recordId === other.recordId;
}

/** Waits until no write of this page touches the same records any more. */
export async function whenWritten(client: QueryClient, touched: Touched): Promise<void> {
  const running = () => [...turnsOf(client)].filter((turn) => overlap(turn, touched));
  while (running().length > 0) await Promise.all(running().map(({ over }) => over));
}

type Reading = Pick<QueryFunctionContext, 'client' | 'signal'>;

/** A query's reading that waits for own writes: an answer from before them would show the old state for a moment. */
export function afterWrites<Data>(touched: Touched, read: (signal: AbortSignal) => Promise<Data>) {
  return async ({ client, signal }: Reading): Promise<Data> => {
    const report = currentReport();
    await whenWritten(client, touched);
    signal.throwIfAborted();
    return reportingAttempts(report, () => read(signal));
  };
}
