import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import type { ProjectDesk } from "../../../corporate/drafts/projectDesk";
import type { ChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import type { DraftContents, UnsentMessage } from "../../../workspace/composer/messageDraft";
import type { ThreadMessages } from "../../../workspace/conversation/threadMessages";
import type { TerminalStore } from "../../state/terminalStore";
import type { TurnFlags } from "./turnFlags";
import type { TurnInput } from "./turnInput";

/** What one message of the member carries through all its steps. */
export interface Turn {
  store: TerminalStore;
  thread: { id: string; convId: string };
  clientId: string;
  surface: AiSurface;
  /** The member speaks with the Private Office. */
  isOffice: boolean;
  messages: ThreadMessages;
  /** What the member says themself, without a letter or a chat that they have pasted: only that orders anything. */
  input: TurnInput;
  /** Their whole message. */
  written: string;
  flags: TurnFlags;
  contents: DraftContents;
  /** What lies open beside the conversation, as the model hears of it. */
  openPanel: OpenPanelItem | null;
  /** When the member sent the message, on the page's own clock. */
  begunAt: number;
  /** What the conversation can do beside its words. */
  capabilities: Pick<ChatCapabilities, "handle" | "applyUiDirective" | "openPanel"> &
    Partial<Pick<ChatCapabilities, "operation">>;
  blueprint: ProjectDesk;
  /** Ends the reply. What was revealed stays. */
  reply: AbortSignal;
  /** Ends the filing: only the member does that. */
  filing: AbortSignal;
}

/** What remains once a turn is over. */
export interface TurnEnd {
  /** Told beside the composer. */
  notice?: string;
  /** The member's message, for another try. */
  unsent?: UnsentMessage;
}
