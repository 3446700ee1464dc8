import type { SQLInputValue, StatementSync } from 'node:sqlite';

export type Match<T> = { [Field in keyof T]?: T[Field] | readonly T[Field][] | undefined };

/** Where a selection reads: a table, its order, how a field is spelled in SQL and how to prepare a statement. */
type Source = {
  table: string;
  order: string;
  column(field: string): string;
  prepare(sql: string): StatementSync;
};

/** Some records of a table, read only as far as asked: a list page of twenty parses twenty. */
export class Selection<T> {
  readonly #source: Source;
  readonly #conditions: string[];
  readonly #values: SQLInputValue[];

  constructor(source: Source, conditions: string[] = [], values: SQLInputValue[] = []) {
    this.#source = source;
    this.#conditions = conditions;
    this.#values = values;
  }

  /** Fields that equal these values; a list means any of them, an absent value anything. */
  where(match: Match<T>): Selection<T> {
    let selection: Selection<T> = this;
    for (const [field, value] of Object.entries(match)) {
      const column = this.#source.column(field);
      if (value === undefined) continue;
      if (value === null) selection = selection.#and(`${column} IS NULL`);
      else if (Array.isArray(value))
        selection = selection.#and(`${column} IN ${anyOf}`, JSON.stringify(value));
      else selection = selection.#and(`${column} = ?`, value as SQLInputValue);
    }
    return selection;
  }

  except(field: keyof T & string, values: readonly unknown[]): Selection<T> {
    return this.#and(`${this.#source.column(field)} NOT IN ${anyOf}`, JSON.stringify(values));
  }

  /** Keeps those that hold the text in one of the fields, whatever its case; an empty text keeps all. */
  containing(text: string | undefined, ...fields: (keyof T & string)[]): Selection<T> {
    const wanted = text?.trim().toLowerCase();
    if (!wanted) return this;
    const everywhere = fields.map((field) => `coalesce(body ->> '${field}', '')`).join(' || char(10) || ');
    return this.#and(`instr(lower(${everywhere}), ?) > 0`, wanted);
  }

  /** The same records in the order of this field. */
  by(field: keyof T & string): Selection<T> {
    const order = `${this.#source.column(field)}, rowid`;
    return new Selection<T>({ ...this.#source, order }, this.#conditions, this.#values);
  }

  all(): T[] {
    return this.slice(0, -1);
  }

  first(): T | undefined {
    return this.slice(0, 1)[0];
  }

  slice(offset: number, limit: number): T[] {
    const statement = this.#select('body', `ORDER BY ${this.#source.order} LIMIT ? OFFSET ?`);
    return statement.all(...this.#values, limit, offset).map((row) => JSON.parse(row.body as string));
  }

  count(): number {
    return Number(this.#select('count(*) AS count').get(...this.#values)?.count);
  }

  /** The largest value of a field of numbers; 0 when there is no record. */
  highest(field: keyof T & string): number {
    return Number(
      this.#select(`max(${this.#source.column(field)}) AS highest`).get(...this.#values)?.highest,
    );
  }

  /** The different values of a field. */
  values<Field extends keyof T & string>(field: Field): T[Field][] {
    const rows = this.#select(`DISTINCT ${this.#source.column(field)} AS value`).all(...this.#values);
    return rows.map((row) => row.value as T[Field]);
  }

  /** How many there are for each value of a field. */
  tally(field: keyof T & string): Record<string, number> {
    const rows = this.#select(`${this.#source.column(field)} AS value, count(*) AS count`, 'GROUP BY 1');
    return Object.fromEntries(rows.all(...this.#values).map((row) => [String(row.value), Number(row.count)]));
  }

  #select(columns: string, end = ''): StatementSync {
    const condition = this.#conditions.join(' AND ') || 'true';
    return this.#source.prepare(`SELECT ${columns} FROM ${this.#source.table} WHERE ${condition} ${end}`);
  }

  #and(condition: string, ...values: SQLInputValue[]): Selection<T> {
    return new Selection<T>(this.#source, [...this.#conditions, condition], [...this.#values, ...values]);
  }
}

const anyOf = '(SELECT value FROM json_each(?))';
