import { HouseRefusal } from "../requests/askHouse";
import { holdsAll, isSame } from "../requests/sameFields";

/** Where the House had other news or never answered, the member sees how things stand before they try again. */
export function readAgainIfStale(failure: unknown, readAgain: () => Promise<unknown>): void {
  if (failure instanceof HouseRefusal && (failure.isUnanswered || failure.status === 409)) {
    void readAgain().catch(() => {});
  }
}

/** Does something to a record and reads it again: after a success, and after a failure that leaves open how it stands. */
export async function readAgainAfter<Said>(act: () => Promise<Said>, readAgain: () => Promise<unknown>): Promise<Said> {
  try {
    const said = await act();
    await readAgain().catch(() => {});
    return said;
  } catch (failure) {
    readAgainIfStale(failure, readAgain);
    throw failure;
  }
}

/**
 * For whoever agrees to a time that isn't the House's last any more: it would take their word for one that they haven't
 * read.
 */
export const OTHER_TIME = "Another time has been named since. Look at it, and answer again.";

const CHANGED_ELSEWHERE =
  "This was changed elsewhere since you began. Look at how it stands now, and save again to put yours in its place.";

/**
 * Before a record is written over: nobody takes away what they haven't seen. `now` is how it stands at the House, `shown`
 * how it stood as the member began; what is `sent` may be there already, for its answer was lost.
 */
export function requireSeen(now: object, shown: object, sent: object): void {
  const [there, here] = [new Map(Object.entries(now)), new Map(Object.entries(shown))];
  const isSeen = (name: string) =>
    isSame(there.get(name), here.get(name)) || holdsAll({ [name]: there.get(name) }, sent);
  if (!Object.keys(sent).every(isSeen)) throw new HouseRefusal(CHANGED_ELSEWHERE, 409);
}
