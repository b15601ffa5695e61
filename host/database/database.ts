import { DatabaseSync, backup } from 'node:sqlite';
import type { SQLInputValue, StatementSync } from 'node:sqlite';

/** JSON in bytes, ready to be sent. Whole catalogues are written by SQL, without ever being records here. */
export type JsonBytes<Value> = Uint8Array<ArrayBuffer> & { readonly written?: Value };

/** A flag is bound as 0 or 1, a list or record as JSON text. */
type Bound = string | number | boolean | object | null | undefined;

/**
 * An open database. Statements are written as templates: what stands in `${}` is bound to the prepared
 * statement and never becomes part of it.
 *
 *     database.all<{ name: string }>`SELECT name FROM categories WHERE xtream_id = ${id}`
 */
export class Database {
  readonly #connection: DatabaseSync;
  readonly #statements = new Map<TemplateStringsArray, StatementSync>();

  constructor(path: string) {
    this.#connection = new DatabaseSync(path, { timeout: 10_000 });
  }

  all<Row>(sql: TemplateStringsArray, ...values: Bound[]): Row[] {
    return this.#prepare(sql).all(...values.map(toSql)) as Row[];
  }

  first<Row>(sql: TemplateStringsArray, ...values: Bound[]): Row | undefined {
    return this.#prepare(sql).get(...values.map(toSql)) as Row | undefined;
  }

  /** Answers how many rows were written. */
  run(sql: TemplateStringsArray, ...values: Bound[]): number {
    return Number(this.#prepare(sql).run(...values.map(toSql)).changes);
  }

  /** The list of all rows; each is a text of JSON, selected as `json`. */
  jsonList<Item>(sql: TemplateStringsArray, ...values: Bound[]): JsonBytes<Item[]> {
    const list = this.#prepare(
      sql,
      (rows) =>
        `SELECT CAST('[' || coalesce(group_concat(json, ','), '') || ']' AS BLOB) AS bytes FROM (${rows})`,
    ).get(...values.map(toSql));
    return list?.['bytes'] as JsonBytes<Item[]>;
  }

  /** Makes a function known to statements. */
  define(name: string, calculate: (value: string) => SQLInputValue): void {
    this.#connection.function(name, { deterministic: true }, (value) => calculate(String(value)));
  }

  /** Runs statements that stand in the program as they are. */
  execute(sql: string): void {
    this.#connection.exec(sql);
  }

  /** All that `work` writes, or nothing when it throws. */
  transaction<Result>(work: () => Result): Result {
    const steps = this.transactionInSteps(function* () {
      return work();
    });
    return steps.next().value as Result;
  }

  /** The same in steps. Whoever does not take them all must call the generator's `return`. */
  *transactionInSteps<Step, Result>(work: () => Generator<Step, Result>): Generator<Step, Result> {
    this.#connection.exec('BEGIN IMMEDIATE');
    try {
      const result = yield* work();
      this.#connection.exec('COMMIT');
      return result;
    } finally {
      if (this.isInTransaction) this.#connection.exec('ROLLBACK');
    }
  }

  /** All that `work` reads is of one moment, whatever others write meanwhile. */
  snapshot<Result>(work: () => Result): Result {
    this.#connection.exec('BEGIN');
    try {
      return work();
    } finally {
      this.#connection.exec('COMMIT');
    }
  }

  get isInTransaction(): boolean {
    return this.#connection.isTransaction;
  }

  /** Puts its content in the place of another database's, which others may have open. */
  async copyTo(path: string): Promise<void> {
    await backup(this.#connection, path);
  }

  close(): void {
    this.#connection.close();
  }

  #prepare(sql: TemplateStringsArray, around = (text: string) => text): StatementSync {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.#connection.prepare(around(sql.join('?')));
      this.#statements.set(sql, statement);
    }
    return statement;
  }
}

function toSql(value: Bound): SQLInputValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'boolean') return Number(value);
  return typeof value === 'object' ? JSON.stringify(value) : value;
}
