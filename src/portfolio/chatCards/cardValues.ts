import { asNumber, asRecord, firstPresent, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";

/** A card of the conversation, as the House sent it. */
export interface BookCardProps {
  card: ReplyRecord;
}

/** What a card tells, which may stand beside its type: then its data is empty, or repeats some of it. */
export function valuesOf(card: ReplyRecord): ReplyRecord {
  const data = asRecord(card.data);
  return Object.keys(data).some((name) => !isSame(data[name] ?? card[name], card[name])) ? data : card;
}

/** The first of the named figures that is there, be it 0. */
export const figureIn = (values: ReplyRecord, ...names: string[]): number =>
  asNumber(firstPresent(values, ...names)) ?? 0;
