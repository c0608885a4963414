import { fetchBriefing } from "../../../chat/memory/briefing";
import { type ChatHistoryOptions, type ChatHistoryPage, loadChatHistory } from "../../../chat/memory/chatHistory";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { takeStoredCards } from "../../../mandates/drafts/mandateNews";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { whenIdle } from "../../../shell/whenIdle";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { bindConciergeThread, reopenThread } from "../../state/conciergeThreads";
import type { ConciergeThread } from "../../state/terminalRecords";
import {
  changeConcierge,
  changeThread,
  currentThread,
  isCorporate,
  selectThread,
  type TerminalRecord,
  type TerminalStore,
} from "../../state/terminalStore";
import { storeMissedReplies } from "../turn/missedReplies";
import { BRIEFING_MARK } from "../turn/modelTurns";
import { greet } from "./greetingLine";
import { settleHome } from "./homeFlag";
import { readStoredMessage } from "./storedMessages";

/** The newest messages come first; the rest of a long conversation follows while the member reads. */
const FIRST_PAGE = 60;
const OLDER_PAGE = 500;
/** Few enough that typing never waits for them. */
const SLICE = 25;

const HISTORY_FAILED = "Your history could not be read. Reopen this chat to retry.";

export const STILL_OPENING = "Opening this conversation with the House — one moment.";

/** The conversation is still on its way, and a message waits for it. */
export function isOpening(record: TerminalRecord): boolean {
  const thread = currentThread(record);
  if (!thread) return true;
  return !thread.convError && (!thread.convId || (thread.history ?? "reading") === "reading");
}

/** Waits until the conversation on screen is there, or can't be opened. */
export const conversationOpened = (store: TerminalStore) =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (isOpening(store.get())) return;
      stop();
      resolve();
    };
    const stop = store.subscribe(look);
    look();
  });

const readHistory = ({ surface, convId = "" }: ConciergeThread, options: ChatHistoryOptions) =>
  loadChatHistory(API_BASE_URL, getStoredToken(), surface, convId, options);

const threadOf = (store: TerminalStore, threadId: string) => store.get().threads.find(({ id }) => id === threadId);

const isShown = (store: TerminalStore, threadId: string) =>
  store.get().view === "concierge" && currentThread(store.get())?.id === threadId;

const tellFailure = (store: TerminalStore, threadId: string) => {
  if (isShown(store, threadId)) changeConcierge(store, { notice: HISTORY_FAILED });
};

/** Where there is nothing to read, the home board stands; beside the composer it says why. */
function showHomeInstead(store: TerminalStore, threadId: string): void {
  const isEmpty = store.messagesOf(threadId).ids().length === 0;
  if (isEmpty && isShown(store, threadId)) changeConcierge(store, { home: true });
}

/** A page's messages that the thread doesn't have yet. A card that was brought again stands below the newest reply. */
function newMessages(store: TerminalStore, messages: ThreadMessages, page: ChatHistoryPage): ChatMessage[] {
  const shown = new Set(
    messages.all().flatMap(({ inlineCards = [] }) => inlineCards.map(({ dedup_key }) => dedup_key)),
  );
  const isFirst = ({ dedup_key }: InlineCard) => {
    const isNew = !dedup_key || !shown.has(dedup_key);
    shown.add(dedup_key);
    return isNew;
  };
  const ownName = store.get().member?.name;
  // Replies whose question the next page has come with it: until then nobody knows whom they answer.
  const begin = page.hasMore ? page.messages.findIndex(({ id, who, text }) => id && who === "user" && text) : 0;
  return page.messages
    .flatMap((stored, at) =>
      at < begin || !stored.text || messages.find(stored.id)
        ? []
        : readStoredMessage(stored, page.messages[at - 1], ownName),
    )
    .reverse()
    .map(({ inlineCards, ...message }) =>
      inlineCards ? { ...message, inlineCards: inlineCards.filter(isFirst) } : message,
    )
    .reverse();
}

/** Binds a thread; null when the House can't open it, or the member is elsewhere by then. */
async function bindShownThread(store: TerminalStore, thread: ConciergeThread): Promise<ChatHistoryPage | null> {
  let page: ChatHistoryPage | null;
  // Another choice may come first, and this thread be back on screen by then.
  do page = await bindConciergeThread(store, thread);
  while (!page && isShown(store, thread.id) && !threadOf(store, thread.id)?.convError);
  return page;
}

/** The newest messages of a thread; null when the House can't open it. */
async function readNewest(store: TerminalStore, thread: ConciergeThread): Promise<ChatHistoryPage | null> {
  if (!thread.convId) return bindShownThread(store, thread);
  try {
    return await readHistory(thread, { limit: FIRST_PAGE });
  } catch {
    // The House has this conversation no more.
    changeThread(store, thread.id, { convError: true });
    return null;
  }
}

