import { type ChatHistoryPage, loadChatHistory } from "../../chat/memory/chatHistory";
import type { ChatThread } from "../../chat/memory/chatMessage";
import { listChatThreads, newChatThread, SupersededChatError, startingThread } from "../../chat/memory/chatThreads";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import { corporateGreeting } from "../../corporate/conversation/corporateGreeting";
import { houseRecords } from "../../session/loading/houseRecords";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { freshId } from "./ledger";
import type { ConciergeThread } from "./terminalRecords";
import { changeThread, isCorporate, surfaceOf, type TerminalStore } from "./terminalStore";

/** How a conversation about property begins. */
export const REAL_ESTATE_GREETING =
  "The House is listening. Describe what you wish to acquire — the asset, your budget, your timeline — and we will handle everything from there.";

const SURFACES: readonly AiSurface[] = ["client-concierge", "client-corporate-concierge"];

const firstThreadId = (surface: AiSurface, clientId: string) =>
  `${isCorporate(surface) ? "TH-GC-" : "TH-G-"}${clientId}`;

/** The id that the thread of a stored conversation has after every reload. */
export const adoptedThreadId = (surface: AiSurface, clientId: string, convId: string) =>
  `${firstThreadId(surface, clientId)}-${convId}`;

type NewThread = Partial<ConciergeThread> & Pick<ConciergeThread, "id" | "clientId" | "surface">;

const generalThread = (thread: NewThread): ConciergeThread => ({
  kind: "general",
  unread: 0,
  title: null,
  createdTs: Date.now(),
  ...thread,
});

const addThread = (store: TerminalStore, thread: NewThread) =>
  store.change(({ threads }) => ({ threads: [...threads, generalThread(thread)] }));

/** Every client has a conversation with each of the House's two concierges. */
export function ensureGeneralThreads(store: TerminalStore, clientId: string): void {
  for (const surface of SURFACES) {
    const exists = store
      .get()
      .threads.some(
        (thread) => thread.kind === "general" && thread.clientId === clientId && thread.surface === surface,
      );
    if (!exists) addThread(store, { id: firstThreadId(surface, clientId), clientId, surface });
  }
}

const UNTITLED = "New conversation";

type StoredThread = Pick<ChatThread, "id" | "title" | "last_ts">;

/** Makes the threads of stored conversations that the terminal hasn't met yet. Of ten years' work there are thousands. */
function takeIn(store: TerminalStore, surface: AiSurface, stored: readonly StoredThread[]): void {
  const titles = new Map(stored.map(({ id, title }) => [id, title === UNTITLED ? null : title]));
  store.change(({ threads, seat }) => {
    const clientId = seat?.clientId ?? "";
    const known = new Set(threads.map(({ convId }) => convId));
    const named = threads.map((thread) => {
      const title = !thread.title && titles.get(thread.convId ?? "");
      return title ? { ...thread, title } : thread;
    });
    const added = stored
      .filter(({ id }) => !known.has(id))
      .map(({ id, last_ts }) =>
        generalThread({
          id: adoptedThreadId(surface, clientId, id),
          clientId,
          surface,
          title: titles.get(id),
          convId: id,
          createdTs: Date.parse(last_ts) || Date.now(),
        }),
      );
    return { threads: [...named, ...added] };
  });
}

/** The thread of a stored conversation, which is made when the terminal hasn't met it yet. */
export function adoptThread(store: TerminalStore, surface: AiSurface, stored: StoredThread): string {
  takeIn(store, surface, [stored]);
  return store.get().threads.find(({ convId }) => convId === stored.id)?.id ?? "";
}

/** Whether a conversation about property was archived, here or on another device. */
export const archivedThread = houseRecords((convId) =>
  loadChatHistory(API_BASE_URL, getStoredToken(), "client-concierge", convId, { limit: 1, select: false }).then(
    () => false,
    () => true,
  ),
);

/** An archived conversation is here no more: nobody takes it up again. */
export function forgetThread(store: TerminalStore, convId: string): void {
  archivedThread.change(convId, () => true);
  store.change(({ threads }) => ({ threads: threads.filter((thread) => thread.convId !== convId) }));
}

