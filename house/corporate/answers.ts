import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import type { JsonRecords, Kept } from "../jsonRecords";
import { notifications, readNow, tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";

/** What the House sends a member to say yes or no to. */
export interface Answerable {
  status: "draft" | "sent" | "accepted" | "declined";
}

/** What the House has sent a member so far; what it still writes stays with it. */
export const sentTo = <Members extends Answerable>(
  records: JsonRecords<Members>,
  store: Store,
  seat: Pick<Seat, "account_id">,
) => records.of(store, seat).filter(({ status }) => status !== "draft");

/** Keeps a member's answer. Undefined when they have given the same one before: it counts once. */
export function takeAnswer<Members extends Answerable>(
  records: JsonRecords<Members>,
  store: Store,
  seat: Pick<Seat, "account_id">,
  id: string,
  given: ReplyRecord,
): Kept<Members> | undefined {
  const status = asText(given.status);
  if (status !== "accepted" && status !== "declined") throw new Refusal(422, "Answer with “accepted” or “declined”.");
  const record = records.require(store, id, seat);
  if (record.status === "draft") throw new Refusal(404, `That ${records.kind} is no longer there.`);
  if (record.status === status) return undefined;
  if (record.status !== "sent") throw new Refusal(409, `You have already ${record.status} that ${records.kind}.`);
  const asked = notifications.of(store, seat).find(({ dedup_key }) => dedup_key === id);
  if (asked) notifications.change(store, asked.id, { ...readNow(), action_required: false });
  return records.change(store, id, { status } as Partial<Members>);
}

/** Marks the news of what awaits an answer, until it has one. */
export const awaitsAnswer = (id: string) => ({ action_required: true, dedup_key: id });

interface News {
  title: string;
  body: string;
  /** Such as "corporate_quote.sent". */
  event_type: string;
  action_required?: boolean;
  dedup_key?: string;
}

const newsOf =
  (target_panel_id: string, entity_type: string) =>
  (house: Pick<House, "store">, accountId: string, entity_id: string, news: News): void =>
    tell(house, accountId, { ...news, category: "capital_portfolio", target_panel_id, entity_type, entity_id });

export const tellOfProject = newsOf("corporate_services", "corporate_mandate");
export const tellOfOpportunity = newsOf("corporate_investments", "corporate_opportunity");
/** Of a quotation and all that is paid on it. */
export const tellOfQuote = newsOf("corporate_quotes", "corporate_quote");
