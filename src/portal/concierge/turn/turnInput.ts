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
