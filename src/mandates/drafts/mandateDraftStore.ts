import { changeKeptText, readKeptText } from "../../session/keptText/useKeptText";
import { houseTimeOf } from "../../session/requests/houseTime";
import { asList, asRecord, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { getSessionCacheKey } from "../../session/sessionStore";
import { raise } from "../../shell/houseEvents";
import type { MandateDocument } from "../records/mandateDocuments";
import { MANDATE_OPERATIONS, type MandateType } from "../records/mandateRecords";

// The tab keeps one book of the mandates that its member writes, and a reload changes nothing in it. What others know, too,
// isn't stored: the conversation brings its cards again, and the House its lists.

/** What a mandate says. */
export interface MandateTerms {
  /** A `PurchaseRequirement` or `DisposalMandate`, or a part of one. */
  draft: ReplyRecord;
  /** In the order in which they were attached. */
  docs: readonly MandateDocument[];
}

/** A mandate that is being written, or has been recorded, as every view of it shares it. */
export interface MandateDraftRecord extends MandateTerms {
  /** Its key: the House records one mandate for each, however often it is submitted. */
  dedup_key: string;
  mandate_type: MandateType;
  /** One whose card was dismissed stays where it is open beside the conversation, until the page goes. */
  status: "draft" | "confirmed" | "dismissed";
  /** The House's reference; "" until it keeps the mandate, be it as a draft. */
  entity_id: string;
  /** The fields that the member has typed or emptied by hand: no sentence changes them, until the House has them. */
  typed?: ReplyRecord;
  /** What the member has called its home in the conversation. */
  called?: string;
  /** As the conversation's card has it, and since when. */
  shared?: MandateTerms & { at: number };
  /** As the House keeps it as a draft. */
  saved?: MandateTerms;
  /** As it went out to be recorded, until the House says what has become of it. */
  sent?: MandateTerms;
  /** The House has it on other terms than the member wrote last. */
  differs?: boolean;
  /** The same with what was changed since it was sent: the next draft begins with it. */
  rest?: MandateTerms & Pick<MandateDraftRecord, "typed">;
  /** By the House's clock, in milliseconds. */
  updated_at: number;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** A shared mandate draft has changed. */
    "zq:mandate-draft-sync": { dedup_key: string; record: MandateDraftRecord };
  }
}

interface Book {
  /** Whose it is. */
  seat: string;
  /** By their keys. */
  drafts: Map<string, MandateDraftRecord>;
  /** For each conversation and type, when each of its mandates was touched last, on whichever device. */
  touched: Map<string, Map<string, number>>;
  /** The latest of these times. */
  latest: number;
  /** What the House has told of them: each reading of a list brings hundreds of rows, most of them known. */
  told: WeakSet<ReplyRecord>;
}

const BOOK = "mandates";
let opened: Book | null = null;
registerSessionCacheCleaner(() => {
  opened = null;
});

export function book(): Book {
  const seat = getSessionCacheKey();
  if (opened?.seat === seat) return opened;
  const kept = parsedRecord(readKeptText(BOOK));
  const drafts = asList(kept.drafts).map((draft) => draft as MandateDraftRecord);
  const touched = Object.entries(asRecord(kept.touched)).map(
    ([place, times]) => [place, new Map(asList(times) as [string, number][])] as const,
  );
  opened = {
    seat,
    drafts: new Map(drafts.map((draft) => [draft.dedup_key, draft])),
    touched: new Map(touched),
    latest: Math.max(0, ...touched.flatMap(([, times]) => [...times.values()])),
    told: new WeakSet(),
  };
  return opened;
}

/** The House's time, which is known to a second or so; but now is after all that was done before. */
export const houseNow = () => Math.max(houseTimeOf(Date.now()), book().latest + 1);

/** Whether both say the same, in whichever order. */
export const isSameTerms = (one: MandateTerms, other: MandateTerms | undefined): boolean =>
  other !== undefined &&
  isSame(one.docs, other.docs) &&
  Object.keys({ ...one.draft, ...other.draft }).every((name) => isSame(one.draft[name], other.draft[name]));

/** Whether a mandate says something that comes back neither with its conversation nor with the House's lists. */
const isOnlyHere = ({ status, shared, saved, rest, ...terms }: MandateDraftRecord) =>
  rest !== undefined || (status === "draft" && !isSameTerms(terms, shared ?? saved));

/** Whether a mandate waits for its member: it says something, which the House has neither recorded nor keeps as it stands. */
export const isBeingWritten = (record: MandateDraftRecord | null): boolean =>
  record?.status === "draft" &&
  Object.keys(record.draft).length + record.docs.length > 0 &&
  !isSameTerms(record, record.saved);

