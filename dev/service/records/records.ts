/*
 * Opens one SQLite database and gathers a table for each rules object of the record modules into a
 * single object, together with the versions and a transaction helper. The export name becomes the
 * table name, so two modules must not share one: the later spread would replace the earlier.
 * Tables and versions use the same connection, which lets one transaction cover both.
 */
import { DatabaseSync } from 'node:sqlite';
import type { Clock } from '../core/clock.ts';
import { type Row, Table, type TableRules } from '../core/table.ts';
import { Versions } from '../core/versions.ts';
import * as agents from './agents.ts';
import * as archives from './archives.ts';
import * as billing from './billing.ts';
import * as designs from './designs.ts';
import * as discovery from './discovery.ts';
import * as executions from './executions.ts';
import * as files from './files.ts';
import * as mobileRuns from './mobile-runs.ts';
import * as models from './models.ts';
import * as people from './people.ts';
import * as projects from './projects.ts';
import * as scenarioAuthoring from './scenario-authoring.ts';
import * as testCases from './test-cases.ts';
import * as webAutomation from './web-automation.ts';

/** A table that others belong to stands before them. */
const tables = {
  ...people,
  ...projects,
  ...billing,
  ...files,
  ...designs,
  ...testCases,
  ...executions,
  ...archives,
  ...agents,
  ...mobileRuns,
  ...discovery,
  ...models,
  ...scenarioAuthoring,
  ...webAutomation,
};

/**
 * Infers the row from each rules object, so `testPlans` becomes a table of TestPlan rows without a
 * second list to maintain.
 */
type Tables = {
  [Name in keyof typeof tables]: (typeof tables)[Name] extends TableRules<infer R extends Row>
    ? Table<R>
    : never;
};

/** Everything the service remembers, in one SQLite file or in memory. */
export type Records = Tables & {
  versions: Versions;
  /** All of the work or, when it throws, nothing of it. */
  atomically<T>(work: () => T): T;
  close(): void;
};

export function openRecords(file: string, clock: Clock): Records {
  const database = new DatabaseSync(file);
  // With synchronous off, a commit does not wait for the disk; a power cut may cost data.
  database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF');
  const opened = Object.entries(tables).map(([name, rules]) => [
    name,
    new Table(name, rules as TableRules<Row>, database, clock),
  ]);
  return {
    ...(Object.fromEntries(opened) as Tables),
    versions: new Versions(database),
    // The work must be synchronous: a promise would be committed before it settles. Calls cannot
    // nest, as SQLite refuses a BEGIN inside a transaction.
    atomically(work) {
      // IMMEDIATE takes the write lock here and not at the first write.
      database.exec('BEGIN IMMEDIATE');
      try {
        const result = work();
        database.exec('COMMIT');
        return result;
      } catch (error) {
        database.exec('ROLLBACK');
        throw error;
      }
    },
    close: () => database.close(),
  };
}
