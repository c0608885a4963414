/*
 * Turns replies of unknown shape into typed records of documents, previews and shares. The
 * exported readers pass a reply through asRecord or asList and read its fields with small
 * converters, so a wrong type is dealt with here and not where the record is shown. Document
 * details lose their empty fields through present(), while shares and previews keep theirs as
 * empty texts or lists. documentFormat takes only types from here, so the two modules don't depend
 * on each other in a circle at run time.
 */
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  isRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { docExtension } from "./documentFormat";

/** A link from a document to another record. */
export interface DocumentRelationship {
  /** The kind of link, such as "executed_version_of". */
  rel: string;
  /**
   * For "document" the link's label is made from rel, for other kinds from this field.
   */
  target_kind: string;
  target_id: string;
}

/** What the House read out of a document. */
export interface DocumentIntel {
  summary?: string;
  urgency?: string;
  entities?: { type: string; name: string }[];
  risk_flags?: { severity: string; description: string }[];
  /** The reading failed. */
  error?: unknown;
}

/** A date text, or milliseconds since the epoch. */
export type DocumentDate = string | number;

/**
 * A text that was missing or empty is absent here rather than "", so callers can test for
 * undefined.
 */
export interface DocumentMeta {
  name?: string;
  title?: string;
  /** In lower case, without the dot. */
  ext?: string;
  doc_type?: string;
  doc_status?: string;
  uploaded_by?: string;
  source?: string;
  /**
   * Both spellings are read, each into its own field, with neither preferred here.
   */
  updatedAt?: DocumentDate;
  updated_at?: DocumentDate;
  effective_date?: DocumentDate;
  expiry_date?: DocumentDate;
  size?: number;
  intel?: DocumentIntel;
  relationships?: DocumentRelationship[];
  permitted?: { download?: boolean };
  /** Present on a document that somebody else shared with the member. */
  share?: ReplyRecord;
}

export interface DocumentSheet {
  name: string;
  /** The first row is the header. */
  rows: string[][];
  truncated: boolean;
}

export interface DocumentBlock {
  /** "h" is a heading, "table" has rows, anything else is a paragraph. */
  t: string;
  text: string;
  rows: string[][];
}

/** What the House shows of a format that browsers can't. */
export type DocumentPreview =
  { kind: "sheet"; sheets: DocumentSheet[] } | { kind: "doc"; blocks: DocumentBlock[] } | { kind: "none" };

/** An account that the member may share with. */
export interface ShareTarget {
  account_id: string;
  name: string;
  label: string;
}

export interface ShareRequest {
  to: string[];
  note: string;
  /**
   * Either true or left out; the type has no place for false.
   */
  all_agents?: true;
}

export interface ShareRecord {
  share_id: string;
  node_id: string;
  name: string;
  ext: string;
  size?: number;
  from_name: string;
  from_label: string;
  to_name: string;
  to_label: string;
  created: string;
  note: string;
  /** Set once the share was withdrawn. */
  revoked_ts: string;
}

/** The members that have a value. */
function present<Fields extends object>(fields: Fields): Partial<Fields> {
  // Only undefined and "" are dropped, so 0, false, null and empty lists stay. For example, name
  // "Deed", title "" and size undefined leave just the name. The cast is needed because
  // fromEntries forgets the field names.
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== ""),
  ) as Partial<Fields>;
}

/**
 * A number is kept as milliseconds; an empty text is dropped later by present().
 */
const readDate = (value: unknown): DocumentDate | undefined => (typeof value === "number" ? value : asText(value));

/**
 * Anything but a record gives undefined, so present() leaves the field out instead of keeping an
 * object with nothing in it.
 */
const readIfRecord = <Read>(value: unknown, read: (record: ReplyRecord) => Read): Read | undefined =>
  isRecord(value) ? read(value) : undefined;

function readRelationship(value: unknown): DocumentRelationship {
  const link = asRecord(value);
  return { rel: asText(link.rel), target_kind: asText(link.target_kind), target_id: firstId(link, "target_id") };
}

