import type { ReplyRecord } from "../src/session/replyFields";
import type { JsonRecords, Kept } from "./jsonRecords";
import { Refusal } from "./refusal";
import type { House } from "./sessions";
import type { Store } from "./store";

/** What others than its member move from one status to the next. */
interface Moved {
  status: string;
}

interface Move<Members extends Moved> {
  from: readonly Members["status"][];
  to: Members["status"];
  /** What else happens, such as telling the member. When it throws, the record stays where it was. */
  effect?: (house: House, record: Kept<Members>, given: ReplyRecord) => void;
}

/** How the Desk's page shows a record. */
interface DeskEntry {
  title: string;
  line: string;
  facts?: Record<string, string>;
}

interface MoveTable<Members extends Moved> {
  /** Where the Desk's plain requests lie: "requests" for GET /requests and POST /requests/<id>/<move>. */
  path: string;
  /** Above the list on the Desk's page. */
  title: string;
  records: JsonRecords<Members>;
  /** Undefined for a record that the Desk doesn't see yet. */
  entry: (record: Kept<Members>) => DeskEntry | undefined;
  moves: Record<string, Move<Members>>;
}

/** What the Desk and other seats can do to the records of one kind. */
export interface Moves {
  path: string;
  title: string;
  /** What the Desk sees, the newest first, each with the names of the moves that are open to it. */
  list: (store: Store) => { record: Kept<Moved>; entry: DeskEntry; open: string[] }[];
  /** Makes a move; refuses one that the record's status doesn't allow. */
  make: (house: House, id: string, move: string, given?: ReplyRecord) => void;
}

export function movesOf<Members extends Moved>({ records, entry, moves, ...named }: MoveTable<Members>): Moves {
  const list = (store: Store) =>
    records
      .all(store)
      .reverse()
      .flatMap((record) => {
        const shown = entry(record);
        const open = Object.keys(moves).filter((name) => moves[name]?.from.includes(record.status));
        return shown ? [{ record, entry: shown, open }] : [];
      });

  const make = (house: House, id: string, name: string, given: ReplyRecord = {}) => {
    const { store } = house;
    const move = Object.hasOwn(moves, name) && moves[name];
    if (!move) throw new Refusal(404, `There is no such move: ${name}.`);
    store.inTransaction(() => {
      const record = records.require(store, id);
      if (!move.from.includes(record.status)) {
        throw new Refusal(409, `That ${records.kind} is already ${record.status.replaceAll("_", " ")}.`);
      }
      move.effect?.(house, records.change(store, id, { status: move.to } as Partial<Members>), given);
    });
  };

  return { ...named, list, make };
}
