import { dateWriter } from "../../ui/formats/houseTime";
import { type Conversation, MESSAGING_STAFF_ROLES } from "./conversationRecords";

const HOUSE = "ZORV QENT";

/** Whether a conversation is the member's own with the House's people. */
export function isHouseRoom(conversation: Conversation | undefined): boolean {
  if (!conversation) return false;
  const { kind, title, org_id, channel_kind, participants } = conversation;
  if (kind === "group" && (title || org_id || channel_kind)) return false;
  return participants.length > 0 && participants.every(({ role }) => MESSAGING_STAFF_ROLES.has(role));
}

const namesOf = ({ participants }: Conversation) =>
  participants
    .map(({ name }) => name)
    .filter(Boolean)
    .join(", ");

export function conversationTitle(conversation: Conversation | undefined): string {
  if (!conversation || isHouseRoom(conversation)) return HOUSE;
  return (conversation.kind === "group" && conversation.title) || namesOf(conversation) || HOUSE;
}

/** Whether several people's names stand for a conversation. */
export const isTitledByNames = (conversation: Conversation): boolean =>
  conversation.participants.length > 1 && conversationTitle(conversation) === namesOf(conversation);

/** The picture of the one person that a conversation is held with; "" for any other. */
export const conversationAvatarUrl = ({ kind, participants }: Conversation): string =>
  (kind !== "group" && participants.length === 1 && participants[0]?.avatar_url) || "";

/** What stands in an empty composer: whom it writes to. */
export function composerPlaceholder(conversation: Conversation | undefined, toHouse = "Message the House…"): string {
  const isWithOthers = conversation?.participants.some(({ role }) => !MESSAGING_STAFF_ROLES.has(role));
  return conversation && isWithOthers ? `Message ${namesOf(conversation)}…` : toHouse;
}

const clock = dateWriter("en-GB", { hour: "2-digit", minute: "2-digit" });
const day = dateWriter("en-GB", { day: "numeric", month: "short" });

/** The hour of a message, "" for none. */
export const formatClockTime = (time: number): string => (time ? clock(new Date(time)) : "");

/** The same with its day, unless that is today: "5 Mar, 09:05", "5 Mar 2025, 09:05". */
export function formatMessageTime(time: number, now = new Date()): string {
  if (!time) return "";
  const date = new Date(time);
  if (date.toDateString() === now.toDateString()) return formatClockTime(time);
  const year = date.getFullYear() === now.getFullYear() ? "" : ` ${date.getFullYear()}`;
  return `${day(date).replace("Sept", "Sep")}${year}, ${formatClockTime(time)}`;
}

/** The letters that stand for somebody without a picture. */
export const initialsOf = (name: string): string =>
  (name.trim() || "?")
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => Array.from(word)[0]?.toUpperCase())
    .join("");

/** "1:05" */
export function formatVoiceDuration(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds || 0));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}
