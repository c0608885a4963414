import type { InventoryItem } from "../bookRecords";
import { type DeskBook, note } from "../deskBook";

/** The first item that a page adds to an empty book would have this number. */
const FIRST_ITEM = 92;

const changeItem = (book: DeskBook, id: string, changes: (item: InventoryItem) => Partial<InventoryItem>) =>
  book.change(({ inventory }) => ({
    inventory: inventory.map((item) => (item.id === id ? { ...item, ...changes(item) } : item)),
  }));

/** Takes something that the House has secured into its supply. */
export function feedInventory(book: DeskBook, title: string, cls: string, basis: string): void {
  const { inventory } = book.get();
  // The House's own homes are among them, so that a count alone may name one of those.
  let number = FIRST_ITEM + inventory.length;
  while (inventory.some(({ id }) => id === `INV-${number}`)) number += 1;
  const id = `INV-${number}`;
  const item: InventoryItem = { id, kind: "SINGLE ASSET", title, cls, basis, units: 1, status: "MATCHING", pushed: [] };
  book.change((now) => ({ inventory: [...now.inventory, item] }));
  note(book, "Desk", "inventory.fed", `${id} · ${title}`);
}

/** Offers something to a client, once. */
export function pushTo(book: DeskBook, itemId: string, clientId: string): void {
  const add = (list: readonly string[] = [], id: string) => [...list.filter((each) => each !== id), id];
  changeItem(book, itemId, ({ pushed }) => ({ status: "LIVE", pushed: add(pushed, clientId) }));
  book.change(({ pushedFeed }) => ({ pushedFeed: { ...pushedFeed, [clientId]: add(pushedFeed[clientId], itemId) } }));
  note(book, "Matching", "item.pushed", `${itemId} → ${clientId} · interest-matched`);
}

/** What a client has consigned was looked at, and may be offered. */
export function verifyInventory(book: DeskBook, id: string): void {
  changeItem(book, id, () => ({ status: "MATCHING" }));
  note(book, "Desk · Verification", "inventory.verified", `${id} · authentication passed · live for matching`);
}
