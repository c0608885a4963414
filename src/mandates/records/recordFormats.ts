import { asNumber } from "../../session/requests/replyFields";
import { dateWriter, wholeDayAnywhere, writtenTime } from "../../ui/formats/houseTime";

/** An amount of dirhams as the member's device groups it: "AED 15,000,000"; "" for none. */
export function formatAedFigure(value: unknown): string {
  const amount = asNumber(value);
  return amount === undefined ? "" : `AED ${amount.toLocaleString()}`;
}

const ownMonth = dateWriter(undefined, { month: "short" });
const monthOf = (date: Date) => ownMonth(date).replace("Sept", "Sep");

/** A record's date in the member's time zone: "05 Mar 2026", "—" for none. */
export function formatRecordDate(value: string | number | null | undefined): string {
  return writtenTime(wholeDayAnywhere(value) || null, (date) => {
    const day = String(date.getDate()).padStart(2, "0");
    return `${day} ${monthOf(date)} ${date.getFullYear()}`;
  });
}

/** When something happened in a room, in the member's time zone: "05 Mar 14:07", "—" for never. */
export function formatRoomDateTime(value: string | null | undefined): string {
  return writtenTime(value || null, (date) => {
    const [day, hours, minutes] = [date.getDate(), date.getHours(), date.getMinutes()].map((part) =>
      String(part).padStart(2, "0"),
    );
    return `${day} ${monthOf(date)} ${hours}:${minutes}`;
  });
}
