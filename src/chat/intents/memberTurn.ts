import { ASKING, BE } from "../../ui/formats/closedClasses";
import { wholeWords } from "./wholeWords";

/** How a turn came about, and what stands beside it. */
export interface TurnOptions {
  /** "followup" for a follow-up chip, "suggestion" for a suggested prompt, else empty. */
  turnSource?: string | null;
  /** The older form of "followup". */
  fromFollowup?: boolean;
  /** The member pressed a control that asks for a panel. */
  explicitPanel?: boolean;
  /** The panel that the reply would open. */
  panelId?: string | null;
  targetKey?: string | null;
  /** How many listings the current filter matches. */
  matchCount?: number | null;
  /** The House has nothing that matches. */
  unmetDemand?: boolean;
  /** "corporate" in the Private Office mode. */
  deskMode?: string | null;
}

/** Whether the House wrote the text, as a chip or a suggestion, so that it says little about what the member wants. */
export function isFollowUpTurn({ turnSource, fromFollowup, explicitPanel }: TurnOptions): boolean {
  const source = turnSource?.trim().toLowerCase() || (fromFollowup ? "followup" : "");
  return !explicitPanel && (source === "followup" || source === "suggestion");
}

export const NEGATED_INTENT_PATTERN = wholeWords`do not | don't | dont | not looking | never | without`;

export const DECISION_QUESTION_PATTERN = wholeWords`
  ^(should|would|could) i | whether to | deciding whether | unsure whether |
  buy or (rent|wait|hold|lease) | now or (wait|hold|later)
`;

export const QUESTION_OPENING_PATTERN = wholeWords`
  ^(${ASKING} | ${BE} | do | does | did) | ^(can|could) you explain |
  ^(explain|compare|summarize|summarise|analyze|analyse) | ^tell me (about|more|how|why)
`;

/** Whether a trimmed text is a question by its first words or its last sign. */
export function isQuestion(text: string): boolean {
  return text.endsWith("?") || QUESTION_OPENING_PATTERN.test(text);
}

/** A question can be a polite command: "Can you open my vault?", "What about villas?" */
const COMMAND_PATTERN = wholeWords`
  open | show | display | list | pull up | bring up | go to | switch to | take me to | ^(what | how) about
`;

/** "Should I make an offer", "but why do you show me flats": no word in them is a command. */
export const ASKS_ADVICE_PATTERN = wholeWords`^\W*(\w{1,4} )?(why | (should | would) (i | we))`;

/** Whoever asks wants an answer, and no panel in its place. */
export const wantsAnswer = (text: string): boolean =>
  ASKS_ADVICE_PATTERN.test(text) || (isQuestion(text.trim()) && !COMMAND_PATTERN.test(text));
