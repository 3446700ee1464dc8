import type { DatabaseSync } from 'node:sqlite';
import { type RefusalKey, refuse } from './refusal.ts';

/** What a write can make stale: where designs lie, which designs there are, what hangs on them, the test-case tree. */
export const Version = ['workspace', 'graph', 'mapping', 'hierarchy'] as const;
export type Version = (typeof Version)[number];

export type Moves = { create?: readonly Version[]; change?: readonly Version[]; remove?: readonly Version[] };

export const onEveryWrite = (...versions: Version[]): Moves => ({
  create: versions,
  change: versions,
  remove: versions,
});

const conflicts = {
  workspace: 'api.error.design.versionConflict',
  graph: 'api.error.designGraph.versionConflict',
  mapping: 'api.error.mapping.versionConflict',
  hierarchy: 'api.error.testCase.editorVersionConflict',
} satisfies Record<Version, RefusalKey>;

/** Each project's versions. Triggers move them, so that no route can forget to. */
export class Versions {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS versions (
        projectId TEXT PRIMARY KEY REFERENCES projects ON DELETE CASCADE,
        ${Version.map((version) => `${version} INTEGER NOT NULL DEFAULT 1`).join(', ')}
      );
      CREATE TRIGGER IF NOT EXISTS projects_versions AFTER INSERT ON projects BEGIN
        INSERT INTO versions (projectId) VALUES (NEW.id);
      END;`);
  }

  /**
   * The text names its kind, so that a client that sends one version for another is found out. That of the
   * designs alone is a plain number, as explorations read it.
   */
  of(project: { id: string }, version: Version): string {
    const row = this.#database
      .prepare(`SELECT ${version} AS count FROM versions WHERE projectId = ?`)
      .get(project.id);
    return version === 'graph' ? `${row?.count}` : `${version}-${row?.count}`;
  }

  /** Refuses a write that is based on an older state. */
  expect(
    project: { id: string },
    version: Version,
    expected: string,
    conflict: RefusalKey = conflicts[version],
  ) {
    if (this.of(project, version) !== expected) refuse(409, conflict);
  }
}

/** SQL that moves the versions of a record's project with every such write. */
export function movesVersions(table: string, moves: Moves): string {
  const events = { create: 'INSERT', change: 'UPDATE', remove: 'DELETE' };
  return Object.entries(moves)
    .map(([write, versions]) => {
      const event = events[write as keyof typeof events];
      const counts = versions.map((version) => `${version} = ${version} + 1`).join(', ');
      return `
        CREATE TRIGGER ${table}_${write} AFTER ${event} ON ${table} BEGIN
          UPDATE versions SET ${counts} WHERE projectId = ${write === 'remove' ? 'OLD' : 'NEW'}.projectId;
        END;`;
    })
    .join('');
}
