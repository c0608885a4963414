import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asList, asRecord, asText, firstText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { asId } from "../../../session/requests/replyRecords";
import { hear } from "../../../shell/houseEvents";
import { liveValue } from "../../../shell/liveValue";
import { pause } from "../../../shell/pause";
import { changeCall, openCall, showCall } from "../openCall";
import { joinPathOf, mayAnswer } from "../startVideoCall";

/** A call that somebody offers the member. */
export interface IncomingCall {
  room_id: string;
  join_token: string;
  join_path: string;
  title: string;
  caller_name: string;
  caller_role: string;
  context_ref: string;
  /** The stream brought it, or a look at the House's list. */
  source: "sse" | "poll";
}

export const incomingCall = liveValue<IncomingCall | undefined>(undefined);

/** Grows with every word about an offer: an older look at the House's list counts no more. */
let news = 0;

function offer(call: IncomingCall | undefined): void {
  news += 1;
  incomingCall.set(call);
}

function readIncoming(given: ReplyRecord, source: IncomingCall["source"], caller: string): IncomingCall | undefined {
  const room_id = asId(given.room_id);
  if (!room_id) return undefined;
  const join_token = asText(given.join_token);
  return {
    room_id,
    join_token,
    join_path: asText(given.join_path) || (join_token ? joinPathOf(room_id, join_token) : ""),
    title: asText(given.title) || "Incoming Video Call",
    caller_name: firstText(given, "caller_name", "actor_name") || caller,
    caller_role: asText(given.caller_role),
    context_ref: asText(given.context_ref),
    source,
  };
}

/** Takes in what the House's stream says of calls. */
function takeNews(record: ReplyRecord): void {
  const type = firstText(record, "event_type", "type").trim();
  if (!type.startsWith("meeting.")) return;
  const about = [record.action_card, record.metadata].find(isRecord) ?? {};
  const given = { ...record, ...about };
  const room = asId(given.room_id);
  if (type === "meeting.incoming") {
    // The stream also brings what has changed of an older record.
    const call = record.unread === false ? undefined : readIncoming(given, "sse", "Zorv Qent Desk");
    if (call) offer(call);
  } else if (type === "meeting.accepted" || type === "meeting.declined") {
    const { room_id = "", responder_name = "" } = openCall.get()?.call ?? {};
    if (room && room !== room_id) return;
    const call_status = type === "meeting.accepted" ? "connected" : "declined";
    changeCall(room_id, { call_status, responder_name: asText(given.responder_name) || responder_name });
  } else if (type === "meeting.ended" || type === "meeting.cancelled") {
    if (!room || incomingCall.get()?.room_id === room) offer(undefined);
  }
}

export const watchMeetingNotifications = () => hear("zq:sse-notification", takeNews);

/** The calls in a reply, whichever of its members has them. */
function offeredIn(reply: ReplyRecord): unknown[] | undefined {
  const { incoming, calls, items, call } = reply;
  for (const list of [incoming, calls, "unread_count" in reply ? undefined : items])
    if (Array.isArray(list)) return list;
  if (asId(asRecord(call).room_id)) return [call];
  return asId(reply.room_id) ? [reply] : undefined;
}

/** Looks whether anybody calls. Answers false where the House offers no calls, and is to be asked no more. */
export async function pollIncomingCalls(): Promise<boolean> {
  const before = news;
  let reply: ReplyRecord;
  try {
    reply = asRecord(await askHouse("/meetings/incoming"));
  } catch (failure) {
    return !(failure instanceof HouseRefusal && failure.status === 404);
  }
  if (reply.enabled === false) return false;
  const offered = offeredIn(reply);
  // The member may have answered meanwhile.
  if (!offered || news !== before) return true;
  const [first] = asList(offered).flatMap(
    (each) => readIncoming(asRecord(each), "poll", "Zorv Qent Counterparty") ?? [],
  );
  const shown = incomingCall.get();
  if (first && first.room_id !== shown?.room_id) offer(first);
  if (!first && shown?.source === "poll") offer(undefined);
  return true;
}

const respond = (roomId: string, decision: "accept" | "decline") =>
  askHouse(`/meetings/room/${encodeURIComponent(roomId)}/respond`, { body: { decision }, mayBeEmpty: true });

/** Whoever accepts is in the call by then, or a camera would go on when they have long turned to something else. */
const LONGEST_ANSWER_MS = 4000;

/** Takes the call that is offered; it opens with what was offered also when the House doesn't confirm it. */
export async function acceptIncomingCall(userName: string, small: boolean): Promise<void> {
  // The caller rings on: they would find an empty room.
  if (!(await mayAnswer())) return;
  const call = incomingCall.get();
  if (!call) return;
  offer(undefined);
  const answer = respond(call.room_id, "accept").catch(() => undefined);
  const reply = asRecord(await Promise.race([answer, pause(LONGEST_ANSWER_MS)]));
  const join_token = asText(reply.join_token) || call.join_token;
  const path = asText(reply.join_path) || call.join_path || joinPathOf(call.room_id, join_token);
  showCall(
    {
      room_id: call.room_id,
      join_token,
      join_url: window.location.origin + path,
      title: call.title || "Video Call",
      userName,
      isCaller: false,
      call_status: "connected",
      target_role: "",
      responder_name: "",
    },
    small,
  );
}

/** A call that the member begins stands for their answer; whoever still rings is offered again afterwards. */
export const dropIncomingCall = () => offer(undefined);

export function declineIncomingCall(): void {
  const call = incomingCall.get();
  if (!call) return;
  offer(undefined);
  void respond(call.room_id, "decline").catch(() => {});
}
