import { freshId } from "./ledger";
import type { TerminalStore } from "./terminalStore";

/** Words that follow within this time belong to the same line. */
const SAME_LINE_MS = 20_000;

const MEMBER_SPEAKERS = ["user", "you", "client"];

/**
 * Writes down what was said in a live conversation. The words of one speaker grow one line, until somebody else speaks,
 * a pause, or `startNew`.
 */
export function appendConciergeVoiceMessage(
  store: TerminalStore,
  threadId: string,
  speaker: string,
  given: string,
  startNew = false,
): string | null {
  const text = given.trim();
  if (!threadId || !text) return null;
  const isMember = MEMBER_SPEAKERS.includes(speaker.trim().toLowerCase());
  const who = isMember ? "client" : "agent";
  const id = freshId();
  const messages = store.messagesOf(threadId);
  const last = messages.get(messages.ids().at(-1) ?? "");
  const continues = !startNew && last?.liveVoice && last.who === who && Date.now() - (last.ts ?? 0) < SAME_LINE_MS;
  if (continues) {
    // A transcript that grows comes whole each time.
    const grown = text.startsWith(last.text) ? text : [last.text, text].filter(Boolean).join(" ");
    messages.patch(last.localId, { text: grown, ts: Date.now() });
  } else {
    const role = isMember ? "user" : "assistant";
    messages.append({ id, localId: id, who, role, text, card: null, staffName: null, liveVoice: true });
  }
  return id;
}
