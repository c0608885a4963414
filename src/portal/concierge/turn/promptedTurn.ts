import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import { viewRules } from "../../../chat/prompts/workingDataRules";

/** What both of the House's desks tell the model about a turn. */
export interface PromptedTurn {
  clientName: string;
  /** How the client stands with the House, in the words of `standingPhrase`. */
  standing: string;
  /** The kinds of what the member attached and the model sees. */
  attachedKinds: readonly string[];
  /** What it doesn't see, and what became of the files; each brings its own space before it. */
  notes: string;
  /** What lies open beside the conversation. */
  openPanel: OpenPanelItem | null;
  now?: Date;
}

export const WORKING_DATA_RULES = viewRules({ mandates: "my open mandates — brief, class, budget, state" });
