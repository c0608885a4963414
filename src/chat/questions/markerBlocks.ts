import { markedPieces, withoutPieces } from "../directives/markedPieces";

export const ASK_OPEN = "§ASK§";
export const ASK_CLOSE = "§/ASK§";
export const ANSWER_OPEN = "§ANSWER§";
export const ANSWER_CLOSE = "§/ANSWER§";

const withoutNamed = (text: string, named: string) =>
  withoutPieces(
    text,
    markedPieces(text).filter(({ name }) => name.endsWith(named)),
  );

/** The text without question cards, whole or still arriving. */
export const stripQuestionBlocks = (text: string) => withoutNamed(text, "ASK");

/** The text of a member message without the answer it carries for a card. */
export const stripAnswerMarker = (text: string) => withoutNamed(text, "ANSWER").trimEnd();
