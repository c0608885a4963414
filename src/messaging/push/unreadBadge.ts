import { askHouse } from "../../session/requests/askHouse";
import { asRecord } from "../../session/requests/replyFields";
import { syncAppBadge } from "./appBadge";

/** Puts on the app's icon how many messages the House counts as unread. */
export async function showUnreadBadge(): Promise<void> {
  const { badge_count: unread } = asRecord(await askHouse("/notifications/badge-count"));
  if (typeof unread === "number") syncAppBadge(unread);
}
