import { raise } from "../../shell/houseEvents";
import { liveValue } from "../../shell/liveValue";

const ANSWERED = ["accepted", "connected", "active"];
const REFUSED = ["declined", "rejected"];

/** How it goes with somebody the member rings, by the House's word for it: it rings until they have answered. */
export function readCallStatus(word: string): "ringing" | "connected" | "declined" {
  const status = word.toLowerCase();
  return ANSWERED.includes(status) ? "connected" : REFUSED.includes(status) ? "declined" : "ringing";
}

/** A call that the page itself draws. */
export interface ActiveCall {
  room_id: string;
  join_token: string;
  /** The whole address that the member may hand on. */
  join_url: string;
  title: string;
  /** By what name the others know the member. */
  userName: string;
  /** The member rang somebody, or wished to. */
  isCaller: boolean;
  /** "ringing", "connected" or "declined"; null in a room that rings nobody. */
  call_status: string | null;
  target_role: string;
  responder_name: string;
}

/** A scheduled room, drawn as the join page in a frame. */
export interface FramedRoom {
  roomName: string;
  title: string;
  /** "" where the House is still to be asked for it. */
  token: string;
  userName: string;
}

/** The page's one call, or none. It lies outside the terminal, whose views come and go. */
export const openCall = liveValue<{ call?: ActiveCall; room?: FramedRoom } | undefined>(undefined);

/** The page's header has the member's video line, which takes what views ask for by "zq:start-video-call". */
export const hasCallHost = liveValue(false);

/** The open call lies in its corner. */
export const isCallSmall = liveValue(false);

/** To be asked before anything is started: an open call comes to full size, and nothing else may start. */
export function mayStartCall(): boolean {
  if (!openCall.get()) return true;
  isCallSmall.set(false);
  return false;
}

function show(opened: { call: ActiveCall } | { room: FramedRoom }, small = false): boolean {
  // Two may have been on their way.
  if (!mayStartCall()) return false;
  isCallSmall.set(small);
  openCall.set(opened);
  return true;
}

/** Shows a call; answers false where another one is open. One that is accepted from within a dialog begins small. */
export const showCall = (call: ActiveCall, small = false): boolean => show({ call }, small);
export const showFramedRoom = (room: FramedRoom): boolean => show({ room });

/** What becomes known of a call, if it is still the one that is open. Whoever was rung may decline what others have joined. */
export function changeCall(roomId: string, patch: Partial<ActiveCall>): void {
  const call = openCall.get()?.call;
  if (call?.room_id !== roomId || (call.call_status === "connected" && patch.call_status === "declined")) return;
  openCall.set({ call: { ...call, ...patch } });
}

export const closeCall = () => openCall.set(undefined);

/** For a sign-out, which ends the open call: what the member has to save there is saved while they have a session. */
export function afterOpenCall(next: () => void): void {
  if (document.documentElement.dataset.zqCall !== undefined) raise("zorv:leave-call", next);
  else next();
}
