import { eventLineReader } from "../../chat/stream/eventLines";
import { fetchFromHouse } from "../../session/requests/askHouse";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { textChunks } from "../../session/requests/textChunks";
import { raise } from "../../shell/houseEvents";

/** Tells each record that comes on the House's stream until it ends, breaks off or is stopped. */
export async function subscribeNotificationStream(
  heard: (record: ReplyRecord, isNews: boolean) => void,
  signal: AbortSignal,
): Promise<void> {
  const read = eventLineReader();
  for await (const chunk of textChunks(await fetchFromHouse("/notifications/stream", { signal }))) {
    for (const line of read(chunk)) {
      if (signal.aborted) return;
      if (line === "done" || (line.name !== "notification" && line.name !== "notification_updated")) continue;
      const record: ReplyRecord = { ...line.event };
      if (Object.keys(record).length === 0) continue;
      raise("zq:sse-notification", record);
      heard(record, line.name === "notification");
    }
  }
}
