import { HouseRefusal } from "../requests/askHouse";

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
