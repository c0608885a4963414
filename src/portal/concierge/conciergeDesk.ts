import { createContext, use } from "react";
import type { OpenPanelItem } from "../../chat/prompts/panelNote";
import type { ProjectDesk } from "../../corporate/drafts/projectDesk";
import type { DraftContents } from "../../workspace/composer/messageDraft";
import type { TurnInput } from "./turn/turnInput";
import type { useConciergeCapabilities } from "./useConciergeCapabilities";

/** What the regions around the conversation share beside the terminal's record. */
export interface ConciergeDesk {
  workflows: ReturnType<typeof useConciergeCapabilities>;
  /** The project under way at the Private Office. */
  blueprint: ProjectDesk;
  /** Sends a message; answers whether the conversation took it. */
  send: (input: TurnInput, contents?: DraftContents, openPanel?: OpenPanelItem) => boolean;
  /** Sends what the member pressed, and puts the caret back into the composer. */
  sendPressed: (input: TurnInput) => boolean;
  /** Puts the caret into the composer. */
  focusComposer: () => void;
  /** Begins a message to the House with these words, before what the member has written. */
  beginMessage: (words: string) => void;
  /** Begins a conversation at the desk that the member is at, and shows it. The project under way rests meanwhile. */
  startConversation: (options?: { keepsProject?: boolean }) => void;
}

export const ConciergeDeskContext = createContext<ConciergeDesk | null>(null);

export function useConciergeDesk(): ConciergeDesk {
  const desk = use(ConciergeDeskContext);
  if (!desk) throw new Error("This region needs the concierge around it.");
  return desk;
}
