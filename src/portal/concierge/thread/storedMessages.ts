import type { ChatHistoryMessage } from "../../../chat/memory/chatHistory";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { hydrateQuestionMessage } from "../../../chat/questions/questionHistory";
import { webRunIdsFromContext } from "../../../chat/webResults/webResultRuns";
import { asRecord } from "../../../session/replyFields";
import { readFilingResult } from "../../../vault/filing/storedFiling";

function storedFiling(context: unknown): unknown {
  if (typeof context !== "string") return asRecord(context).filing;
  try {
    return asRecord(JSON.parse(context)).filing;
  } catch {
    return null;
  }
}

/** A stored message as the thread shows it: its question card, answer and web searches, after the receipt of what was filed. */
export function readStoredMessage(stored: ChatHistoryMessage): ChatMessage[] {
  const { id, text, partial, clipped, by_name, context } = stored;
  const fromMember = stored.who === "user";
  const message: ChatMessage = hydrateQuestionMessage({
    id,
    localId: id,
    who: fromMember ? "client" : by_name ? "staff" : "agent",
    text,
    partial,
    clipped,
    by_name,
    webRunIds: webRunIdsFromContext(context) ?? undefined,
  });
  const filing = fromMember ? null : readFilingResult(storedFiling(context));
  return filing ? [{ who: "agent", text: "", card: { type: "filing", ...filing } }, message] : [message];
}
