import { HouseRefusal } from "../../session/requests/askHouse";
import { personOf } from "../../session/seatIdentity";
import { getStoredToken, keptSession, readStoredMember } from "../../session/sessionStore";
import { pause } from "../../shell/pause";
import type { CallSession } from "./session/callState";

/** How long to wait before asking anew, and then for as often as it takes. */
const LONGEST_WAIT_MS = 8000;
const WAITS = [1000, 3000];
/** What stands between here and the House answers so while it is away. */
const AWAY = [undefined, 502, 503, 504];
/** The member signs in again, or accepts new terms, beside the call. */
const SIGNED_OUT = [401, 428];

const heldUp = new WeakSet<CallSession>();
/** Something of the call waits until the House takes it. */
export const isHeldUp = (call: CallSession) => heldUp.has(call);

export const whoIsHere = () => personOf(getStoredToken(), readStoredMember());

/** A page that keeps a session of its own gets no other one. */
const mayPass = ({ status }: HouseRefusal) =>
  AWAY.includes(status) || (keptSession() === undefined && SIGNED_OUT.includes(status ?? 0));

/**
 * Asks again while the House is away, also once the member has left: an hour of a meeting isn't lost for a minute. Only
 * for what may come twice, and never as somebody else than its `owner`.
 */
export async function throughBreaks<Reply>(
  call: CallSession,
  ask: () => Promise<Reply>,
  owner = whoIsHere(),
): Promise<Reply> {
  let last: unknown = new Error("somebody else has signed in");
  for (let times = 0; ; times += 1) {
    if (whoIsHere() !== owner) throw last;
    try {
      const reply = await ask();
      heldUp.delete(call);
      return reply;
    } catch (failure) {
      if (!(failure instanceof HouseRefusal) || !mayPass(failure)) throw failure;
      heldUp.add(call);
      last = failure;
      await pause(WAITS[times] ?? LONGEST_WAIT_MS);
    }
  }
}
