import { hashKey, type QueryClient, type QueryFunctionContext, type QueryKey } from '@tanstack/react-query';

export type Snapshot = { snapshotVersion: string };

/**
 * A snapshot as it was on screen first and last, which differ by own writes, and whether one of those has outdated its
 * version.
 */
type Shown = { queryKey: QueryKey; first: Snapshot; last: Snapshot; isOutdated: boolean };

const shown = new WeakMap<QueryClient, Map<string, Shown>>();

/** Only a few writes can happen while a question is open; older snapshots just take up room. */
const rememberedSnapshots = 20;

/** Remembers what is on screen of these projects, under whatever filter, before a write or a new reading changes it. */
export function rememberShown(client: QueryClient, families: QueryKey[]): void {
  const entries = shown.get(client) ?? new Map<string, Shown>();
  shown.set(client, entries);
  for (const { queryKey, state } of families.flatMap((key) => onScreen(client, key))) {
    const snapshot = state.data as Snapshot | undefined;
    if (!snapshot) continue;
    const key = hashKey([queryKey, snapshot.snapshotVersion]);
    const known = entries.get(key) ?? { queryKey, first: snapshot, isOutdated: false };
    entries.delete(key);
    entries.set(key, Object.assign(known, { last: snapshot }));
    const [oldest] = entries.keys();
    if (entries.size > rememberedSnapshots && oldest) entries.delete(oldest);
  }
}

const onScreen = (client: QueryClient, queryKey: QueryKey) =>
  client.getQueryCache().findAll({ queryKey, type: 'active' });

const rememberedOf = (client: QueryClient, family: QueryKey): Shown[] =>
  [...(shown.get(client)?.values() ?? [])].filter(
    ({ queryKey }) => hashKey(queryKey.slice(0, family.length)) === hashKey(family),
  );

/** Remembers that a write of this page has just outdated whatever was read of these projects. */
export function noteOutdated(client: QueryClient, families: QueryKey[]): void {
  rememberShown(client, families);
  for (const entry of families.flatMap((family) => rememberedOf(client, family))) entry.isOutdated = true;
}

/** What the user saw when a write was asked for. */
export type Seen<Read extends Snapshot> = {
  version: Read['snapshotVersion'];
  snapshots: Read[];
  isOutdated: () => boolean;
};

/**
 * Recalls what was on screen of this version. Under a filter a snapshot lacks records that others of the same version
 * have.
 */
export function recallShown<Read extends Snapshot>(
  client: QueryClient,
  family: QueryKey,
  version: Read['snapshotVersion'],
): Seen<Read> {
  const entries = rememberedOf(client, family).filter(({ first }) => first.snapshotVersion === version);
  return {
    version,
    snapshots: entries.flatMap(({ first, last }) => [first, last] as Read[]),
    isOutdated: () => entries.some(({ isOutdated }) => isOutdated),
  };
}

/** A reading of snapshots that remembers what it is about to replace: a question may still be about that. */
export const replacingShown =
  <Data>(family: QueryKey, read: (context: QueryFunctionContext) => Promise<Data>) =>
  async (context: QueryFunctionContext): Promise<Data> => {
    const newest = await read(context);
    rememberShown(context.client, [family]);
    return newest;
  };