function readIntel(intel: ReplyRecord): DocumentIntel {
  // The lists are there even when empty. A null error is turned into undefined so that present()
  // drops it; otherwise a document read without trouble would still carry an error field.
  return present({
    summary: asText(intel.summary),
    urgency: asText(intel.urgency),
    entities: asList(intel.entities)
      .map(asRecord)
      .map(({ type, name }) => ({ type: asText(type), name: asText(name) })),
    risk_flags: asList(intel.risk_flags)
      .map(asRecord)
      .map(({ severity, description }) => ({ severity: asText(severity), description: asText(description) })),
    error: intel.error ?? undefined,
  });
}

export function readDocumentMeta(reply: unknown): DocumentMeta {
  const meta = asRecord(reply);
  // Read first because the extension may have to come from them: with no ext and the name
  // "Lease.PDF", docExtension gives "pdf".
  const [name, title] = [asText(meta.name), asText(meta.title)];
  // Relationships are absent unless the reply has a list, so an empty list stays distinct from
  // none. The download right needs a real true; 1 or "true" gives false. The share record is
  // passed on unconverted, as its presence is what the viewer tests.
  return present({
    name,
    title,
    ext: docExtension({ ext: asText(meta.ext), name, title }),
    doc_type: asText(meta.doc_type),
    doc_status: asText(meta.doc_status),
    uploaded_by: asText(meta.uploaded_by),
    source: asText(meta.source),
    updatedAt: readDate(meta.updatedAt),
    updated_at: readDate(meta.updated_at),
    effective_date: readDate(meta.effective_date),
    expiry_date: readDate(meta.expiry_date),
    size: asNumber(meta.size),
    intel: readIfRecord(meta.intel, readIntel),
    relationships: Array.isArray(meta.relationships) ? meta.relationships.map(readRelationship) : undefined,
    permitted: readIfRecord(meta.permitted, ({ download }) => ({ download: download === true })),
    share: readIfRecord(meta.share, (share) => share),
  });
}

/**
 * Cells become texts before asText sees them, so 12 is kept as "12". A null cell becomes ""
 * instead of being removed, which keeps later cells in their columns.
 */
const readRows = (rows: unknown) => asList(rows).map((row) => asList(row).map((cell) => asText(String(cell ?? ""))));

export function readDocumentPreview(reply: unknown): DocumentPreview {
  const { kind, sheets, blocks } = asRecord(reply);
  // Comparing kind with a literal also narrows its type, which is why it can be returned as it is.
  if (kind === "sheet") {
    const read = ({ name, rows, truncated }: ReplyRecord) => ({
      name: asText(name),
      rows: readRows(rows),
      truncated: truncated === true,
    });
    return { kind, sheets: asList(sheets).map(asRecord).map(read) };
  }
  if (kind === "doc") {
    const read = ({ t, text, rows }: ReplyRecord) => ({ t: asText(t), text: asText(text), rows: readRows(rows) });
    return { kind, blocks: asList(blocks).map(asRecord).map(read) };
  }
  // An unknown kind ends here too, so a new one from the House shows as no preview rather than
  // failing.
  return { kind: "none" };
}

export function readShareTargets(reply: unknown): ShareTarget[] {
  // One target for each entry: a malformed one is not filtered out.
  return asList(reply).map((value) => {
    const target = asRecord(value);
    return { account_id: firstId(target, "account_id"), name: asText(target.name), label: asText(target.label) };
  });
}

export function readShareRecords(reply: unknown): ShareRecord[] {
  return asList(reply).map((value) => {
    const share = asRecord(value);
    // Not passed through present(), since these fields are required and stay as texts even when
    // empty. Only size may be undefined.
    return {
      share_id: firstId(share, "share_id"),
      node_id: firstId(share, "node_id"),
      name: asText(share.name),
      ext: asText(share.ext),
      size: asNumber(share.size),
      from_name: asText(share.from_name),
      from_label: asText(share.from_label),
      to_name: asText(share.to_name),
      to_label: asText(share.to_label),
      created: asText(share.created),
      note: asText(share.note),
      revoked_ts: firstId(share, "revoked_ts"),
    };
  });
}
