import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { isSeatBlocked } from "../../session/seatSwitchGuard";
import { hear } from "../../shell/houseEvents";

export type OpenPanel = (panelId: string, filters: ReplyRecord, record: ReplyRecord) => void;

/** Shows a record of the bell as a notification of the member's system. Answers whether it did. */
export async function showDesktopNotification(
  record: ReplyRecord,
  { onOpenPanel }: { onOpenPanel?: OpenPanel } = {},
): Promise<boolean> {
  // Another tab has signed in somebody else: the device is theirs by now.
  if (isSeatBlocked()) return false;
  if (typeof Notification === "undefined" || Notification.permission !== "granted") return false;
  const { id, event_type, entity_type, entity_id } = record;
  const panelId = asText(record.target_panel_id);
  const filters = asRecord(record.target_panel_filters);
  const title = asText(record.title) || "Zorv Qent Notification";
  const options = {
    body: asText(record.body),
    // A later notification with the same tag takes its place.
    tag: firstText(record, "dedup_key") || firstId(record, "id") || "zq-notif",
    data: {
      id,
      event_type,
      target_panel_id: panelId,
      target_panel_filters: filters,
      entity_type,
      entity_id,
    },
  };
  try {
    const worker = await navigator.serviceWorker?.getRegistration("/");
    if (worker) {
      await worker.showNotification(title, options);
      return true;
    }
  } catch {
    // The page can show it itself.
  }
  try {
    const notification = new Notification(title, options);
    notification.onclose = hear("zorv:member-left", () => notification.close());
    notification.onclick = () => {
      window.focus();
      if (panelId) onOpenPanel?.(panelId, filters, record);
      notification.close();
    };
    return true;
  } catch {
    return false;
  }
}
