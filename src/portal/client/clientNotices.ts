import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asNumber, asText } from "../../session/requests/replyFields";
import { asId, listOf, maybeText, record } from "../../session/requests/replyRecords";
import { dateWriter } from "../../ui/formats/houseTime";

const readNotices = listOf(
  record({
    id: asId,
    title: asText,
    body: maybeText,
    /** Milliseconds, or a date as text. */
    ts: (value) => asNumber(value) ?? asText(value),
    /** "action" where the client is to act. */
    pri: maybeText,
  }),
);

/** What the House has told a client, the newest first. */
export function useClientNotices(clientId: string) {
  const path = `/client/notices/${encodeURIComponent(clientId)}`;
  return useLoaded(
    path,
    async (signal) =>
      readNotices(await askHouse(path, { signal, otherwise: "Your notices could not be read right now." }), {}),
    { onReturn: true },
  );
}

const ownTime = dateWriter("en-GB", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

/** When the House has told it, as its client reads it. */
export function noticeTime(ts: number | string): string {
  const time = new Date(ts);
  return Number.isNaN(time.getTime()) ? String(ts) : ownTime(time).replace("Sept", "Sep");
}
