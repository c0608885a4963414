import type { Seat } from "../../accounts";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { findChat } from "../../messaging/chats";
import { isoNow, type Store } from "../../store";

/** A document that one seat, the record's own, lets others read. */
export interface Share {
  node_id: string;
  /** Another seat, or a conversation: whoever belongs to it. */
  to: string;
  note: string;
  /** Whether the other seat may download the document too. */
  download: boolean;
  /** When the share was withdrawn, "" while it stands. */
  revoked_ts: string;
}

export const shares = jsonRecords<Share>("share");

const standing = (store: Store) => shares.all(store).filter(({ revoked_ts }) => !revoked_ts);

/** What others share with the seat itself at present. */
export const sharesWith = (store: Store, { account_id }: Seat): Kept<Share>[] =>
  standing(store).filter(({ to }) => to === account_id);

/** What lets a seat read somebody else's document at present. */
export const findShare = (store: Store, seat: Seat, documentId: string): Kept<Share> | undefined =>
  standing(store).find(
    ({ node_id, to }) => node_id === documentId && (to === seat.account_id || findChat(store, seat, to) !== undefined),
  );

/** Shares a document. Sharing it again with the same others replaces the note, so that one withdrawal is enough. */
export function shareDocument(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  { download = true, ...share }: Pick<Share, "node_id" | "to" | "note"> & Partial<Kept<Share>>,
): Kept<Share> {
  const known = shares
    .of(store, { account_id })
    .find(({ node_id, to, revoked_ts }) => node_id === share.node_id && to === share.to && !revoked_ts);
  return known
    ? shares.change(store, known.id, { note: share.note || known.note })
    : shares.create(store, { ...share, download, revoked_ts: "", account_id });
}

export function withdrawShare(store: Store, seat: Seat, id: string): void {
  if (!shares.require(store, id, seat).revoked_ts) shares.change(store, id, { revoked_ts: isoNow() });
}