/** The member is back in a thread that was read before, which the House learns by being asked for it. */
async function returnToThread(store: TerminalStore, thread: ConciergeThread): Promise<void> {
  settleHome(store);
  await readHistory(thread, { limit: 1 }).catch(() => {});
  await addOlderMessages(store, thread.id);
}

/** Says below the last messages what has happened since. */
async function addBriefing(store: TerminalStore, { id, surface }: ConciergeThread): Promise<void> {
  if (isCorporate(surface)) return;
  // The conversation is drawn first.
  await whenIdle();
  const news = await fetchBriefing(API_BASE_URL, getStoredToken());
  // Below a reply that is under way it would be out of place.
  if (news && store.get().concierge.running?.threadId !== id) {
    store.messagesOf(id).append({ who: "agent", text: `${BRIEFING_MARK} — ${news}` });
  }
}

/** Brings the conversation on screen in: it is bound to the House's, and what the House keeps of it is read once. */
export async function openThread(store: TerminalStore, threadId: string): Promise<void> {
  const thread = threadOf(store, threadId);
  if (!thread || thread.convPending || thread.convError || thread.history === "reading") return;
  if (thread.convId && (thread.history === "read" || thread.history === "growing"))
    return returnToThread(store, thread);

  changeThread(store, threadId, { history: "reading" });
  await storeMissedReplies();
  const page = await readNewest(store, thread);
  if (!page || page.cancelled) {
    changeThread(store, threadId, { history: undefined });
    // The member went elsewhere and is back already.
    if (page && isShown(store, threadId)) await openThread(store, threadId);
    else if (threadOf(store, threadId)?.convError) showHomeInstead(store, threadId);
    return;
  }
  if (page.failed) {
    changeThread(store, threadId, { history: "failed" });
    tellFailure(store, threadId);
    showHomeInstead(store, threadId);
    return;
  }

  // A twin may have brought the messages along.
  const isNew = threadOf(store, threadId)?.history === "reading";
  if (isNew) {
    const messages = store.messagesOf(threadId);
    const stored = newMessages(store, messages, page);
    messages.prepend(stored);
    // Some may have come while it couldn't be read.
    takeStoredCards(
      messages.all().flatMap(({ inlineCards = [] }) => inlineCards),
      page.convId ?? "",
      !page.hasMore,
    );
    changeThread(store, threadId, { history: page.hasMore ? "growing" : "read" });
  }
  if (!isShown(store, threadId)) return;
  if ([STILL_OPENING, HISTORY_FAILED].includes(store.get().concierge.notice)) changeConcierge(store, { notice: "" });
  greet(store, threadId);
  settleHome(store);
  void addOlderMessages(store, threadId);
  if (isNew) await addBriefing(store, thread);
}

const growing = new WeakSet<object>();

/** Reads the older part of a long conversation, as long as it is on screen. */
async function addOlderMessages(store: TerminalStore, threadId: string): Promise<void> {
  const messages = store.messagesOf(threadId);
  const thread = threadOf(store, threadId);
  if (!thread || growing.has(messages)) return;
  growing.add(messages);
  let before = messages.all().find(({ id }) => id)?.id;
  try {
    while (threadOf(store, threadId)?.history === "growing" && isShown(store, threadId)) {
      const page = await readHistory(thread, { before, limit: OLDER_PAGE, select: false });
      // The member chose another conversation meanwhile, which may not have opened.
      if (page.cancelled) continue;
      if (page.failed) return tellFailure(store, threadId);
      const older = newMessages(store, messages, page);
      // A page may have nothing to show, and others before it.
      before = older.find(({ id }) => id)?.id ?? page.messages[0]?.id;
      while (older.length > 0) {
        await whenIdle();
        messages.prepend(older.splice(-SLICE));
      }
      if (!page.hasMore || !before) changeThread(store, threadId, { history: "read" });
    }
  } catch {
    // A conversation that is gone by now has no older messages.
    changeThread(store, threadId, { history: "read" });
  } finally {
    growing.delete(messages);
  }
}

/** Shows a conversation that the member chooses; one that couldn't be read is tried again, also when it is on screen. */
export function chooseThread(store: TerminalStore, threadId: string): void {
  const shown = currentThread(store.get());
  const isFailed = shown?.id === threadId && shown.history === "failed";
  selectThread(store, threadId);
  changeConcierge(store, { home: false });
  if (isFailed) void openThread(store, threadId);
}

/** Another try for a conversation that couldn't be opened or read, once the session is there again. */
export async function retryThread(store: TerminalStore): Promise<void> {
  const thread = currentThread(store.get());
  if (!thread) return;
  if (thread.convError) await reopenThread(store, thread);
  if (thread.convError || threadOf(store, thread.id)?.history !== "read") await openThread(store, thread.id);
}
