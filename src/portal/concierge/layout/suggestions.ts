/*
 * Lists the ways to begin for a mode, in the order in which they are shown: one set for the
 * corporate mode, another for any other. An entry carries either a prompt to send or an action to
 * run, and the caller tells them apart by the presence of `act`.
 */
import type { HouseMode } from "../../../session/houseMode";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import type { TerminalStore } from "../../state/terminalStore";
import { pickFiles } from "../composer/pickFiles";
import { followPanelRequest } from "../state/openPanelRequests";

/** A way to begin: words to send, or something to do at once. */
export type Suggestion = { label: string } & ({ prompt: string } | { act: () => void });

/**
 * Both sets share this entry. The label is only shown; the prompt is what gets sent.
 */
const A_HUMAN = { label: "A human, please", prompt: "I'd like to speak with a member of the House." };
const REVIEW = { label: "Review a contract", act: pickFiles };
/**
 * Serves as the panel request as well as the source of the button's label, so changing the title
 * changes both.
 */
export const INTELLIGENCE = { id: "re_intelligence", title: "Real Estate Intelligence & Management" };

export function suggestionsFor(mode: HouseMode, store: TerminalStore): Suggestion[] {
  if (mode === "corporate") {
    return [
      {
        label: "AI engineering & consultancy",
        prompt: "I want to build an AI-powered business platform for my company.",
      },
      {
        label: "Company structuring",
        prompt: "Structure an international company formation and corporate banking setup.",
      },
      REVIEW,
      A_HUMAN,
    ];
  }
  // On a page without the intelligence panel the empty array adds nothing, which leaves four
  // entries; with the panel there are five.
  return [
    ...(pageHasPanel(INTELLIGENCE.id)
      ? [{ label: INTELLIGENCE.title, act: () => void followPanelRequest(store, INTELLIGENCE) }]
      : []),
    { label: "A new acquisition", prompt: "I'd like to acquire something." },
    REVIEW,
    { label: "Value something I own", prompt: "I'd like the House to value something I own." },
    A_HUMAN,
  ];
}
