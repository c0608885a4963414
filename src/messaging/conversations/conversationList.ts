import { houseRecords, useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { asNumber, asRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** A seat has one list of conversations. */
export const OWN = "own";

/**
 * The seat's conversations, in the House's order. Rows are whole, for the menu counts them long before a screen with
 * their readers is there.
 */
export const memberConversations = houseRecords(async (_own, signal): Promise<readonly ReplyRecord[]> => {
  const rows = await askHouse("/messaging/conversations", { signal });
  // What can't be read is not the same as none.
  if (!Array.isArray(rows)) throw new Error();
  return rows.map(asRecord);
});

export const unreadIn = (rows: readonly ReplyRecord[] = []): number =>
  rows.reduce((sum, { unread }) => sum + Math.max(0, asNumber(unread) ?? 0), 0);

/** How many messages the member hasn't read. */
export const useUnreadMessages = (): number => unreadIn(useHouseRecords(memberConversations, OWN).answer);
