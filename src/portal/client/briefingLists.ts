import { readRoomRow } from "../../mandates/rooms/roomRecords";
import { rowAwaitsClient, rowMayAwaitClient } from "../../mandates/rooms/whatWaits";
import { unreadIn } from "../../messaging/conversations/conversationList";
import { deedState } from "../../portfolio/panel/holdingDossier";
import { asList, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId, asTrue, maybeText, record } from "../../session/requests/replyRecords";

const readInvitation = record({
  id: asId,
  status: asText,
  expiry: maybeText,
  picture: (_value, { preview_images }) => asText(asList(preview_images)[0]),
  project: (_value, { presentation }) => asText(asRecord(presentation).project),
});

const readDisposal = record({
  id: asId,
  active: asTrue,
  signable: asTrue,
  awaiting_signature: asTrue,
  status: asText,
  community: asText,
  building: asText,
  unit_no: asId,
  next_step: asText,
  deed_verification_status: asText,
});

type Rows = readonly ReplyRecord[];

const among =
  (...statuses: string[]) =>
  ({ status }: { status: string }) =>
    statuses.includes(status);

const hasEnded = among("signed", "completed", "declined", "expired", "cancelled");
const isSigned = among("signed");

/** A sale's row doesn't say whether a buyer's offer waits; its deed may have to come from its client. */
const saleMayAwaitClient = (sale: ReturnType<typeof readDisposal>) =>
  sale.status === "listed" || deedState(sale).isRequested;

/** What the briefing tells of a client's lists. */
export function briefingOf(lists: Partial<Record<"rooms" | "invitations" | "disposals" | "conversations", Rows>>) {
  const { rooms = [], invitations = [], disposals = [], conversations } = lists;
  const allRooms = rooms.map(readRoomRow);
  const open = invitations.map(readInvitation).filter(among("sent", "viewed"));
  const awaiting = allRooms.filter(rowAwaitsClient);
  const sales = disposals.map(readDisposal).filter(({ active }) => active);
  const messages = unreadIn(conversations);
  return {
    open,
    awaiting,
    sales,
    /** How many messages are unread. */
    messages,
    moving: allRooms.filter((room) => !hasEnded(room)),
    signed: allRooms.filter(isSigned),
    /** How many things wait for the client; all unread messages are one. */
    items: open.length + awaiting.length + sales.filter(({ signable }) => signable).length + (messages > 0 ? 1 : 0),
    /** More may wait than the lists can tell. */
    isUncertain: allRooms.some(rowMayAwaitClient) || sales.some(saleMayAwaitClient),
  };
}

/** The line below the greeting. */
export function briefingLine({ items, isUncertain }: { items: number; isUncertain: boolean }, isRead: boolean): string {
  if (items > 0) return `Your briefing · ${items} item${items === 1 ? "" : "s"} awaiting you`;
  return isRead && !isUncertain ? "Your briefing · nothing requires you today" : "Your briefing";
}

/** How the client is greeted: by their first name, unless that is only an initial. */
export function greetingName(name: string): string {
  const [first = ""] = name.trim().split(/\s+/);
  return first.length > 2 ? first : name.trim();
}
