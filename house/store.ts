import Database from "libsql";

type Value = string | number | null | Uint8Array;

/** One SQLite database, a file or memory, holds everything that the House keeps. */
export interface Store {
  /** Runs a statement and tells how many rows it changed. */
  run(sql: string, ...values: Value[]): number;
  /** Adds a row with a value for each of the columns it names; true and false become 1 and 0. */
  insert<Row extends { [Column in keyof Row]: Value | boolean }>(table: string, row: Row): void;
  first<Row>(sql: string, ...values: Value[]): Row | undefined;
  all<Row>(sql: string, ...values: Value[]): Row[];
  /** Runs several statements so that all of them count or none. */
  inTransaction<Result>(work: () => Result): Result;
  /** Creates tables: "create table if not exists …; create index if not exists …". */
  createTables(sql: string): void;
  readSetting(name: string): string;
  writeSetting(name: string, value: string): void;
  /** Forgets every row of every table. */
  empty(): void;
  close(): void;
}

/** Opens the House's data: a file's path, or ":memory:". */
export function openStore(dataFile: string): Store {
  const database = new Database(dataFile);
  if (dataFile !== ":memory:") database.exec("pragma journal_mode = wal");
  database.exec("pragma foreign_keys = on");
  database.exec("create table if not exists settings (name text primary key, value text not null)");
  const statements = new Map<string, ReturnType<typeof database.prepare>>();
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? database.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
  const all = <Row>(sql: string, ...values: Value[]) => prepared(sql).all(...values) as Row[];
  const run = (sql: string, ...values: Value[]) => prepared(sql).run(...values).changes;
  const first = <Row>(sql: string, ...values: Value[]) => all<Row>(sql, ...values)[0];
  return {
    run,
    insert: (table, row) => {
      const values = Object.values<Value | boolean>(row);
      run(
        `insert into ${table} (${Object.keys(row).join(", ")}) values (${values.map(() => "?").join(", ")})`,
        ...values.map((value) => (typeof value === "boolean" ? Number(value) : value)),
      );
    },
    first,
    all,
    inTransaction: (work) => {
      // To ask a closed one ends the process, and an upload may outlast the House that it was sent to.
      if (database.open && database.inTransaction) return work();
      database.exec("begin");
      try {
        const result = work();
        database.exec("commit");
        return result;
      } catch (failure) {
        // A full disk ends a transaction by itself.
        if (database.inTransaction) database.exec("rollback");
        throw failure;
      }
    },
    createTables: (sql) => void database.exec(sql),
    readSetting: (name) => first<{ value: string }>("select value from settings where name = ?", name)?.value ?? "",
    writeSetting: (name, value) => void run("insert or replace into settings (name, value) values (?, ?)", name, value),
    empty: () => {
      database.pragma("foreign_keys = off");
      for (const { name } of all<{ name: string }>(
        "select name from sqlite_master where type = 'table' and name not like 'sqlite_%'",
      )) {
        database.exec(`delete from "${name}"`);
      }
      database.pragma("foreign_keys = on");
    },
    close: () => void database.close(),
  };
}

/** Reads as "seat_5f0c…". */
export const newId = (kind: string) => `${kind}_${crypto.randomUUID().replaceAll("-", "").slice(0, 20)}`;

export const isoNow = () => new Date().toISOString();
export const isoIn = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
