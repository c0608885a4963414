import { type ChatExportRow, normalizeChat } from "../../chat/exports/chatTranscript";
import type { ThreadMessages } from "../state/threadMessages";
import { isMember } from "./turn/modelTurns";

/** The conversation as files and printers get it. */
export const conversationTranscript = (messages: ThreadMessages, clientName: string): ChatExportRow[] =>
  normalizeChat(
    messages.all().map((message) => ({ ...message, who: isMember(message) ? "user" : "assistant" })),
    { userLabel: clientName.toUpperCase() || "YOU", botLabel: "ZORV QENT" },
  );
