import { HouseRefusal } from "../../session/requests/askHouse";
import { pause } from "../../shell/pause";

/** How long to wait before asking anew. */
const WAITS = [1000, 3000, 8000];
/** What stands between here and the House answers so while it is away. */
const isAway = (failure: unknown) =>
  failure instanceof HouseRefusal && (failure.status === undefined || [502, 503, 504].includes(failure.status));

/** Asks again while the House is away: an hour of a meeting isn't lost for a moment. Only for what may come twice. */
export async function throughBreaks<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
  for (const wait of WAITS) {
    try {
      return await ask();
    } catch (failure) {
      if (!isAway(failure)) throw failure;
      await pause(wait);
    }
  }
  return ask();
}
