import { asNumber, firstPresent, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** A card of the conversation, as the House sent it. */
export interface BookCardProps {
  card: ReplyRecord;
}

/** What a card tells, which may stand beside its type. */
export const valuesOf = (card: ReplyRecord): ReplyRecord => (isRecord(card.data) ? card.data : card);

/** The first of the named figures that is there, be it 0. */
export const figureIn = (values: ReplyRecord, ...names: string[]): number =>
  asNumber(firstPresent(values, ...names)) ?? 0;
