import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { isStaleVersion } from './is-stale-version.ts';
import { isOwnSuccessor } from './own-versions.ts';
import { takeInReading } from './shown-change.ts';
import { rememberShown, type Seen, type Snapshot } from './shown-snapshots.ts';

type Versioned = { id: string; updatedAt: string };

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
