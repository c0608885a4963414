import { asRecord } from "../session/requests/replyFields";
import { readStoredMember } from "../session/sessionStore";

/** The House has closed a partner's own ways to buyers. */
export const partnerBuyerPathsClosed = (): boolean => asRecord(readStoredMember()).partner_buyer_paths_closed === true;

/** Whether a refusal means that these ways are closed; its own words give way to the banner then. */
export function isBuyerPathsClosedError(status: unknown, message = ""): boolean {
  return Number(status) === 403 || /partner_buyer_paths_closed|\bhttp\s*403\b/i.test(message);
}
