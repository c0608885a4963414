import { readChatThreads } from "../../../chat/memory/chatThreads";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { mayKeepPrivate } from "../../../session/firmPrivacy";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { currentThread, type TerminalStore } from "../../state/terminalStore";

/**
 * "private" for what is filed from a conversation that only the member sees, where their firm allows that. When nobody
 * tells, it is private, too: the member can still share it.
 */
export async function filingVisibility(
  { surface, convId }: { surface: AiSurface; convId?: string | null },
  signal?: AbortSignal,
): Promise<"private" | undefined> {
  if (!(await mayKeepPrivate(signal).catch(() => true))) return undefined;
  const threads = await readChatThreads(API_BASE_URL, getStoredToken(), surface).catch(() => []);
  return threads.find(({ id }) => id === convId)?.visibility === "firm" ? undefined : "private";
}

/** The same for what goes into the vault while the member still writes. */
export async function draftVisibility(store: TerminalStore): Promise<"private" | undefined> {
  const thread = currentThread(store.get());
  return thread && filingVisibility(thread);
}
