import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { isoNow, type Store } from "../store";

/** A letter between a member and the House, as the House's mailbox has it. */
export interface Letter {
  /** Which correspondence it belongs to. */
  thread: string;
  subject: string;
  /** "you" wrote from their own mailbox, "you_via_house" from the terminal. */
  direction: "you" | "you_via_house" | "house" | "unverified_house";
  from: { name: string; address: string };
  body: string;
  bodyHtml?: string;
  attachments: { name: string }[];
  /** A member's letter is open until the Desk has answered it. */
  status: "open" | "answered" | "sent";
  /** The matter that it is about, such as a transaction room. */
  ref?: string;
  /** Names an answer that was written in the terminal, so that it goes out once. */
  request_key?: string;
}

export const letters = jsonRecords<Letter>("mail");

export const HOUSE_ADDRESS = "desk@zorvqent.example";
export const HOUSE_SENDER = { name: "Zorv Qent", address: HOUSE_ADDRESS };

interface Correspondence {
  id: string;
  subject: string;
  /** The oldest first. */
  letters: Kept<Letter>[];
  lastTs: string;
}

/** A member's correspondence with the House, what moved last first. */
export function correspondenceOf(store: Store, seat: Pick<Seat, "account_id">): Correspondence[] {
  const threads = new Map<string, Kept<Letter>[]>();
  const written = letters.of(store, seat).sort((one, other) => one.created_at.localeCompare(other.created_at));
  for (const letter of written) threads.set(letter.thread, [...(threads.get(letter.thread) ?? []), letter]);
  return [...threads]
    .map(([id, own]) => ({
      id,
      subject: own[0]?.subject ?? "",
      letters: own,
      lastTs: own.at(-1)?.created_at ?? "",
    }))
    .sort((one, other) => other.lastTs.localeCompare(one.lastTs));
}

const confirmation = ({ account_id }: Pick<Seat, "account_id">) => `mail address confirmed ${account_id}`;

/** Whether the House has confirmed the address that a seat's member writes from. */
export const isConfirmed = (store: Store, seat: Pick<Seat, "account_id">) =>
  store.readSetting(confirmation(seat)) !== "";
export const confirmAddress = (store: Store, seat: Pick<Seat, "account_id">) =>
  store.writeSetting(confirmation(seat), isoNow());
