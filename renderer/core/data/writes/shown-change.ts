import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { editView, invalidate } from '../cached-views.ts';
import { ownWriteCount } from './own-versions.ts';
import { isSameValue } from './same-value.ts';

/** A cached view before and after a write has changed what it shows. */
type ChangedView = { queryKey: QueryKey; before: unknown; after: unknown };

/** What a write shows before it is stored. It belongs into the mutation's context, under this name. */
export type ShownChange = { shown: ChangedView[] };

/** Changes the cached views under these keys ahead of the service's answer. */
export function showChange(client: QueryClient, keys: QueryKey[], change: () => void): ShownChange {
  const views = keys.flatMap((queryKey) => client.getQueriesData({ queryKey }));
  change();
  return {
    shown: views.map(([queryKey, before]) => ({ queryKey, before, after: client.getQueryData(queryKey) })),
  };
}

/**
 * Takes a refused change back, and nothing else: what other writes have changed meanwhile stays, also where they
 * have changed the same.
 */
export function takeBackChange(client: QueryClient, change: ShownChange | undefined): void {
  const pending = client.getMutationCache().findAll({ status: 'pending' });
  const others = pending.flatMap(({ state }) => (state.context as ShownChange | undefined)?.shown ?? []);
  for (const { queryKey, before, after } of change?.shown ?? []) {
    editView(client, queryKey, (now) => without(now, before, after));
    // If these are refused as well, the refused change must not come back with what was before them.
    for (const other of others) {
      if (client.getQueryCache().find({ queryKey }) !== client.getQueryCache().find(other)) continue;
      other.before = without(other.before, before, after);
      other.after = without(other.after, before, after);
    }
  }
}

/**
 * Reads what a write needs, and shows it under the changes of this page that aren't stored yet. What was stored while it
 * was read may lack in the answer, which isn't shown then.
 */
export async function takeInReading<Data>(
  client: QueryClient,
  queryKey: QueryKey,
  read: () => Promise<Data>,
): Promise<Data> {
  const storedBefore = ownWriteCount();
  const reading = await read();
  if (ownWriteCount() === storedBefore) show(client, queryKey, reading);
  else void invalidate(client, queryKey);
  return reading;
}

function show<Data>(client: QueryClient, queryKey: QueryKey, reading: Data): void {
  const pending = client.getMutationCache().findAll({ status: 'pending' });
  const changes = pending.flatMap(({ state }) => (state.context as ShownChange | undefined)?.shown ?? []);
  const isOfThisView = (change: ChangedView) => hashKey(change.queryKey) === hashKey(queryKey);
  let shown: unknown = reading;
  for (const change of changes.filter(isOfThisView)) {
    const before = shown;
    shown = without(before, change.after, change.before);
    // If the change is refused, what others have written must not go with it.
    Object.assign(change, { before, after: shown });
  }
  client.setQueryData(queryKey, shown);
}

type Fields = Record<string, unknown>;
type Identified = Fields & { id: string };

/** What is shown now, less what led from `before` to `after`. Beside their records views hold only counts of them. */
function without(now: unknown, before: unknown, after: unknown): unknown {
  if (before === after || now === undefined) return now;
  if (now === after) return before;
  if (Array.isArray(now)) return withoutEntries(now, before as Identified[], after as Identified[]);
  if (typeof now === 'number') return now + Number(before) - Number(after);
  if (typeof now !== 'object' || now === null) return now;
  const [shown, was, became] = [now, before, after] as [Fields, Fields, Fields];
  if ('id' in shown) return withoutFields(shown, was, became);
  return Object.fromEntries(
    Object.entries(shown).map(([name, value]) => [name, without(value, was[name], became[name])]),
  );
}

function withoutFields<Item extends Fields>(now: Item, before: Fields, after: Fields): Item {
  const changed = Object.keys(after).filter((field) => !isSameValue(before[field], after[field]));
  const shown = changed.filter((field) => isSameValue(now[field], after[field]));
  return { ...now, ...Object.fromEntries(shown.map((field) => [field, before[field]])) };
}

function withoutEntries(now: Identified[], before: Identified[], after: Identified[]): Identified[] {
  const [was, became] = [before, after].map((list) => new Map(list.map((entry) => [entry.id, entry])));
  const listed = new Set(now.map(({ id }) => id));
  const entries = now.flatMap((entry) => {
    const [from, to] = [was?.get(entry.id), became?.get(entry.id)];
    if (!to || from === to) return [entry];
    return from ? [withoutFields(entry, from, to)] : [];
  });
  for (const [place, entry] of before.entries()) {
    if (became?.has(entry.id) || listed.has(entry.id)) continue;
    const previous = before[place - 1]?.id;
    entries.splice(entries.findIndex(({ id }) => id === previous) + 1, 0, entry);
  }
  return entries;
}
