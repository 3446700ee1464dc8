import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { isOwnVersion } from './own-versions.ts';
import { takeInReading } from './shown-change.ts';

type Snapshot = { snapshotVersion: string };
type Versioned = { id: string; updatedAt: string };

/** A snapshot as it was on screen, and whether a write of this page has outdated it since. */
type Shown = { snapshot: Snapshot; isOutdated: boolean };

const shown = new WeakMap<QueryClient, Map<string, Shown>>();

/** Only a few writes can happen while a question is open; older snapshots just take up room. */
const rememberedSnapshots = 20;

function shownAt(client: QueryClient, family: QueryKey, version: string): Shown | undefined {
  return shown.get(client)?.get(hashKey([family, version]));
}

const remember = (client: QueryClient, family: QueryKey, snapshot: Snapshot): Shown =>
  shownAt(client, family, snapshot.snapshotVersion) ?? rememberAnew(client, family, snapshot);

function rememberAnew(client: QueryClient, family: QueryKey, snapshot: Snapshot): Shown {
  const entries = shown.get(client) ?? new Map<string, Shown>();
  shown.set(client, entries);
  const entry = { snapshot, isOutdated: false };
  entries.set(hashKey([family, snapshot.snapshotVersion]), entry);
  const [oldest] = entries.keys();
  if (entries.size > rememberedSnapshots && oldest) entries.delete(oldest);
  return entry;
}

/** The cached snapshots of one project, under whatever filter; the one that was read last comes first. */
function cached(client: QueryClient, family: QueryKey): Snapshot[] {
  const queries = client.getQueryCache().findAll({ queryKey: family });
  return queries
    .map(({ state }) => state)
    .toSorted((a, b) => b.dataUpdatedAt - a.dataUpdatedAt)
    .flatMap(({ data }) => (data as Snapshot | undefined) ?? []);
}

/** To be called before a write changes what is on screen. */
export function rememberShown(client: QueryClient, families: QueryKey[]): void {
  for (const family of families) {
    for (const snapshot of cached(client, family)) remember(client, family, snapshot);
  }
}

/** Remembers that a write of this page has just outdated these snapshots. */
export function noteOutdated(client: QueryClient, families: QueryKey[]): void {
  for (const family of families) {
    for (const snapshot of cached(client, family)) remember(client, family, snapshot).isOutdated = true;
  }
}

/** Shows a snapshot of the whole project that a write had to read, so that nobody reads it a second time. */
export function takeInSnapshot(client: QueryClient, family: QueryKey, snapshot: Snapshot): void {
  rememberAnew(client, family, snapshot);
  takeInReading(client, family, snapshot);
}

type SnapshotWrite<Read extends Snapshot> = {
  /** The key of the unfiltered snapshot, with which those under a filter begin. */
  family: QueryKey;
  /** The version that the user saw. */
  expectedVersion: Read['snapshotVersion'];
  /** What the write would take away or overwrite. */
  concerned: (snapshot: Read) => Versioned[];
  read: () => Promise<Read>;
};

/**
 * The version that a write sends when its turn comes: the one the user saw or, when own writes have outdated that,
 * the newest. If somebody else has changed the concerned records meanwhile it stays the old one, so that the service
 * refuses the write.
 */
export async function versionToSend<Read extends Snapshot>(
  client: QueryClient,
  { family, expectedVersion, concerned, read }: SnapshotWrite<Read>,
): Promise<Read['snapshotVersion']> {
  const asked = shownAt(client, family, expectedVersion);
  if (!asked?.isOutdated) return expectedVersion;

  const seen = new Map(concerned(asked.snapshot as Read).map(({ id, updatedAt }) => [id, updatedAt]));
  const known = newestKnown(client, family) as Read | undefined;
  const newest = known ?? (await read());
  if (!known) takeInSnapshot(client, family, newest);
  const isAsSeen = concerned(newest).every(
    (record) => seen.get(record.id) === record.updatedAt || isOwnVersion(client, record),
  );
  return isAsSeen ? newest.snapshotVersion : expectedVersion;
}

/**
 * The newest cached snapshot, without the change that the asking write already shows; undefined while it is outdated.
 */
function newestKnown(client: QueryClient, family: QueryKey): Snapshot | undefined {
  const [newest] = cached(client, family);
  const known = newest && remember(client, family, newest);
  return known?.isOutdated ? undefined : known?.snapshot;
}