/** Brings the client's stored conversations in. */
export async function adoptStoredThreads(store: TerminalStore): Promise<void> {
  const clientId = store.get().seat?.clientId;
  await Promise.all(
    SURFACES.map(async (surface) => {
      const stored = await listChatThreads(API_BASE_URL, getStoredToken(), surface);
      if (stored.length === 0 || store.get().seat?.clientId !== clientId) return;
      takeIn(store, surface, stored);
    }),
  );
}

/** An adopted thread of the same conversation gives this one its messages and its name, and goes. */
function mergeTwin(store: TerminalStore, threadId: string, convId: string): void {
  const twin = store.get().threads.find((thread) => thread.convId === convId && thread.id !== threadId);
  if (!twin) return;
  const isRead = twin.history === "read" || twin.history === "growing";
  store.messagesOf(threadId).prepend(store.messagesOf(twin.id).all());
  store.change(({ threads, selected }) => ({
    threads: threads
      .filter(({ id }) => id !== twin.id)
      .map((thread) =>
        thread.id === threadId
          ? { ...thread, title: thread.title || twin.title, ...(isRead && { history: twin.history }) }
          : thread,
      ),
    selected: Object.fromEntries(Object.entries(selected).map(([key, id]) => [key, id === twin.id ? threadId : id])),
  }));
}

/** From here on the thread is that of this conversation, which the list of stored ones may have brought in already. */
export function bindThread(store: TerminalStore, threadId: string, convId: string): void {
  mergeTwin(store, threadId, convId);
  changeThread(store, threadId, { convId, convPending: false, convError: false });
}

/**
 * Binds a thread to the conversation that its surface is at, and answers the conversation's newest messages; null when
 * that failed, or when another choice came first.
 */
export async function bindConciergeThread(
  store: TerminalStore,
  { id: threadId, surface }: Pick<ConciergeThread, "id" | "surface">,
): Promise<ChatHistoryPage | null> {
  try {
    const page = await startingThread.ask(getStoredToken(), surface);
    if (page.cancelled) return null;
    if (!page.convId) throw new Error("The House names no conversation.");
    bindThread(store, threadId, page.convId);
    return page;
  } catch {
    changeThread(store, threadId, { convError: true });
    return null;
  }
}

/** Opens a thread's conversation with the House. */
async function openAtHouse(store: TerminalStore, threadId: string, surface: AiSurface): Promise<void> {
  changeThread(store, threadId, { convPending: true, convError: false });
  try {
    const convId = await newChatThread(API_BASE_URL, getStoredToken(), surface).catch((failure: unknown) => {
      // Another one was chosen meanwhile; this one is there all the same.
      if (failure instanceof SupersededChatError && failure.convId) return failure.convId;
      throw failure;
    });
    bindThread(store, threadId, convId);
  } catch {
    changeThread(store, threadId, { convPending: false, convError: true });
  }
}

/** Begins a conversation. Its thread is there at once; the House opens it meanwhile. */
export function newConciergeThread(
  store: TerminalStore,
  clientId: string,
  surface: AiSurface = surfaceOf(store.get()),
): string {
  const id = `${firstThreadId(surface, clientId)}-${freshId(4)}`;
  addThread(store, { id, clientId, surface, convPending: true, history: "read" });
  const { member } = store.get();
  const greeting = isCorporate(surface)
    ? corporateGreeting({ role: "client", name: member?.ref === clientId ? member.name : "" })
    : REAL_ESTATE_GREETING;
  store.messagesOf(id).append({ who: "agent", text: greeting });
  void openAtHouse(store, id, surface);
  return id;
}

/** Whether a conversation is there in which nothing has happened yet. */
export const isUnused = (store: TerminalStore, { id, convError, history }: ConciergeThread): boolean =>
  !convError &&
  history === "read" &&
  store
    .messagesOf(id)
    .all()
    .every(({ who, card, inlineCards }) => who === "agent" && !card && !inlineCards?.length);

/** Another try for a thread that the House couldn't open, such as after a new sign-in. */
export async function reopenThread(store: TerminalStore, { id, clientId, surface }: ConciergeThread): Promise<void> {
  if (id === firstThreadId(surface, clientId)) changeThread(store, id, { convError: false });
  else await openAtHouse(store, id, surface);
}
