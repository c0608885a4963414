import { readChatThreads } from "../../../chat/memory/chatThreads";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { readersOfOwn } from "../../../session/firmPrivacy";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { currentThread, type TerminalStore } from "../../state/terminalStore";

/**
 * Who sees what is filed from a conversation: the member alone, unless their firm sees the conversation, too; undefined
 * without a firm.
 */
export async function filingVisibility(
  { surface, convId }: { surface: AiSurface; convId?: string | null },
  signal?: AbortSignal,
): Promise<"private" | "firm" | undefined> {
  const own = await readersOfOwn(signal);
  if (own !== "private") return own;
  const threads = await readChatThreads(API_BASE_URL, getStoredToken(), surface).catch(() => []);
  return threads.find(({ id }) => id === convId)?.visibility ?? "private";
}

/** The same for what goes into the vault while the member still writes. */
export async function draftVisibility(store: TerminalStore): Promise<"private" | undefined> {
  const thread = currentThread(store.get());
  return thread && (await filingVisibility(thread)) === "private" ? "private" : undefined;
}
