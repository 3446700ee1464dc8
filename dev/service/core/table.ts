import { randomBytes } from 'node:crypto';
import type { DatabaseSync, StatementSync } from 'node:sqlite';
import type { Clock } from './clock.ts';
import { type RefusalKey, refuse } from './refusal.ts';
import { type Match, Selection } from './selection.ts';
import { type Moves, movesVersions } from './versions.ts';

export type Row = { id: string; createdAt: string; updatedAt: string };
export type New<T extends Row> = Omit<T, keyof Row> & Partial<Row>;
type Field<T> = keyof T & string;

/** What a kind of record is: where it belongs, how lists are ordered, what its writes move and how it refuses. */
export type TableRules<T extends Row> = {
  prefix: string;
  /** Fields that name a record of another table; this record goes when that one goes. */
  belongsTo?: { [F in Field<T>]?: string };
  /** Further fields that long lists are filtered by. */
  indexed?: Field<T>[];
  /** Lists come in the order of creation unless this says otherwise. */
  order?: Field<T> | 'newest';
  moves?: Moves;
  missing?: RefusalKey;
  stale?: RefusalKey;
};

/** One kind of record, each kept whole as JSON under its id. */
export class Table<T extends Row> {
  readonly #name: string;
  readonly #rules: TableRules<T>;
  readonly #database: DatabaseSync;
  readonly #clock: Clock;
  readonly #statements = new Map<string, StatementSync>();

  constructor(name: string, rules: TableRules<T>, database: DatabaseSync, clock: Clock) {
    this.#name = name;
    this.#rules = rules;
    this.#database = database;
    this.#clock = clock;
    this.#prepareStorage();
  }

  find(id: string | null | undefined): T | undefined {
    const row = id ? this.#statement(`SELECT body FROM ${this.#name} WHERE id = ?`).get(id) : undefined;
    return row && JSON.parse(row.body as string);
  }

  /** The record of this project; with `asOf`, only as long as it is the one that the client last read. */
  get(id: string, project: { id: string }, asOf?: string): T {
    const row = this.find(id);
    if (!row || (row as { projectId?: string }).projectId !== project.id) {
      return refuse(404, this.#rules.missing ?? 'api.error.notFound');
    }
    if (asOf !== undefined) this.unchanged(row, asOf);
    return row;
  }

  unchanged(row: T, asOf: string | undefined): void {
    if (row.updatedAt !== asOf) refuse(409, this.#rules.stale ?? 'api.error.execution.containerConflict');
  }

  where(match: Match<T>): Selection<T> {
    const order = this.#rules.order ?? 'createdAt';
    const source = {
      table: this.#name,
      order:
        order === 'newest'
          ? `${this.#column('createdAt')} DESC, rowid DESC`
          : `${this.#column(order)}, rowid`,
      column: (field: string) => this.#column(field),
      prepare: (sql: string) => this.#statement(sql),
    };
    return new Selection<T>(source).where(match);
  }

  add(fields: New<T>): T {
    const now = this.#clock.iso();
    const id = `${this.#rules.prefix}_${randomBytes(9).toString('base64url')}`;
    const row = { id, createdAt: now, updatedAt: now, ...fields } as unknown as T;
    this.#statement(`INSERT INTO ${this.#name} (id, body) VALUES (?, ?)`).run(row.id, JSON.stringify(row));
    return row;
  }

  /** Adds a link unless there is one already. */
  link(fields: New<T>): void {
    if (this.where(fields as Match<T>).count() === 0) this.add(fields);
  }

  /** Saves the changed fields. `updatedAt` always moves, as clients send it back as the record's version. */
  change(row: T, changes: Partial<T>): T {
    const moment = Math.max(this.#clock.now(), Date.parse(row.updatedAt) + 1);
    const changed = { ...row, updatedAt: new Date(moment).toISOString(), ...changes };
    this.#statement(`UPDATE ${this.#name} SET body = ? WHERE id = ?`).run(JSON.stringify(changed), row.id);
    return changed;
  }

  remove(row: { id: string }): void {
    this.#statement(`DELETE FROM ${this.#name} WHERE id = ?`).run(row.id);
  }

  #statement(sql: string): StatementSync {
    const known = this.#statements.get(sql);
    if (known) return known;
    const statement = this.#database.prepare(sql);
    this.#statements.set(sql, statement);
    return statement;
  }

  #column(field: string): string {
    const owner = this.#rules.belongsTo?.[field as Field<T>];
    return owner || field === 'id' ? field : `(body ->> '${field}')`;
  }

  /** Adds what is missing, so that a data file of last month opens after new fields and tables came. */
  #prepareStorage(): void {
    const { belongsTo = {}, indexed = [], order = 'createdAt', moves = {} } = this.#rules;
    const table = this.#name;
    this.#database.exec(`CREATE TABLE IF NOT EXISTS ${table} (id TEXT PRIMARY KEY, body TEXT NOT NULL)`);
    const columns = this.#database.prepare(`PRAGMA table_xinfo(${table})`).all();
    for (const [field, owner] of Object.entries(belongsTo)) {
      if (columns.some((column) => column.name === field)) continue;
      const value = `TEXT AS (body ->> '${field}') REFERENCES ${owner} ON DELETE CASCADE`;
      this.#database.exec(`ALTER TABLE ${table} ADD COLUMN ${field} ${value}`);
    }
    const sorted = this.#column(order === 'newest' ? 'createdAt' : order);
    for (const field of [...Object.keys(belongsTo), ...indexed]) {
      const columns = `${this.#column(field)}, ${sorted}`;
      this.#database.exec(`CREATE INDEX IF NOT EXISTS ${table}_${field} ON ${table} (${columns})`);
    }
    for (const write of ['create', 'change', 'remove']) {
      this.#database.exec(`DROP TRIGGER IF EXISTS ${table}_${write}`);
    }
    this.#database.exec(movesVersions(table, moves));
  }
}
