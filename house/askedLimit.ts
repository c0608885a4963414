import { asNumber } from "../src/session/requests/replyFields";

/** How many entries a request gets: what it asks for, `otherwise` when it doesn't say, and never more than `most`. */
export function askedLimit(asked: unknown, otherwise: number, most: number): number {
  return Math.min(Math.max(Math.trunc(asNumber(asked) ?? otherwise), 1), most);
}
