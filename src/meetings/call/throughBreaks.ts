import { HouseRefusal } from "../../session/requests/askHouse";
import { pause } from "../../shell/pause";
import type { CallSession } from "./session/callState";

/** How long to wait before asking anew. While the call goes on, the last one holds for as often as it takes. */
const WAITS = [1000, 3000, 8000];
/** What stands between here and the House answers so while it is away. */
const AWAY = [undefined, 502, 503, 504];
/** The member signs in again, or accepts new terms, beside a call that goes on. */
const SIGNED_OUT = [401, 428];

/** Asks again while the House is away: an hour of a meeting isn't lost for a minute. Only for what may come twice. */
export async function throughBreaks<Reply>(call: CallSession, ask: () => Promise<Reply>): Promise<Reply> {
  for (let times = 0; ; times += 1) {
    try {
      return await ask();
    } catch (failure) {
      if (!(failure instanceof HouseRefusal)) throw failure;
      const wait = WAITS[times] ?? (call.isStopped ? undefined : WAITS.at(-1));
      const mayPass = AWAY.includes(failure.status) || (!call.isStopped && SIGNED_OUT.includes(failure.status ?? 0));
      if (!mayPass || wait === undefined) throw failure;
      await pause(wait);
    }
  }
}
