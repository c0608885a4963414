import { askedAhead } from "../../session/requests/askedAhead";
import { asList, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { API_BASE_URL } from "../../shell/apiAddresses";
import type { AiSurface } from "../stream/aiStreamTypes";
import { type ChatHistoryPage, cancelledHistory, emptyHistory, loadChatHistory } from "./chatHistory";
import { chatMemoryFetch, isGone, memoryPath } from "./chatMemoryFetch";
import type { ChatThread } from "./chatMessage";
import { commitSelection, threadSlot } from "./threadSlot";

const THREADS = "/workspace/chat-threads";

const threadPath = (convId: string) => `${THREADS}/${encodeURIComponent(convId)}`;

/** A new conversation was opened on the House, but by then the member had chosen another one. */
export class SupersededChatError extends Error {
  readonly cancelled = true;
  readonly convId: string | null;

  constructor(convId: string | null, cause: unknown) {
    super("chat creation superseded by selection", { cause });
    this.convId = convId;
  }
}

/** The surface's current conversation as the House sees it, or null when there is none. */
export async function resolveCurrentThread(apiBase: string, token: string, surface: AiSurface): Promise<string | null> {
  const slot = threadSlot(apiBase, token, surface);
  const { version } = slot;
  await slot.ready;
  const remembered = slot.id;
  const path = memoryPath(`${THREADS}/current`, { surface, current_id: remembered });
  const current = asId((await chatMemoryFetch(apiBase, token, path)).conv_id) || null;

  if (slot.version !== version) return slot.blocked || slot.pending !== null ? null : slot.id;
  // A selection that was under way when this one began has landed first.
  if (slot.id !== remembered) return slot.id;
  commitSelection(slot, current, version);
  return current;
}

async function createThread(apiBase: string, token: string, surface: AiSurface): Promise<string> {
  const created = asId((await chatMemoryFetch(apiBase, token, THREADS, { method: "POST", body: { surface } })).id);
  if (!created) throw new Error("the House could not open a new chat");
  return created;
}

/** Opens a new conversation on the House and makes it the surface's current one. */
export async function newChatThread(apiBase: string, token: string, surface: AiSurface): Promise<string> {
  const slot = threadSlot(apiBase, token, surface);
  slot.version += 1;
  slot.blocked = true;
  const { version } = slot;
  let created: string | null = null;

  try {
    created = await createThread(apiBase, token, surface);
    await slot.ready;
    if (slot.version !== version) throw new Error("chat selection changed");
    commitSelection(slot, created, version);
    return created;
  } catch (failure) {
    throw slot.version === version ? failure : new SupersededChatError(created, failure);
  }
}

/**
 * What a surface shows first: its current conversation, read without selecting it anew. That is nearly always the one
 * that the tab remembers, or the House's own choice, so its messages are asked for at the same time.
 */
export async function openStartingThread(apiBase: string, token: string, surface: AiSurface): Promise<ChatHistoryPage> {
  const slot = threadSlot(apiBase, token, surface);
  const { version } = slot;
  const read = (convId: string | null) => loadChatHistory(apiBase, token, surface, convId, { select: false });
  await slot.ready;
  const likely = read(slot.id).catch(() => null);
  let current: string | null;
  try {
    current = await resolveCurrentThread(apiBase, token, surface);
  } catch (failure) {
    if (slot.version !== version) return cancelledHistory();
    throw failure;
  }
  const page = current ? await likely : emptyHistory();
  if (slot.version !== version) return cancelledHistory(current);
  return page?.convId === current && !page.failed ? page : read(current);
}

/** The same for the page's start, which can't wait for the code that shows it. */
export const startingThread = askedAhead((token: string, surface: AiSurface) =>
  openStartingThread(API_BASE_URL, token, surface),
);

function readThread(value: unknown): ChatThread {
  const thread = asRecord(value);
  return {
    id: asId(thread.id),
    title: asText(thread.title),
    pinned: Boolean(thread.pinned),
    visibility: thread.visibility === "private" ? "private" : "firm",
    last_ts: asText(thread.last_ts),
    by_me: Boolean(thread.by_me),
    created_by_name: asText(thread.created_by_name),
  };
}

/** The surface's conversations in the House's order. */
export async function readChatThreads(apiBase: string, token: string, surface: AiSurface): Promise<ChatThread[]> {
  const slot = threadSlot(apiBase, token, surface);
  await slot.ready;
  const reply = await chatMemoryFetch(apiBase, token, memoryPath(THREADS, { surface, current_id: slot.id }));
  return asList(reply.threads)
    .map(readThread)
    .filter((thread) => thread.id);
}

/** The same for whoever can do without: none when they can't be read. */
export const listChatThreads = (...surface: Parameters<typeof readChatThreads>): Promise<ChatThread[]> =>
  readChatThreads(...surface).catch(() => []);

export type ChatThreadPatch = Pick<ChatThread, "title"> | Pick<ChatThread, "pinned"> | Pick<ChatThread, "visibility">;

export function patchChatThread(
  apiBase: string,
  token: string,
  convId: string,
  patch: ChatThreadPatch,
): Promise<ReplyRecord> {
  return chatMemoryFetch(apiBase, token, threadPath(convId), { method: "PATCH", body: patch });
}

const archivedHere = new Set<string>();
/** It misses nothing that would still be said in it. */
export const isArchivedHere = (convId: string) => archivedHere.has(convId);

/** Takes a conversation off the list, unless another window has; the House keeps its record. */
export async function archiveChatThread(apiBase: string, token: string, convId: string): Promise<void> {
  try {
    await chatMemoryFetch(apiBase, token, threadPath(convId), { method: "DELETE" });
  } catch (failure) {
    if (!isGone(failure)) throw failure;
  }
  archivedHere.add(convId);
}

/** The conversations that go on for those that another window has archived. */
const successors = new Map<string, Promise<string>>();
registerSessionCacheCleaner(() => successors.clear());

/** Writes into a conversation. Where another window has archived it, what is said goes into a new one, opened once. */
export async function writeInto<Reply>(
  apiBase: string,
  token: string,
  surface: AiSurface,
  convId: string,
  write: (convId: string) => Promise<Reply>,
): Promise<Reply> {
  try {
    return await write(convId);
  } catch (failure) {
    if (!isGone(failure)) throw failure;
    const next = successors.get(convId) ?? createThread(apiBase, token, surface);
    successors.set(convId, next);
    // Another try may open one.
    next.catch(() => successors.delete(convId));
    const reply = await write(await next);
    // No sooner: what isn't there may have been something else than the conversation.
    const slot = threadSlot(apiBase, token, surface);
    if (slot.id === convId) commitSelection(slot, await next, slot.version);
    return reply;
  }
}
