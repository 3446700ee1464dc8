/*
 * Decides whether a SQLite file may serve as this owner's outbox, and brings it to the current
 * layout. The check comes first and only reads, so a refused file stays untouched; the migration
 * then adds what an older version lacks and compares the result. Both rely on the version number
 * in the file and on the stored identity key, and both refuse with an `OutboxStorageError`.
 */
import type { OutboxDatabase } from './outbox-database.ts';
import { OutboxStorageError } from './outbox-storage-error.ts';

/**
 * Has to stay the last index of `tablesByVersion`, or files written with this version would be
 * refused when next opened.
 */
const currentVersion = 3;

/** The tables that a file of each version has. */
const tablesByVersion = [
  [],
  ['outbox_identity', 'outbox_events'],
  ['outbox_identity', 'outbox_events', 'outbox_executions'],
  ['outbox_identity', 'outbox_events', 'outbox_executions', 'outbox_artifacts'],
];

/**
 * `IF NOT EXISTS` lets one script serve a new file and an older one: tables already there keep
 * their rows and their columns.
 */
const tables = `
  CREATE TABLE IF NOT EXISTS outbox_identity (
    id INTEGER PRIMARY KEY CHECK (id = 1),
    identity TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS outbox_events (
    id TEXT NOT NULL UNIQUE,
    attempt_id TEXT NOT NULL,
    sequence INTEGER NOT NULL CHECK (sequence >= 0),
    record TEXT NOT NULL,
    sent_at INTEGER,
    PRIMARY KEY (attempt_id, sequence)
  );
  CREATE INDEX IF NOT EXISTS outbox_pending ON outbox_events (sent_at, attempt_id, sequence);
  CREATE TABLE IF NOT EXISTS outbox_executions (
    attempt_id TEXT PRIMARY KEY,
    run_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    fencing_token INTEGER NOT NULL CHECK (fencing_token > 0),
    completed INTEGER NOT NULL DEFAULT 0 CHECK (completed IN (0, 1)),
    cleanup_confirmed INTEGER NOT NULL DEFAULT 0 CHECK (cleanup_confirmed IN (0, 1))
  );
  CREATE TABLE IF NOT EXISTS outbox_artifacts (
    capture_id TEXT PRIMARY KEY,
    reservation_id TEXT NOT NULL UNIQUE,
    attempt_id TEXT NOT NULL,
    run_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    fencing_token INTEGER NOT NULL,
    file_size_bytes INTEGER NOT NULL,
    request_json TEXT NOT NULL,
    ciphertext BLOB NOT NULL,
    created_at INTEGER NOT NULL,
    retry_after INTEGER NOT NULL DEFAULT 0,
    attempts INTEGER NOT NULL DEFAULT 0,
    last_code TEXT,
    lease_token TEXT,
    lease_until INTEGER NOT NULL DEFAULT 0,
    blocked INTEGER NOT NULL DEFAULT 0 CHECK (blocked IN (0, 1))
  );
  CREATE INDEX IF NOT EXISTS outbox_artifacts_pending
    ON outbox_artifacts (blocked, retry_after, lease_until, created_at);
`;

/**
 * Same names in the same order as in the `CREATE TABLE` above, since the two are compared as one
 * joined text.
 */
const artifactColumns =
  'capture_id reservation_id attempt_id run_id project_id fencing_token file_size_bytes request_json ' +
  'ciphertext created_at retry_after attempts last_code lease_token lease_until blocked';

/** Refuses a file of another owner, of a later version, or that is no outbox at all; it changes nothing. */
export function checkOutboxSchema(database: OutboxDatabase, identityKey: string): void {
  const version = readVersion(database);
  const expected = tablesByVersion[version];
  // Indexes are listed too, while SQLite's own entries are left out. The escaped underscore stands
  // for itself; unescaped, it would match any character.
  const found = database.all<{ name: string }>(
    "SELECT name FROM sqlite_schema WHERE name NOT LIKE 'sqlite\\_%' ESCAPE '\\'",
  );
  const names = new Set(found.map(({ name }) => name));
  const isKnown = version === 0 ? names.size === 0 : expected?.every((name) => names.has(name));
  // A later version has no entry in the table, so `isKnown` is undefined and the file is refused.
  // The identity is read only after the table list has matched, as an unknown file may have no
  // such table.
  if (!isKnown || (version > 0 && readIdentityKey(database) !== identityKey)) throw new OutboxStorageError();
}

/** Brings a checked file to the current version, as one part of a transaction. */
export function migrateOutboxSchema(database: OutboxDatabase, identityKey: string): void {
  if (readVersion(database) < currentVersion) {
    database.execute(tables);
    // A file of version 1 or 2 has its identity row already, and `OR IGNORE` keeps it.
    database.run('INSERT OR IGNORE INTO outbox_identity (id, identity) VALUES (1, ?)', identityKey);
    database.execute(`PRAGMA user_version = ${currentVersion}`);
  }
  const columns = database.all<{ name: string }>('PRAGMA table_info(outbox_artifacts)');
  // `IF NOT EXISTS` passes over a table of another form, so the columns are compared even when
  // nothing was created.
  const isWhole = columns.map(({ name }) => name).join(' ') === artifactColumns;
  if (!isWhole || readIdentityKey(database) !== identityKey) throw new OutboxStorageError();
}

function readVersion(database: OutboxDatabase): number {
  return database.get<{ user_version: number }>('PRAGMA user_version')?.user_version ?? 0;
}

function readIdentityKey(database: OutboxDatabase): string | undefined {
  // Without a row this is undefined, which equals no key, so the file is refused.
  return database.get<{ identity: string }>('SELECT identity FROM outbox_identity WHERE id = 1')?.identity;
}
