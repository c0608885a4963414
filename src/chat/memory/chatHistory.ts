import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import type { AiSurface } from "../stream/aiStreamTypes";
import { chatMemoryFetch, isGone, memoryPath } from "./chatMemoryFetch";
import { commitSelection, threadSlot } from "./threadSlot";

/** A message as the House keeps it, with the blocks of its card or answer still in the text. */
export interface ChatHistoryMessage {
  /** "" for none. */
  id: string;
  /** "user" for the member; anything else is the House. */
  who: string;
  /** "" for a reply that never came, and for a question that nobody asked: neither is shown. */
  text: string;
  partial: boolean;
  clipped: boolean;
  by_name: string;
  /** What the reply kept beside its text: a record, or its JSON text. */
  context: unknown;
}

/** One page of a conversation, oldest message first. */
export interface ChatHistoryPage {
  convId: string | null;
  messages: ChatHistoryMessage[];
  /** Older messages exist, before the first of these. */
  hasMore: boolean;
  failed: boolean;
  /** Another selection came first: the page is to be ignored. */
  cancelled?: true;
}

export interface ChatHistoryOptions {
  /** The message before which an older page ends. */
  before?: string | null;
  limit?: number;
  /** False reads a conversation without making it the surface's current one. */
  select?: boolean;
}

export function emptyHistory(convId: string | null = null): ChatHistoryPage {
  return { convId, messages: [], hasMore: false, failed: false };
}

export function cancelledHistory(convId: string | null = null): ChatHistoryPage {
  return { ...emptyHistory(convId), cancelled: true };
}

function readMessage(value: unknown): ChatHistoryMessage {
  const message = asRecord(value);
  return {
    id: asId(message.id),
    who: asText(message.who),
    text: asText(message.text),
    partial: Boolean(message.partial),
    clipped: Boolean(message.clipped),
    by_name: asText(message.by_name),
    context: message.context,
  };
}

/** A page of a conversation. Asking for its newest page opens it: it becomes the surface's current one. */
export async function loadChatHistory(
  apiBase: string,
  token: string,
  surface: AiSurface,
  convId: string | null,
  { before, limit, select = true }: ChatHistoryOptions = {},
): Promise<ChatHistoryPage> {
  const slot = threadSlot(apiBase, token, surface);
  const selects = Boolean(convId) && !before && select;
  if (selects) slot.version += 1;
  const { version } = slot;
  if (selects) slot.pending = version;

  try {
    const path = memoryPath("/workspace/chat-history", { surface, conv_id: convId, before, limit });
    const reply = await chatMemoryFetch(apiBase, token, path);
    if (selects) await slot.ready;
    if (slot.version !== version) return cancelledHistory(convId);

    const found = asId(reply.conv_id) || convId;
    if (selects) commitSelection(slot, found, version);
    const messages = asList(reply.messages).map(readMessage);
    // An older page ends before a message with an id, and brings those without one that precede it.
    const first = reply.has_more ? messages.findIndex(({ id }) => id) : -1;
    return { convId: found, messages: messages.slice(Math.max(first, 0)), hasMore: first >= 0, failed: false };
  } catch (failure) {
    if (slot.version !== version) return cancelledHistory(convId);
    if (isGone(failure)) throw failure;
    return { ...emptyHistory(convId), failed: true };
  } finally {
    if (selects && slot.pending === version) slot.pending = null;
  }
}
