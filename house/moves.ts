import type { ReplyRecord } from "../src/session/requests/replyFields";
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
  /** Without it the record stays where it is, unless the effect takes it further. */
  to?: Members["status"];
  /** What the Desk writes with it, by the member of `given` that it becomes; nothing of it must be filled in. */
  asks?: Record<string, string>;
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

interface DeskRecord {
  record: Kept<Moved>;
  entry: DeskEntry;
  /** The moves that its status allows. */
  open: { name: string; to?: string; asks?: Record<string, string> }[];
}

/** What the Desk and other seats can do to the records of one kind. */
export interface Moves {
  path: string;
  title: string;
  /** What the Desk sees, the newest first. */
  list: (store: Store) => DeskRecord[];
  /** Makes a move; refuses one that the record's status doesn't allow. */
  make: (house: House, id: string, move: string, given?: ReplyRecord) => void;
}

/** Makes one of the moves; refuses one that the record's status doesn't allow. */
export function makeMove<Members extends Moved>(
  house: House,
  { records, moves }: Pick<MoveTable<Members>, "records" | "moves">,
  id: string,
  name: string,
  given: ReplyRecord = {},
): void {
  const { store } = house;
  const move = Object.hasOwn(moves, name) && moves[name];
  if (!move) throw new Refusal(404, `There is no such move: ${name}.`);
  store.inTransaction(() => {
    const record = records.require(store, id);
    if (!move.from.includes(record.status)) {
      throw new Refusal(409, `That ${records.kind} is already ${record.status.replaceAll("_", " ")}.`);
    }
    const moved = move.to ? records.change(store, record.id, { status: move.to } as Partial<Members>) : record;
    move.effect?.(house, moved, given);
  });
}

export function movesOf<Members extends Moved>(table: MoveTable<Members>): Moves {
  const { path, title, records, entry, moves } = table;
  const deskRecord = (record: Kept<Members>): DeskRecord[] => {
    const shown = entry(record);
    const open = Object.entries(moves).filter(([, { from }]) => from.includes(record.status));
    return shown ? [{ record, entry: shown, open: open.map(([name, { to, asks }]) => ({ name, to, asks })) }] : [];
  };
  return {
    path,
    title,
    list: (store) => records.all(store).reverse().flatMap(deskRecord),
    make: (house, id, move, given) => makeMove(house, table, id, move, given),
  };
}
