/*
 * Answers a status query by adding up the outbox files of one folder, one after the other. The
 * query is parsed and compared with the signed-in account, `countAll` merges the totals of each
 * file that belongs to it, and the account is compared once more before anything is returned.
 * Failures while counting are thrown as errors and turn into a single `unavailable` reply, so a
 * partial sum is never given out.
 */
import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import {
  OutboxStatusQuery,
  OutboxStatusReply,
} from '../../../../shared/contracts/mobile-runs/outbox-status.ts';
import { isSameAccount, type LocalIdentity } from '../../../core/session/local-identity.ts';
import { OUTBOX_FILE_NAME } from '../outbox/outbox-file-name.ts';
import type { OutboxActivity } from './outbox-activity.ts';
import { OutboxTotals } from './outbox-totals.ts';
import { readOutboxFileSummary } from './read-outbox-file-summary.ts';
import { noteTold } from './told-files.ts';

const mostFiles = 128;
/**
 * Looked at before each file, not during one, so the last file read can still run past it.
 */
const longestReadingMs = 1000;

export type LocalOutboxContext = {
  /** Where the outbox files lie. */
  directory: string;
  /** The signed-in account, as far as this computer knows. */
  identity: () => LocalIdentity | null;
  activity: OutboxActivity;
};

/** Counts what the account's results still wait for on this computer: all of it, or nothing at all. */
export async function readLocalOutboxSummary(
  context: LocalOutboxContext,
  request: OutboxStatusQuery,
): Promise<OutboxStatusReply> {
  const { data: query } = OutboxStatusQuery.safeParse(request);
  // A query that did not parse, or an identity that cannot be read, counts as a changed session.
  const isCurrent = () => {
    try {
      return query !== undefined && isSameAccount(context.identity(), query);
    } catch {
      return false;
    }
  };
  if (!query || !isCurrent()) return { status: 'session_changed' };

  const { selection, ...scope } = query;
  // A thrown error and a result that does not fit the reply contract both end as undefined, which
  // becomes `unavailable` below.
  const reply = await countAll(context, query).then(
    ({ account, run, reasons }) =>
      OutboxStatusReply.safeParse({
        status: 'ready',
        scope,
        selection,
        account,
        run,
        reasons: [...reasons],
        checkedAt: new Date().toISOString(),
      }).data,
    () => undefined,
  );
  // The count awaits the file system, and the user may sign out or switch meanwhile. This comes
  // before either reply, so the next account does not see the counts of the last.
  if (!isCurrent()) return { status: 'session_changed' };
  return reply ?? { status: 'unavailable', scope };
}

async function countAll({ directory, activity }: LocalOutboxContext, query: OutboxStatusQuery) {
  const start = performance.now();
  const totals = new OutboxTotals(query.selection);
  const lost: string[] = [];
  for (const name of await listOutboxFiles(directory)) {
    const isInTime = performance.now() - start < longestReadingMs;
    // A stray `notes.sqlite` fails the whole count rather than being skipped.
    if (!isInTime || !OUTBOX_FILE_NAME.test(name)) throw unavailable();
    const path = join(directory, name);
    // Has to come before the file is opened, as SQLite then uses these two by name.
    await Promise.all([`${path}-wal`, `${path}-shm`].map(assertOwnCompanion));
    const { agentId: currentAgentId } = activity;
    // The activity is read anew for each file, since it may change during the awaits. Undefined
    // means a file of another account, which adds nothing.
    const file = readOutboxFileSummary(path, query, { ...activity.read(query, name), currentAgentId });
    if (file) totals.merge(file);
    // Only collected here: if a later file throws, the user learns nothing, and no file may be
    // marked as told.
    if (file?.reasons.has('AGENT_REVOKED')) lost.push(path);
  }
  // Once the user knows what is lost, the files may go.
  for (const path of lost) noteTold(path);
  return totals;
}

async function listOutboxFiles(directory: string): Promise<string[]> {
  // A missing folder means that nothing waits, so the reply is `ready` with empty counts. `lstat`
  // does not follow a link, so a link in its place is refused below.
  const folder = await lstat(directory).catch(nullIfMissing);
  if (!folder) return [];
  if (!folder.isDirectory()) throw unavailable();
  const files = (await readdir(directory)).filter((name) => name.endsWith('.sqlite'));
  if (files.length > mostFiles) throw unavailable();
  return files;
}

/** SQLite would follow a link to wherever it leads. */
async function assertOwnCompanion(path: string): Promise<void> {
  const file = await lstat(path).catch(nullIfMissing);
  if (file && !file.isFile()) throw unavailable();
}

function nullIfMissing(error: NodeJS.ErrnoException): null {
  // Only absence is harmless; a denied access, for one, is thrown on and makes the summary
  // unavailable.
  if (error.code === 'ENOENT') return null;
  throw error;
}

const unavailable = () => new Error('LOCAL_OUTBOX_UNAVAILABLE');
