/*
 * Keeps the channels by which a seat wants its news, and answers with defaults until it has
 * chosen. Categories and digest are the same for everyone and aren't stored.
 */
import type { ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import type { Store } from "../store";
import { CATEGORIES } from "./notifications";

interface Preferences {
  channels: Record<string, boolean>;
}

const CHANNELS = ["in_app", "chat", "push", "email"];

/** One for each seat that has chosen. */
const preferences = jsonRecords<Preferences>("notification preferences");

const allOf = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, true]));

/** How a seat wants to hear of news: by every way until it says otherwise. */
export const preferencesOf = (store: Store, seat: Pick<Seat, "account_id">) => ({
  channels: preferences.of(store, seat)[0]?.channels ?? allOf(CHANNELS),
  categories: allOf(CATEGORIES),
  digest_frequency: "instant",
});

export function changeChannels(store: Store, seat: Pick<Seat, "account_id">, given: ReplyRecord) {
  const [own] = preferences.of(store, seat);
  const { channels: last } = preferencesOf(store, seat);
  // Unknown names are dropped, and whatever isn't a boolean keeps its last value. A first {push:
  // false} thus stores push as false and the other three as true.
  const channels = Object.fromEntries(
    CHANNELS.map((name) => [name, typeof given[name] === "boolean" ? given[name] : last[name] === true]),
  );
  // Changing the seat's own record keeps it at one, the one that preferencesOf reads.
  if (own) preferences.change(store, own.id, { channels });
  else preferences.create(store, { channels, account_id: seat.account_id });
  return preferencesOf(store, seat);
}
