import type { TurnOptions } from "../../../chat/intents/memberTurn";

/** One turn handed to the concierge from elsewhere than its composer. */
export interface TurnInput {
  text: string;
  source: "followup" | "suggestion" | "";
  /** The member asked for a panel in so many words. */
  explicitPanel: boolean;
}

export function toTurnInput(text: unknown, source: TurnInput["source"] = ""): TurnInput {
  return { text: String(text ?? ""), source, explicitPanel: false };
}

/** How the turn came about, for what reads the member's intent. */
export const turnOptions = ({ source, explicitPanel }: TurnInput): TurnOptions => ({
  turnSource: source,
  explicitPanel,
});
