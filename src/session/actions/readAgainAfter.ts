import { HouseRefusal } from "../requests/askHouse";

/**
 * Does something to a record and reads it again: after a success, but also where the House had other news or never
 * answered, so that the member sees how things stand before they try again.
 */
export async function readAgainAfter<Said>(act: () => Promise<Said>, readAgain: () => Promise<unknown>): Promise<Said> {
  try {
    const said = await act();
    await readAgain().catch(() => {});
    return said;
  } catch (failure) {
    if (failure instanceof HouseRefusal && (failure.isUnanswered || failure.status === 409))
      void readAgain().catch(() => {});
    throw failure;
  }
}