function store(): void {
  const { drafts, touched } = book();
  const kept = [...drafts.values()].filter(isOnlyHere);
  const isDraft = ([key]: [string, number]) => drafts.get(key)?.status === "draft";
  const times = [...touched].map(([place, all]) => [place, [...all].filter(isDraft)] as const);
  const text = JSON.stringify({ drafts: kept, touched: Object.fromEntries(times.filter(([, all]) => all.length > 0)) });
  const isTyped = kept.some(({ typed = {}, rest }) => rest || Object.keys(typed).length > 0);
  if (text !== readKeptText(BOOK)) changeKeptText(BOOK, text, isTyped);
}

const placeOf = (type: MandateType, thread: string) => `${type}::${thread}`;

/** Under which a conversation has a mandate of a type whose card names no key. */
export const plainMandateKey = (type: MandateType, thread: string) => `${MANDATE_OPERATIONS[type]}::${thread}`;

/** The conversation in which a mandate was begun. */
export const threadOfKey = (dedupKey: string) => dedupKey.split("::")[1] ?? "";

export const getMandateDraft = (dedupKey: string): MandateDraftRecord | null => book().drafts.get(dedupKey) ?? null;

/** The keys of a conversation's mandates and listing cards of a type; the one that was touched last comes first. */
export const keysTouched = (type: MandateType, thread: string): string[] =>
  [...(book().touched.get(placeOf(type, thread)) ?? [])]
    .reverse()
    .sort(([, one], [, other]) => other - one)
    .map(([key]) => key);

/** A conversation's mandates of a type, in the same order. */
export const mandatesOf = (type: MandateType, thread: string): MandateDraftRecord[] =>
  keysTouched(type, thread)
    .map(getMandateDraft)
    .filter((record) => record !== null);

/** The mandate that a conversation is at, and its form shows: the one that was touched last, whatever has become of it. */
export const mandateDedupKey = (type: MandateType, thread: string): string =>
  mandatesOf(type, thread)[0]?.dedup_key ?? plainMandateKey(type, thread);

/** Notes that a mandate was touched in a conversation, be it one that was begun in another. */
export function touchMandate(type: MandateType, thread: string, dedupKey: string, at = houseNow()): void {
  const { touched, latest } = book();
  const times = touched.get(placeOf(type, thread)) ?? new Map<string, number>();
  touched.set(placeOf(type, thread), times.set(dedupKey, Math.max(at, times.get(dedupKey) ?? 0)));
  book().latest = Math.max(latest, at);
}

/** A conversation is at any other of its mandates before this one. */
export const leaveMandate = (type: MandateType, thread: string, dedupKey: string): void =>
  void book().touched.get(placeOf(type, thread))?.set(dedupKey, 0);

/** A conversation goes on with a mandate. */
export function goOnWithMandate(type: MandateType, thread: string, dedupKey: string): void {
  touchMandate(type, thread, dedupKey);
  if (getMandateDraft(dedupKey)) upsertMandateDraft(dedupKey, {});
}

/** Begins a mandate in a conversation, under a key that no other page gives. */
export function newMandateDedupKey(type: MandateType, thread: string): string {
  const plain = plainMandateKey(type, thread);
  let begun = Date.now();
  while (getMandateDraft(`${plain}::${begun}`)) begun += 1;
  const key = `${plain}::${begun}`;
  touchMandate(type, thread, key);
  upsertMandateDraft(key, { mandate_type: type });
  return key;
}

/** A conversation goes on under the House's id for it with the mandates that were begun before it was open there. */
export function continueMandates(localThread: string, thread: string): void {
  for (const type of Object.keys(MANDATE_OPERATIONS) as MandateType[]) {
    for (const [key, at] of book().touched.get(placeOf(type, localThread)) ?? []) touchMandate(type, thread, key, at);
  }
}

type MandatePatch = Partial<Omit<MandateDraftRecord, "dedup_key" | "draft" | "updated_at">> & { draft?: object };

/** Changes a draft, or begins it, and tells every view of it. Without a key nothing happens. */
export function upsertMandateDraft(dedupKey: string, patch: MandatePatch): MandateDraftRecord | null {
  if (!dedupKey) return null;
  const base = getMandateDraft(dedupKey);
  const isOver = (patch.status ?? "draft") !== "draft" || ("typed" in patch && !patch.typed);
  const typed = isOver ? undefined : patch.typed ? { ...base?.typed, ...patch.typed } : base?.typed;
  const record: MandateDraftRecord = {
    mandate_type: dedupKey.startsWith(MANDATE_OPERATIONS.disposal) ? "disposal" : "purchase",
    docs: [],
    status: "draft",
    entity_id: "",
    ...base,
    ...patch,
    dedup_key: dedupKey,
    draft: { ...base?.draft, ...patch.draft, ...typed },
    typed,
    updated_at: houseNow(),
  };
  book().drafts.set(dedupKey, record);
  if (record.status !== "confirmed" || record.rest || base) store();
  raise("zq:mandate-draft-sync", { dedup_key: dedupKey, record });
  return record;
}
