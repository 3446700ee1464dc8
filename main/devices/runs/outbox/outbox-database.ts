import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { OutboxStorageError } from './outbox-storage-error.ts';

const busyLimitMs = 5000;

/** The one connection to an outbox file, shared by all who keep something in it. */
export class OutboxDatabase {
  readonly #connection: DatabaseSync;
  readonly #statements = new Map<string, StatementSync>();

  constructor(path: string) {
    this.#connection = new DatabaseSync(path, { timeout: busyLimitMs });
  }

  get isOpen(): boolean {
    return this.#connection.isOpen;
  }

  /** Runs `change` as one transaction, which is on the disk once this returns; or as a part of the one that runs. */
  write<Result>(change: () => Result): Result {
    return this.#guard(() => {
      if (this.#connection.isTransaction) return change();
      this.#prepare('BEGIN IMMEDIATE').run();
      try {
        const result = change();
        this.#prepare('COMMIT').run();
        return result;
      } finally {
        if (this.#connection.isTransaction) this.#connection.exec('ROLLBACK');
      }
    });
  }

  /** The caller states the type of a row, which follows from the columns of its table. */
  all<Row>(sql: string, ...values: SQLInputValue[]): Row[] {
    return this.#guard(() => this.#prepare(sql).all(...values) as Row[]);
  }

  get<Row>(sql: string, ...values: SQLInputValue[]): Row | undefined {
    return this.#guard(() => this.#prepare(sql).get(...values) as Row | undefined);
  }

  /** Returns how many rows have changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return this.#guard(() => Number(this.#prepare(sql).run(...values).changes));
  }

  /** For statements that are run only once. There may be several, and they take no values. */
  execute(sql: string): void {
    this.#guard(() => this.#connection.exec(sql));
  }

  close(): void {
    if (this.isOpen) this.#connection.close();
  }

  #prepare(sql: string): StatementSync {
    const known = this.#statements.get(sql);
    if (known) return known;
    const statement = this.#connection.prepare(sql);
    this.#statements.set(sql, statement);
    return statement;
  }

  #guard<Result>(work: () => Result): Result {
    try {
      return work();
    } catch (error) {
      throw new OutboxStorageError(error);
    }
  }
}
