import type { Seat } from "./accounts";
import { Refusal } from "./refusal";
import { isoNow, newId, type Store } from "./store";

/** What every record has besides its own members. */
interface Keeping {
  id: string;
  /** The seat it belongs to, "" for the House's own. */
  account_id: string;
  created_at: string;
}

export type Kept<Members> = Members & Keeping;

export function jsonRecordTables(store: Store): void {
  store.createTables(`
    create table if not exists records (
      position integer primary key, kind text not null, id text not null, account_id text not null,
      record text not null, unique (kind, id));
    create index if not exists records_of_seat on records(kind, account_id);
  `);
}

/**
 * Records of one kind, such as "note". Each is kept whole, so a new kind needs no table and a new member no column.
 * Lists come in the order in which their records were created. `first` is the reference of the first one, such as
 * "CM-1001", where records are numbered; `read` makes of a record as it was kept what it is by now.
 */
export function jsonRecords<Members extends object>(kind: string, first = "", read = (kept: Kept<Members>) => kept) {
  type Record = Kept<Members>;
  const select = (store: Store, where: string, ...values: string[]): Record[] =>
    store
      .all<{ record: string }>(`select record from records where kind = ? ${where} order by position`, kind, ...values)
      .map(({ record }) => read(JSON.parse(record)));
  const find = (store: Store, id: string): Record | undefined => select(store, "and id = ?", id)[0];

  function nextId(store: Store): string {
    const [letters, number] = first.split("-");
    if (!number) return newId(kind);
    const kept = store.first<{ count: number }>("select count(*) as count from records where kind = ?", kind);
    return `${letters}-${Number(number) + (kept?.count ?? 0)}`;
  }

  /** The record, which must exist; with a seat it must be that seat's. */
  function require(store: Store, id: string, seat?: Pick<Seat, "account_id">): Record {
    const record = find(store, id);
    if (!record || (seat && record.account_id !== seat.account_id)) {
      throw new Refusal(404, `That ${kind} is no longer there.`);
    }
    return record;
  }

  return {
    kind,
    find,
    require,
    all: (store: Store) => select(store, ""),
    of: (store: Store, { account_id }: Pick<Seat, "account_id">) => select(store, "and account_id = ?", account_id),

    create(store: Store, given: Members & Partial<Keeping>): Record {
      const record = { id: nextId(store), account_id: "", created_at: isoNow(), ...given };
      const { id, account_id } = record;
      store.insert("records", { kind, id, account_id, record: JSON.stringify(record) });
      return read(record);
    },

    /** Replaces the members that are given and returns the record as it stands then. */
    change(store: Store, id: string, members: Partial<Members> & { created_at?: string }): Record {
      const record = { ...require(store, id), ...members };
      store.run("update records set record = ? where kind = ? and id = ?", JSON.stringify(record), kind, id);
      return read(record);
    },
  };
}

export type JsonRecords<Members extends object> = ReturnType<typeof jsonRecords<Members>>;
