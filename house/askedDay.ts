import { asText } from "../src/session/requests/replyFields";
import { Refusal } from "./refusal";

/** The day that a request names, as "2027-03-31"; null when it names none. */
export function askedDay(asked: unknown): string | null {
  const day = asText(asked);
  if (day && !(/^\d{4}-\d{2}-\d{2}$/.test(day) && Date.parse(day))) throw new Refusal(400, "That is no date.");
  return day || null;
}
