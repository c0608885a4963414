/*
 * Asks the House for its customers and products at once and folds each list into the desk's book.
 * `mergeHouseBook` hands each reply to `merged`, which pairs records with known entries by id and
 * lets `clientFrom` or `itemFrom` choose, field by field, between the given value and the kept
 * one. A request that fails, a reply that is no array or an aborted signal leaves that half of the
 * book as it was.
 */
import { askHouse } from "../../session/requests/askHouse";
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  isRecord,
  parsedRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import type { DemoClient, InventoryItem } from "./bookRecords";
import type { DeskBook } from "./deskBook";

type Merge<Entry> = (given: ReplyRecord, kept: Entry | undefined) => Omit<Entry, "id">;

const textsOf = (list: unknown): readonly string[] => asList(list).map(asText).filter(Boolean);

/**
 * An empty text falls back to the kept one, so a sparse reply can't blank a field. A `ceiling` of
 * 0 does replace the old one, and so does an empty `interests` array. `budget` and `joined` come
 * from the book alone.
 */
const clientFrom: Merge<DemoClient> = (given, kept) => ({
  name: asText(given.name) || (kept?.name ?? ""),
  tier: asText(given.tier) || (kept?.tier ?? null),
  kyc: asText(given.kyc) || (kept?.kyc ?? null),
  ceiling: asNumber(given.ceiling) ?? kept?.ceiling ?? 0,
  interests: Array.isArray(given.interests) ? textsOf(given.interests) : (kept?.interests ?? []),
  budget: kept?.budget ?? "",
  joined: kept?.joined ?? "",
});

/** How many homes a record stands for; its details may come as JSON text. */
function unitsIn({ specs }: ReplyRecord): number {
  const units = Math.trunc(asNumber((isRecord(specs) ? specs : parsedRecord(asText(specs))).units) ?? 1);
  // Truncated first, then checked: 3.7 gives 3, while 0.5 becomes 0 and so counts as 1.
  return units > 0 ? units : 1;
}

/**
 * A kept `kind` stays even when `units` changes, and a `pushed` list with entries wins over the
 * given `customerIds`.
 */
const itemFrom: Merge<InventoryItem> = (given, kept) => {
  const units = unitsIn(given);
  return {
    kind: kept?.kind ?? (units > 1 ? "PROJECT ALLOCATION" : "SINGLE ASSET"),
    title: asText(given.title) || (kept?.title ?? ""),
    cls: asText(given.cls) || (kept?.cls ?? ""),
    basis: asText(given.basis) || (kept?.basis ?? ""),
    status: asText(given.status) || (kept?.status ?? ""),
    units,
    pushed: kept?.pushed.length ? kept.pushed : textsOf(given.customerIds),
  };
};

/** Known entries are brought up to date in their place; new ones follow them. */
function merged<Entry extends { id: string }>(known: readonly Entry[], list: unknown, merge: Merge<Entry>) {
  // Setting a key a Map already has doesn't move it, which keeps the book's order.
  const entries = new Map(known.map((entry) => [entry.id, entry]));
  for (const given of asList(list).map(asRecord)) {
    const id = firstId(given, "id");
    // A record without an id is skipped, and a repeated id is merged onto its earlier result.
    if (id) entries.set(id, { ...merge(given, entries.get(id)), id } as Entry);
  }
  return [...entries.values()];
}

/** Takes the House's own clients and homes into the desk's book. What it doesn't get, the book does without. */
export async function mergeHouseBook(book: DeskBook, signal: AbortSignal): Promise<void> {
  const take = async (path: string, merge: (list: unknown) => void) => {
    const list = await askHouse(path, { signal }).catch(() => undefined);
    // The signal is looked at after the wait, since it may abort while the reply is on its way.
    if (!signal.aborted && Array.isArray(list)) merge(list);
  };
  await Promise.all([
    take("/customers", (list) => book.change(({ clients }) => ({ clients: merged(clients, list, clientFrom) }))),
    take("/products", (list) => book.change(({ inventory }) => ({ inventory: merged(inventory, list, itemFrom) }))),
  ]);
}
