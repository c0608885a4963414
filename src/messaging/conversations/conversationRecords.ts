import { asNumber, asRecord, asText, firstText, isRecord, parsedJson } from "../../session/requests/replyFields";
import { asCount, asFileName, asId, asTrue, listOf, maybeText, record } from "../../session/requests/replyRecords";

/** Writes for the House while nobody there does. */
export const HOUSE_ASSISTANT_SENDER_ID = "AC-QENT";
export const HOUSE_ASSISTANT_NAME = "The Qent Assistant";
export const MESSAGING_STAFF_ROLES: ReadonlySet<string> = new Set(["staff", "admin", "mlro"]);

/** A moment as the House or a realtime database tells it: ISO text, milliseconds, or a record with a `toDate`. */
export function toMessageDate(value: unknown): Date | undefined {
  const toDate = isRecord(value) ? value.toDate : undefined;
  const date =
    typeof toDate === "function" ? toDate.call(value) : value ? new Date(asNumber(value) ?? asText(value)) : null;
  return date instanceof Date && !Number.isNaN(date.getTime()) ? date : undefined;
}

/** The same in milliseconds, 0 for none: records that are compared and kept hold numbers. */
export const toMessageTime = (value: unknown): number => toMessageDate(value)?.getTime() ?? 0;

export const readParticipant = record({
  /** Their account. */
  id: asId,
  name: asText,
  role: asText,
  /** A path below the API base. */
  avatar_url: maybeText,
  last_read: toMessageTime,
});
export type Participant = ReturnType<typeof readParticipant>;

export const readConversation = record({
  id: asId,
  /** "dm" or "group". */
  kind: asText,
  title: maybeText,
  org_id: maybeText,
  channel_kind: maybeText,
  participants: listOf(readParticipant),
  unread: asCount,
  /** What was said last. */
  preview: (_value, { last_message }) => asText(asRecord(last_message).body),
  /** A partner's group that the House watches over. */
  house_supervised: asTrue,
});
export type Conversation = ReturnType<typeof readConversation>;

const readMeta = record({
  /** A home, a document or something else that was shared. */
  card: (value) => (isRecord(value) ? value : undefined),
  /** There for every file. */
  path: maybeText,
  name: (value) => maybeText(asFileName(value)),
  ext: maybeText,
  /** Words could be read from the file. */
  has_text: asTrue,
  /** What a voice note says. */
  transcript: (_value, given) => firstText(given, "ocr", "transcript"),
  channel: maybeText,
  wa_forwarded: asTrue,
  wa_delivery: maybeText,
  duration: asCount,
});

/** `meta` may come as the text of a record. */
const parseMessageMeta = (value: unknown) => {
  const meta = typeof value === "string" ? parsedJson(value) : value;
  return isRecord(meta) ? readMeta(meta) : undefined;
};

export const readMessage = record({
  id: asId,
  sender_id: asId,
  /** "text", "image", "voice", "file" or "system". */
  kind: asText,
  body: asText,
  /** Milliseconds. */
  created: toMessageTime,
  edited: asTrue,
  deleted: asTrue,
  meta: parseMessageMeta,
  wa_delivery: (value, { meta }) => asText(value) || parseMessageMeta(meta)?.wa_delivery,
});
export type ConversationMessage = ReturnType<typeof readMessage>;
