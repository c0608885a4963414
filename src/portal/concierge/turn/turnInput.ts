import type { ContextChip } from "../../../chat/composer/contextChips";
import type { TurnOptions } from "../../../chat/intents/memberTurn";

/** One turn handed to the concierge from elsewhere than its composer. */
export interface TurnInput {
  text: string;
  source: "followup" | "suggestion" | "";
  /** The member asked for a panel in so many words. */
  explicitPanel: boolean;
  /** The record that was pressed: it goes along with this message alone. */
  about?: ContextChip | null;
}

export function toTurnInput(text: unknown, source: TurnInput["source"] = ""): TurnInput {
  return { text: String(text ?? ""), source, explicitPanel: false };
}

/** How the turn came about, for what reads the member's intent. */
export const turnOptions = ({ source, explicitPanel }: TurnInput): TurnOptions => ({
  turnSource: source,
  explicitPanel,
});
