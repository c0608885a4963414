import { dateWriter, HOUSE_TZ } from "../../ui/formats/houseTime";

const houseDay = dateWriter("en-GB", {
  timeZone: HOUSE_TZ,
  weekday: "long",
  day: "numeric",
  month: "long",
  year: "numeric",
});
const houseMonth = dateWriter("en-GB", { timeZone: HOUSE_TZ, month: "long", year: "numeric" });

/** Tells the model today's date in the House, so that it never calls a month it holds figures for "future". */
export function dateContext(now: Date = new Date()): string {
  // Some browsers write a comma after the weekday, some don't.
  const today = houseDay(now).replace(",", "");
  const month = houseMonth(now);
  return `\n\nHOUSE CLOCK: today is ${today} (${HOUSE_TZ}). ${month} is the current month; this month and every earlier month are past or current, never "future": the House may hold registered figures for them. Only later months lie ahead. Never call a period future, upcoming or not yet available while a card shows figures for it.`;
}
