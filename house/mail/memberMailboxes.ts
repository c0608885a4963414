import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { isoNow, type Store } from "../store";

export interface MailServer {
  host: string;
  port: number;
}

/** A member's own mailbox, which carries their mail with the House. Its password is looked at once and never kept. */
interface MemberMailbox {
  provider: "google" | "microsoft" | "imap";
  address: string;
  /** "gone" once the member has taken it back. */
  status: "connected" | "needs_reconnect" | "revoked" | "paused" | "gone";
  last_sync: string;
  last_error?: string;
  imap?: { imap: MailServer; smtp: MailServer };
}

export const memberMailboxes = jsonRecords<MemberMailbox>("mailbox");

export const mailboxOf = (store: Store, seat: Pick<Seat, "account_id">): Kept<MemberMailbox> | undefined =>
  memberMailboxes.of(store, seat).findLast(({ status }) => status !== "gone");

/** Links a mailbox in the place of the one before. */
export function linkMailbox(
  store: Store,
  seat: Pick<Seat, "account_id">,
  mailbox: Pick<MemberMailbox, "provider" | "address" | "imap">,
): void {
  unlinkMailbox(store, seat);
  memberMailboxes.create(store, {
    ...mailbox,
    account_id: seat.account_id,
    status: "connected",
    last_sync: isoNow(),
  });
}

export function unlinkMailbox(store: Store, seat: Pick<Seat, "account_id">): void {
  const linked = mailboxOf(store, seat);
  if (linked) memberMailboxes.change(store, linked.id, { status: "gone" });
}
