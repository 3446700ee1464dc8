import { hashKey, type QueryClient, type QueryFunctionContext, type QueryKey } from '@tanstack/react-query';
import { isStaleVersion } from './is-stale-version.ts';
import { isOwnSuccessor } from './own-versions.ts';
import { takeInReading } from './shown-change.ts';

type Snapshot = { snapshotVersion: string };
type Versioned = { id: string; updatedAt: string };

/**
 * A snapshot as it was on screen first and last, which differ by own writes, and whether one of those has outdated its
 * version.
 */
type Shown = { queryKey: QueryKey; first: Snapshot; last: Snapshot; isOutdated: boolean };

const shown = new WeakMap<QueryClient, Map<string, Shown>>();

/** Only a few writes can happen while a question is open; older snapshots just take up room. */
const rememberedSnapshots = 20;

function remember(client: QueryClient, queryKey: QueryKey, snapshot: Snapshot): Shown {
  const entries = shown.get(client) ?? new Map<string, Shown>();
  shown.set(client, entries);
  const key = hashKey([queryKey, snapshot.snapshotVersion]);
  const entry = entries.get(key) ?? { queryKey, first: snapshot, last: snapshot, isOutdated: false };
  entries.set(key, entry);
  const [oldest] = entries.keys();
  if (entries.size > rememberedSnapshots && oldest) entries.delete(oldest);
  return entry;
}

/** Remembers what is on screen of these projects, under whatever filter, before a write or a new reading changes it. */
export function rememberShown(client: QueryClient, families: QueryKey[]): void {
  for (const [queryKey, snapshot] of cached(client, families))
    if (snapshot) remember(client, queryKey, snapshot).last = snapshot;
}

/** Remembers that a write of this page has just outdated these snapshots. */
export function noteOutdated(client: QueryClient, families: QueryKey[]): void {
  for (const [queryKey, snapshot] of cached(client, families))
    if (snapshot) remember(client, queryKey, snapshot).isOutdated = true;
}

const cached = (client: QueryClient, families: QueryKey[]) =>
  families.flatMap((queryKey) => client.getQueriesData<Snapshot>({ queryKey }));

/** What was on screen of this version. Under a filter a snapshot lacks records that others of the same version have. */
function shownAt(client: QueryClient, family: QueryKey, version: string): Shown[] {
  const isOfFamily = (key: QueryKey) => hashKey(key.slice(0, family.length)) === hashKey(family);
  return [...(shown.get(client)?.values() ?? [])].filter(
    ({ queryKey, first }) => first.snapshotVersion === version && isOfFamily(queryKey),
  );
}

/** A reading of snapshots that remembers what it is about to replace: a question may still be about that. */
export const replacingShown =
  <Data>(family: QueryKey, read: (context: QueryFunctionContext) => Promise<Data>) =>
  async (context: QueryFunctionContext): Promise<Data> => {
    const newest = await read(context);
    rememberShown(context.client, [family]);
    return newest;
  };

/** The snapshots of a project, or of its test cases. */
export type SnapshotFamily<Read extends Snapshot> = {
  /** The key of the unfiltered snapshot, with which those under a filter begin. */
  key: QueryKey;
  read: () => Promise<Read>;
};

/** What a write had to read is shown as well, so that nobody reads it a second time. */
function readNewest<Read extends Snapshot>(
  client: QueryClient,
  { key, read }: SnapshotFamily<Read>,
): Promise<Read> {
  rememberShown(client, [key]);
  return takeInReading(client, key, read);
}

/** A colleague who stores again and again must not keep a write from ending. */
const maxReadings = 3;

/**
 * Sends a write with the version of a whole project. When somebody else has changed anything there, it goes out again
 * with the newest, as long as what it concerns still is as the user saw it.
 */
export async function sendWithVersion<Read extends Snapshot, Result>(
  client: QueryClient,
  family: SnapshotFamily<Read>,
  version: Read['snapshotVersion'],
  send: (version: Read['snapshotVersion']) => Promise<Result>,
  isAsSeen: (newest: Read) => boolean = () => true,
  readings = maxReadings,
): Promise<Result> {
  try {
    return await send(version);
  } catch (error) {
    if (!isStaleVersion(error) || readings === 0) throw error;
    const newest = await readNewest(client, family);
    if (newest.snapshotVersion === version || !isAsSeen(newest)) throw error;
    return sendWithVersion(client, family, newest.snapshotVersion, send, isAsSeen, readings - 1);
  }
}

export type SeenWrite<Read extends Snapshot, Result> = {
  /** The version that the user saw. */
  expectedVersion: Read['snapshotVersion'];
  /** What the write would take away or overwrite. */
  concerned: (snapshot: Read) => Versioned[];
  send: (version: Read['snapshotVersion']) => Promise<Result>;
};

/**
 * Sends a write when its turn comes, with the version that the user saw or, when own writes have outdated that, with
 * the newest. If somebody else has changed the concerned records meanwhile the service refuses it.
 */
export async function writeAsSeen<Read extends Snapshot, Result>(
  client: QueryClient,
  family: SnapshotFamily<Read>,
  { expectedVersion, concerned, send }: SeenWrite<Read, Result>,
): Promise<Result> {
  const asked = shownAt(client, family.key, expectedVersion);
  const records = asked.flatMap(({ first, last }) => [first, last]).flatMap((one) => concerned(one as Read));
  const seen = new Map(records.map(({ id, updatedAt }) => [id, updatedAt]));
  const isAsSeen = (newest: Read) =>
    concerned(newest).every((record) => isOwnSuccessor(client, record, seen.get(record.id)));

  if (!asked.some(({ isOutdated }) => isOutdated))
    return sendWithVersion(client, family, expectedVersion, send, isAsSeen);
  const newest = newestKnown(client, family) ?? (await readNewest(client, family));
  if (!isAsSeen(newest)) return send(expectedVersion);
  return sendWithVersion(client, family, newest.snapshotVersion, send, isAsSeen);
}

/** The whole snapshot that is cached, without the change that the asking write already shows, unless it is outdated. */
function newestKnown<Read extends Snapshot>(
  client: QueryClient,
  { key }: SnapshotFamily<Read>,
): Read | undefined {
  const whole = client.getQueryData<Read>(key);
  const known = whole && remember(client, key, whole);
  return known?.isOutdated ? undefined : (known?.first as Read | undefined);
}
