import type { Seat } from "../../accounts";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { isoNow, type Store } from "../../store";

/** A document that one seat, the record's own, lets another one read. */
export interface Share {
  node_id: string;
  /** The other seat. */
  to: string;
  note: string;
  /** Whether the other seat may download the document too. */
  download: boolean;
  /** When the share was withdrawn, "" while it stands. */
  revoked_ts: string;
}

export const shares = jsonRecords<Share>("share");

/** What others let a seat read at present. */
export const sharesWith = (store: Store, { account_id }: Seat): Kept<Share>[] =>
  shares.all(store).filter(({ to, revoked_ts }) => to === account_id && !revoked_ts);

/** Shares a document. Sharing it again with the same seat replaces the note, so that one withdrawal is enough. */
export function shareDocument(
  store: Store,
  { account_id }: Seat,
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
