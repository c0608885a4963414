import { type ChatExportRow, copyChat, normalizeChat } from "../../../chat/exports/chatTranscript";
import { EXPORT_FAILED, exportChatServer, exportFailureText } from "../../../chat/exports/transcriptDownloads";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { changeConcierge, currentThread, modeInForce, type TerminalStore } from "../../state/terminalStore";

/** The conversation as files and printers get it. */
export const conversationTranscript = (messages: ThreadMessages, clientName: string): ChatExportRow[] =>
  normalizeChat(
    messages.all().map((message) => ({ ...message, who: isMember(message) ? "user" : "assistant" })),
    { userLabel: clientName.toUpperCase() || "YOU", botLabel: "ZORV QENT" },
  );

/** The same of the conversation on screen. */
export function shownTranscript(store: TerminalStore): ChatExportRow[] {
  const thread = currentThread(store.get());
  return thread ? conversationTranscript(store.messagesOf(thread.id), store.get().member?.name ?? "") : [];
}

/** What a conversation is called in files, by the desk that it is held with. */
export const transcriptTitle = (store: TerminalStore): string =>
  modeInForce(store.get()) === "corporate" ? "Corporate Desk" : "Concierge";

/** The quick ways to take the conversation on screen along. */
export function transcriptActions(store: TerminalStore, title: string, tellCopied = () => {}) {
  const exportAs = (format: "pdf" | "docx" | "xlsx") => async () => {
    try {
      await exportChatServer(API_BASE_URL, getStoredToken(), format, shownTranscript(store), { title });
      if (store.get().concierge.notice === EXPORT_FAILED) changeConcierge(store, { notice: "" });
    } catch (failure) {
      changeConcierge(store, { notice: exportFailureText(failure) });
    }
  };
  return [
    { label: "COPY", onClick: () => void copyChat(shownTranscript(store)).then(tellCopied, () => {}) },
    { label: "PDF", onClick: exportAs("pdf") },
    { label: "DOCX", onClick: exportAs("docx") },
    { label: "XLSX", onClick: exportAs("xlsx") },
  ];
}
