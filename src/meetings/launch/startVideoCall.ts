import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asText } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";
import { liveValue } from "../../shell/liveValue";
import { mayStartCall, readCallStatus, showCall } from "./openCall";

/** What a view may say of the call that it asks for. */
export interface StartVideoCallRequest {
  /** A room of the member's own in place of a call to somebody. */
  instantRoom?: boolean;
  title?: string;
  target_role?: string;
  target_account_id?: string;
  target_ref?: string;
  /** What it is about. */
  context_ref?: string;
  /** The member's own words; the House doesn't read them. */
  query?: string;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:start-video-call": StartVideoCallRequest | undefined;
  }
}

/** What the House gives to whoever opens a room or rings. */
const readGrant = record({
  room_id: asId,
  join_token: asText,
  join_path: asText,
  join_url: asText,
  title: asText,
  call_status: asText,
  target_role: asText,
  responder_name: asText,
});
export type MeetingRoomGrant = ReturnType<typeof readGrant>;

const UNCONFIRMED = "The server did not confirm a meeting room. Check your meetings before retrying.";
const NOT_STARTED = "The call could not be started.";
const CALL_TARGETS = ["target_role", "target_account_id", "target_ref"] as const;

export const joinPathOf = (roomId: string, token: string) =>
  `/meet/${encodeURIComponent(roomId)}${token ? `?t=${encodeURIComponent(token)}` : ""}`;

const unable = (status: number) => `Unable to start video call (${status})`;

async function openInstantRoom(title: string): Promise<MeetingRoomGrant> {
  const grant = readGrant(await askHouse("/meetings/room", { body: { title }, otherwise: unable }));
  const { room_id, join_token, join_path } = grant;
  if (!room_id || !join_token || !join_path.startsWith(`/meet/${room_id}?`)) throw new Error(UNCONFIRMED);
  return grant;
}

/** Begins an instant room and shows it. */
async function showInstantRoom(title: string, userName: string): Promise<void> {
  const grant = await openInstantRoom(title);
  showCall({
    room_id: grant.room_id,
    join_token: grant.join_token,
    join_url: window.location.origin + grant.join_path,
    title,
    userName,
    isCaller: false,
    call_status: null,
    target_role: "",
    responder_name: "",
  });
}

/** Rings somebody, the House where nobody is named. Where there is nobody to ring, the member gets a room of their own. */
async function ring(request: StartVideoCallRequest, title: string, userName: string): Promise<void> {
  const { context_ref } = request;
  const targets = Object.fromEntries(CALL_TARGETS.flatMap((name) => (request[name] ? [[name, request[name]]] : [])));
  const isTargeted = Object.keys(targets).length > 0;
  let grant: MeetingRoomGrant;
  try {
    const body = { title, ...targets, ...(context_ref && { context_ref }) };
    grant = readGrant(await askHouse("/meetings/call", { body, otherwise: unable }));
  } catch (failure) {
    const { status } = failure instanceof HouseRefusal ? failure : {};
    if (status !== 404 && (status !== 400 || isTargeted)) throw failure;
    return showInstantRoom(title, userName);
  }
  const { room_id, join_token } = grant;
  if (!room_id || !join_token) throw new Error("The server did not return a valid video room.");
  showCall({
    room_id,
    join_token,
    join_url: grant.join_url || window.location.origin + (grant.join_path || joinPathOf(room_id, join_token)),
    title: grant.title || title,
    userName,
    isCaller: true,
    call_status: readCallStatus(grant.call_status),
    target_role: grant.target_role || (request.target_role ?? ""),
    responder_name: grant.responder_name,
  });
}

/** A call is being started, or why it could not be. */
export const callStart = liveValue({ starting: false, error: "" });

/** What shows a call couldn't be had when it was last asked for. */
let isMissing = false;

export async function loadCall(): Promise<void> {
  isMissing = await import("./CallLayer").then(
    () => false,
    () => true,
  );
  if (isMissing) throw new Error(NOT_STARTED);
}

/** Whether a call can be answered. What is only on its way doesn't hold up the answer. */
export async function mayAnswer(): Promise<boolean> {
  if (isMissing) await loadCall().catch(({ message }) => callStart.set({ starting: false, error: message }));
  return !isMissing;
}

/** Starts what a view asks for, unless a call is open or on its way. */
export async function startVideoCall(
  request: StartVideoCallRequest,
  { title: otherwise, userName }: { title: string; userName: string },
): Promise<void> {
  if (callStart.get().starting || !mayStartCall()) return;
  callStart.set({ starting: true, error: "" });
  let error = "";
  try {
    // Nobody is rung by a page that can't show the call: they would find its room empty.
    await loadCall();
    if (request.instantRoom === true) await showInstantRoom(request.title || "Meeting", userName);
    else await ring(request, request.title || otherwise, userName);
  } catch (failure) {
    error = failureText(failure, NOT_STARTED);
  }
  callStart.set({ starting: false, error });
}
