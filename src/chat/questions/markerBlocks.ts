import { markedPieces, withoutArrivingMark } from "../directives/markedPieces";

export const ASK_OPEN = "§ASK§";
export const ASK_CLOSE = "§/ASK§";
export const ANSWER_OPEN = "§ANSWER§";
export const ANSWER_CLOSE = "§/ANSWER§";

/** The text of a member message without the answer it carries for a card; the member's own words stay as they are. */
export const stripAnswerMarker = (text: string) =>
  withoutArrivingMark(
    markedPieces(text)
      .filter(({ name }) => name.endsWith("ANSWER"))
      .reduceRight((left, { start, end }) => left.slice(0, start) + left.slice(end), text),
  ).trimEnd();
