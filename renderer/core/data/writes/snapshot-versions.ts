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
  seen: Seen<Read>;
  /** What the write would take away or overwrite. */
  concerned: (snapshot: Read) => Versioned[];
  send: (version: Read['snapshotVersion']) => Promise<Result>;
};

/** All that a snapshot lists: an own move may have made records a concern of the write that weren't before. */
const recordsOf = (snapshot: Snapshot): Versioned[] =>
  Object.values(snapshot).flatMap((list: unknown) => (Array.isArray(list) ? list : []));

/**
 * Sends a write when its turn comes, with the version that the user saw or, when own writes have outdated that, with
 * the newest. If somebody else has changed the concerned records meanwhile the service refuses it.
 */
export async function writeAsSeen<Read extends Snapshot, Result>(
  client: QueryClient,
  family: SnapshotFamily<Read>,
  { seen, concerned, send }: SeenWrite<Read, Result>,
): Promise<Result> {
  const isAsSeen = (newest: Read) => {
    const records = seen.snapshots.flatMap((snapshot) => [...recordsOf(snapshot), ...concerned(snapshot)]);
    const versions = new Map(records.map(({ id, updatedAt }) => [id, updatedAt]));
    return concerned(newest).every((record) => isOwnSuccessor(client, record, versions.get(record.id)));
  };

  if (!seen.isOutdated()) return sendWithVersion(client, family, seen.version, send, isAsSeen);
  const newest = await readNewest(client, family);
  if (!isAsSeen(newest)) return send(seen.version);
  return sendWithVersion(client, family, newest.snapshotVersion, send, isAsSeen);
}
