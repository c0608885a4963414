import { readMeetAddress } from "../../../meetings/launch/meetAddress";
import {
  asRecord,
  asText,
  firstText,
  isGiven,
  isRecord,
  parsedJson,
  type ReplyRecord,
} from "../../../session/requests/replyFields";

import type { CalendarItem } from "../records/calendarItem";

/** What was done in the calendar, by whoever did it: the concierge or the line. */
export interface CalendarReceipt extends ReplyRecord {
  type: string;
}

export interface ConciergeAnswer {
  text: string;
  receipt?: CalendarReceipt;
  /** Something else lies there already: what the concierge says of it, which may be nothing. */
  conflict?: string;
}

const RECEIPTS = [
  "calendar_block_receipt",
  "calendar_unblock_receipt",
  "video_call_scheduled_receipt",
  "calendar_rsvp_receipt",
  "viewing_requested_receipt",
];
const DONE_IDS = ["block_id", "appointment_id", "unblocked_id"];

function readCard(event: ReplyRecord): Omit<ConciergeAnswer, "text"> {
  const card = [event.inline_card, asRecord(event.payload).inline_card, event.payload].find(isRecord) ?? event;
  const data = asRecord(card.data);
  const type = firstText(card, "card_type", "type") || asText(event.directive);
  if (type === "calendar_conflict_notice") {
    return { conflict: asText(card.subtitle) || asText(data.detail) || asText(card.detail) };
  }
  const isDone = isGiven(card.entity_id) || DONE_IDS.some((name) => isGiven(card[name]) || isGiven(data[name]));
  return RECEIPTS.includes(type) && isDone ? { receipt: { ...card, ...data, type } } : {};
}

function readText(event: ReplyRecord): string {
  const pieces = [asRecord(event.delta).text, event.token, event.text];
  return asText(pieces.find((piece) => typeof piece === "string"));
}

/**
 * Follows the concierge's answer to an order: give `read` each chunk as it comes. An event's name holds here until the
 * next one, and the answer ends with its stream alone.
 */
export function conciergeAnswer(): { answer: ConciergeAnswer; read: (chunk: string) => void } {
  const answer: ConciergeAnswer = { text: "" };
  let unfinished = "";
  let name = "";
  const readLine = (line: string) => {
    if (line.startsWith("event:")) name = line.slice("event:".length).trim();
    if (!line.startsWith("data:")) return;
    const payload = line.slice("data:".length).trim();
    if (!payload || payload === "[DONE]") return;
    const event = parsedJson(payload);
    if (event === undefined) {
      if (name === "token") answer.text += payload;
      return;
    }
    answer.text += readText(asRecord(event));
    Object.assign(answer, readCard(asRecord(event)));
  };
  return {
    answer,
    read: (chunk) => {
      const lines = (unfinished + chunk).split("\n");
      unfinished = lines.pop() ?? "";
      for (const line of lines) readLine(line.trim());
    },
  };
}

/** Where a receipt's call is: in a room of this very site, or at an encrypted address. Nothing else is a way there. */
export function callOf(
  { join_url, title }: CalendarReceipt,
  origin: string,
): { call?: CalendarItem; address?: string } {
  const address = asText(join_url);
  const target = address && URL.canParse(address, origin) ? new URL(address, origin) : undefined;
  const { roomId, token } = target?.origin === origin ? readMeetAddress(target) : { roomId: "", token: "" };
  if (roomId) return { call: { title: asText(title), meeting_room_id: roomId, meeting_join_token: token } };
  return /^https:\/\//i.test(address) ? { address } : {};
}
