import { lstatSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { z } from 'zod';
import { HttpOrigin } from '../../../../shared/contracts/http-origin.ts';
import type { OutboxStatusQuery } from '../../../../shared/contracts/mobile-runs/outbox-status.ts';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import type { OutboxFileActivity } from './outbox-activity.ts';
import { OutboxTotals } from './outbox-totals.ts';
import { countPendingEvents } from './pending-events.ts';
import { countQueuedScreenshots } from './queued-screenshots.ts';

const largestFile = 268_435_456;
/** The worker may be writing, and a mere count must not hold up the application until it is done. */
const busyLimitMs = 50;

const neededTables = ['outbox_identity', 'outbox_events', 'outbox_executions'];
const Identity = z.tuple([HttpOrigin, ScopeId, ScopeId]);

type Options = OutboxFileActivity & { currentAgentId?: string | undefined; now?: number };

/**
 * Counts what an outbox file holds back, without changing it; returns undefined for a file of another account. Fails
 * when anything in it is not as it should be.
 */
export function readOutboxFileSummary(
  path: string,
  query: OutboxStatusQuery,
  { now = Date.now(), currentAgentId, ...activity }: Options,
): OutboxTotals | undefined {
  const file = lstatSync(path);
  if (!file.isFile() || file.size > largestFile) throw unavailable();
  const database = new DatabaseSync(path, { readOnly: true, timeout: busyLimitMs });
  try {
    // All counts are of one moment, whatever the worker writes meanwhile.
    database.exec('PRAGMA query_only = ON; PRAGMA trusted_schema = OFF; BEGIN DEFERRED');
    const tables = readTables(database);
    const [serverUrl, userId, agentId] = readIdentity(database);
    if (serverUrl !== query.serverUrl || userId !== query.userId) return undefined;

    const version = database.prepare('PRAGMA user_version').get()?.user_version;
    const hasScreenshots = version === 3 && tables.has('outbox_artifacts');
    if (version !== 2 && !hasScreenshots) throw unavailable();
    const totals = new OutboxTotals(query.selection);
    countPendingEvents(database, userId, activity, totals);
    if (hasScreenshots) countQueuedScreenshots(database, now, totals);
    if (currentAgentId !== undefined && currentAgentId !== agentId) totals.setAside();
    return totals;
  } finally {
    database.close();
  }
}

function readTables(database: DatabaseSync): Set<unknown> {
  const names = [...neededTables, 'outbox_artifacts'];
  const found = database
    .prepare(`SELECT name, type FROM sqlite_schema WHERE name IN (${names.map(() => '?').join()})`)
    .all(...names);
  const tables = new Set(found.map(({ name }) => name));
  const areTables = found.every(({ type }) => type === 'table');
  if (!areTables || !neededTables.every((name) => tables.has(name))) throw unavailable();
  return tables;
}

function readIdentity(database: DatabaseSync): z.infer<typeof Identity> {
  const row = database
    .prepare('SELECT identity FROM outbox_identity WHERE id = 1 AND length(identity) <= 3000')
    .get();
  return Identity.parse(JSON.parse(String(row?.identity)));
}

const unavailable = () => new Error('LOCAL_OUTBOX_UNAVAILABLE');
