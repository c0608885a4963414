import { asText, type ReplyRecord } from "../src/session/replyFields";
import type { Seat } from "./accounts";
import { Refusal } from "./refusal";

/** For a path with a client's id, such as "/client/mandates/:client": it answers that client alone. */
export function requireOwnClient({ ref }: Pick<Seat, "ref">, given: ReplyRecord): void {
  if (asText(given.client) !== ref) throw new Refusal(403, "Those records belong to another client.");
}
