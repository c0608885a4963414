import { asList, asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { isoNow, newId, type Store } from "../store";
import { findShare, type Share, sharesWith } from "./sharing/shares";

/**
 * Who may read a document: its seat, everyone of the seat's firm, or every member of the House. What the House has
 * "released" its seat only looks at: it isn't one of their papers, and they can neither keep it nor pass it on.
 */
export type Visibility = "private" | "firm" | "house" | "released";

export interface VaultDocument {
  id: string;
  /** "" for the House's own, such as a listing's photo. */
  account_id: string;
  org_id: string;
  folder_id: string;
  file_id: string;
  /** The file's name, with its extension. */
  name: string;
  title: string;
  ext: string;
  mime: string;
  size: number;
  visibility: Visibility;
  doc_type: string;
  doc_status: string;
  uploaded_by: string;
  /** Where it came from, as a JSON object; "" without one. */
  source: string;
  /** The words read from it, "" when there are none to read. */
  words: string;
  created_at: string;
}

export interface Folder {
  id: string;
  name: string;
}

/** Every member's vault has these; "F-deals" is where transcripts go by themselves. */
const standingFolders: readonly Folder[] = [
  { id: "F-documents", name: "Documents" },
  { id: "F-property", name: "Property" },
  { id: "F-contracts", name: "Contracts" },
  { id: "F-deals", name: "Deals" },
];
const firstFolder = "F-documents";

export function documentTables(store: Store): void {
  store.createTables(`
    create table if not exists folders (
      id text primary key, account_id text not null references seats(account_id), name text not null,
      created_at text not null);
    create index if not exists folders_of_seat on folders(account_id);
    create table if not exists documents (
      id text primary key, account_id text not null, org_id text not null, folder_id text not null,
      file_id text not null, name text not null, title text not null, ext text not null, mime text not null,
      size integer not null, visibility text not null, doc_type text not null, doc_status text not null,
      uploaded_by text not null, source text not null, words text not null, created_at text not null);
    create index if not exists documents_of_seat on documents(account_id);
  `);
}

export const defaultFolder = firstFolder;

/** The folders a seat may save into, the standing ones first. */
export function foldersOf(store: Store, { account_id }: Seat): Folder[] {
  const own = store.all<Folder>("select id, name from folders where account_id = ? order by rowid", account_id);
  return [...standingFolders, ...own];
}

/** The folder that was asked for, or the one that everything goes to. */
export function requireFolder(store: Store, seat: Seat, id: string): Folder {
  const folder = foldersOf(store, seat).find((each) => each.id === (id || firstFolder));
  if (!folder) throw new Refusal(404, "That folder is no longer in your Vault.");
  return folder;
}

/** What stands beside a document's name, which others may have, too: its folder and its kind. */
export function placeAndKind(store: Store, seat: Seat, { folder_id, doc_type }: VaultDocument, otherwise = ""): string {
  const folder = foldersOf(store, seat).find(({ id }) => id === folder_id);
  return [folder?.name, doc_type.replaceAll("_", " ") || otherwise].filter(Boolean).join(" · ");
}

export function createFolder(store: Store, { account_id }: Seat, name: string): Folder {
  const folder = { id: newId("folder"), name };
  store.insert("folders", { id: folder.id, account_id, name, created_at: isoNow() });
  return folder;
}

export const extensionOf = (name: string) => /\.([a-z0-9]{1,8})$/i.exec(name)?.[1]?.toLowerCase() ?? "";

type NewDocument = Pick<VaultDocument, "file_id" | "name" | "mime" | "size" | "visibility"> &
  Partial<Omit<VaultDocument, "id" | "ext">>;

export function fileDocument(store: Store, seat: Seat | undefined, given: NewDocument): VaultDocument {
  const document: VaultDocument = {
    account_id: seat?.account_id ?? "",
    org_id: seat?.org_id ?? "",
    folder_id: firstFolder,
    title: given.name,
    doc_type: "",
    doc_status: "",
    uploaded_by: "",
    source: "",
    words: "",
    created_at: isoNow(),
    ...given,
    id: newId("doc"),
    ext: extensionOf(given.name),
  };
  store.insert("documents", document);
  return document;
}

const readable = `(account_id = ? or visibility = 'house' or (visibility = 'firm' and org_id <> '' and org_id = ?)
  or id in (select value from json_each(?)))`;
/** Whose documents `readable` finds: the seat's own, its firm's, the House's and those that others share with it. */
const reader = (store: Store, seat: Seat) => [
  seat.account_id,
  seat.org_id,
  JSON.stringify(sharesWith(store, seat).map(({ node_id }) => node_id)),
];

/** Whether a seat reads a document without anybody's leave. */
const isAmongOwn = (seat: Seat, { account_id, org_id, visibility }: VaultDocument) =>
  account_id === seat.account_id ||
  visibility === "house" ||
  (visibility === "firm" && org_id !== "" && org_id === seat.org_id);

/** The share that alone lets a seat read a document; undefined for one that it may read anyway. */
export const shareBehind = (store: Store, seat: Seat, document: VaultDocument): Kept<Share> | undefined =>
  isAmongOwn(seat, document) ? undefined : findShare(store, seat, document.id);

/** Whoever shares a document says whether it may also be kept. */
export const mayDownload = (store: Store, seat: Seat, document: VaultDocument) =>
  document.visibility !== "released" && (shareBehind(store, seat, document)?.download ?? true);

/** Any document, whoever may read it. */
export const findDocument = (store: Store, id: string) =>
  store.first<VaultDocument>("select * from documents where id = ?", id);

export function requireDocument(store: Store, seat: Seat, id: string): VaultDocument {
  const document = findDocument(store, id);
  if (!document) throw new Refusal(404, "That document is no longer in the Vault.");
  if (!isAmongOwn(seat, document) && !findShare(store, seat, id)) {
    throw new Refusal(403, "That document is not visible to this seat.");
  }
  return document;
}

/** A document that a seat may let others read: not what others let it read, nor what the House has released to it. */
export function requireShareable(store: Store, seat: Seat, id: string): VaultDocument {
  const document = requireDocument(store, seat, id);
  if (document.visibility === "released" || !isAmongOwn(seat, document)) {
    throw new Refusal(403, "Only its owner can share this document.");
  }
  return document;
}

/** The ids that a request names, each of a document that its seat may read. */
export const requireDocuments = (store: Store, seat: Seat, ids: unknown): string[] =>
  [...new Set(asList(ids).map(asText).filter(Boolean))].map((id) => requireDocument(store, seat, id).id);

/** A document that the seat has filed itself. */
export function requireOwnDocument(store: Store, seat: Seat, id: string): VaultDocument {
  const document = findDocument(store, id);
  if (document?.account_id !== seat.account_id || document.visibility === "released") {
    throw new Refusal(404, "That document is not in your own Vault.");
  }
  return document;
}

/** Documents that hold every word, in their names or in their text, the newest first; all of them for no word. */
export function searchDocuments(
  store: Store,
  seat: Seat,
  query: string,
  { folderId = "", ext = "", limit = 50 }: { folderId?: string; ext?: string; limit?: number } = {},
): VaultDocument[] {
  const words = query.normalize().toLowerCase().split(/\s+/).filter(Boolean);
  // SQLite's own "lower" knows Latin letters without accents only.
  const holdsAll = ({ title, name, doc_type, words: text }: VaultDocument) => {
    const all = `${title} ${name} ${doc_type} ${text}`.normalize().toLowerCase();
    return words.every((word) => all.includes(word));
  };
  return store
    .all<VaultDocument>(
      `select * from documents where visibility not in ('house', 'released') and ${readable}
        and (? = '' or folder_id = ?) and (? = '' or ext = ?) order by created_at desc, rowid desc`,
      ...reader(store, seat),
      folderId,
      folderId,
      ext,
      ext,
    )
    .filter(holdsAll)
    .slice(0, limit);
}
