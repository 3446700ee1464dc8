import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { isStaleVersion } from './is-stale-version.ts';
import { isOwnVersion } from './own-versions.ts';
import { takeInReading } from './shown-change.ts';

type Snapshot = { snapshotVersion: string };
type Versioned = { id: string; updatedAt: string };

/** A snapshot as it was on screen, and whether a write of this page has outdated it since. */
type Shown = { queryKey: QueryKey; snapshot: Snapshot; isOutdated: boolean };

const shown = new WeakMap<QueryClient, Map<string, Shown>>();

/** Only a few writes can happen while a question is open; older snapshots just take up room. */
const rememberedSnapshots = 20;

const isOf = (family: QueryKey, queryKey: QueryKey) =>
  hashKey(queryKey.slice(0, family.length)) === hashKey(family);

/** What was on screen of this version. Under a filter a snapshot lacks records that others of the same version have. */
const shownAt = (client: QueryClient, family: QueryKey, version: string): Shown[] =>
  [...(shown.get(client)?.values() ?? [])].filter(
    ({ queryKey, snapshot }) => snapshot.snapshotVersion === version && isOf(family, queryKey),
  );

const remember = (client: QueryClient, queryKey: QueryKey, snapshot: Snapshot): Shown =>
  shown.get(client)?.get(hashKey([queryKey, snapshot.snapshotVersion])) ??
  rememberAnew(client, queryKey, snapshot);

function rememberAnew(client: QueryClient, queryKey: QueryKey, snapshot: Snapshot): Shown {
  const entries = shown.get(client) ?? new Map<string, Shown>();
  shown.set(client, entries);
  const entry = { queryKey, snapshot, isOutdated: false };
  entries.set(hashKey([queryKey, snapshot.snapshotVersion]), entry);
  const [oldest] = entries.keys();
  if (entries.size > rememberedSnapshots && oldest) entries.delete(oldest);
  return entry;
}

/** The cached snapshots of these projects, under whatever filter, as they were before unfinished writes. */
const cached = (client: QueryClient, families: QueryKey[]): Shown[] =>
  families
    .flatMap((queryKey) => client.getQueriesData<Snapshot>({ queryKey }))
    .flatMap(([queryKey, snapshot]) => (snapshot ? remember(client, queryKey, snapshot) : []));

/** To be called before a write changes what is on screen. */
export function rememberShown(client: QueryClient, families: QueryKey[]): void {
  cached(client, families);
}

/** Remembers that a write of this page has just outdated these snapshots. */
export function noteOutdated(client: QueryClient, families: QueryKey[]): void {
  for (const entry of cached(client, families)) entry.isOutdated = true;
}

/** Puts an own write that changes no record's version into what the user has seen. */
export function editShown<Seen extends Snapshot>(
  client: QueryClient,
  family: QueryKey,
  edit: (snapshot: Seen) => Seen,
): void {
  for (const entry of shown.get(client)?.values() ?? [])
    if (isOf(family, entry.queryKey)) entry.snapshot = edit(entry.snapshot as Seen);
}

/** The snapshots of a project, or of its test cases. */
export type SnapshotFamily<Read extends Snapshot> = {
  /** The key of the unfiltered snapshot, with which those under a filter begin. */
  key: QueryKey;
  read: () => Promise<Read>;
};

/** What a write had to read is shown as well, so that nobody reads it a second time. */
async function readNewest<Read extends Snapshot>(
  client: QueryClient,
  { key, read }: SnapshotFamily<Read>,
): Promise<Read> {
  const newest = await takeInReading(client, key, read);
  rememberAnew(client, key, newest);
  return newest;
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
  const records = asked.flatMap(({ snapshot }) => concerned(snapshot as Read));
  const seen = new Map(records.map(({ id, updatedAt }) => [id, updatedAt]));
  const isAsSeen = (newest: Read) =>
    concerned(newest).every(
      (record) => seen.get(record.id) === record.updatedAt || isOwnVersion(client, record),
    );

  if (!asked.some(({ isOutdated }) => isOutdated))
    return sendWithVersion(client, family, expectedVersion, send, isAsSeen);
  const newest = newestKnown(client, family) ?? (await readNewest(client, family));
  if (!isAsSeen(newest)) return send(expectedVersion);
  return sendWithVersion(client, family, newest.snapshotVersion, send, isAsSeen);
}

/** The whole snapshot that is cached, unless an own write has outdated it. */
function newestKnown<Read extends Snapshot>(
  client: QueryClient,
  { key }: SnapshotFamily<Read>,
): Read | undefined {
  const whole = client.getQueryData<Read>(key);
  const known = whole && remember(client, key, whole);
  return known?.isOutdated ? undefined : (known?.snapshot as Read | undefined);
}
