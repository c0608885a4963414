import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadChatHistory } from "../../chat/memory/chatHistory";
import { getStoredToken, storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { adoptStoredThreads, bindConciergeThread, ensureGeneralThreads, newConciergeThread } from "./conciergeThreads";
import { changeThread, createTerminalStore, selectThread } from "./terminalStore";

const CLIENT = "CL-7";
/**
 * The id that `ensureGeneralThreads` gives the property desk's thread, here `TH-G-CL-7`. An
 * adopted thread adds its conversation's id to that, as in `TH-G-CL-7-c2`.
 */
const FIRST = `TH-G-${CLIENT}`;
const threadsPath = "/workspace/chat-threads?surface=client-concierge";
const currentPath = "GET /workspace/chat-threads/current?surface=client-concierge";
const historyOf = (convId: string) => `GET /workspace/chat-history?surface=client-concierge&conv_id=${convId}`;

let sessions = 0;
beforeEach(() => {
  // Each session has conversations of its own.
  sessions += 1;
  storeToken(`token-${sessions}`);
});
afterEach(() => void vi.unstubAllGlobals());

function openStore() {
  const store = createTerminalStore({ seat: { role: "client", clientId: CLIENT } });
  ensureGeneralThreads(store, CLIENT);
  // Reads the store anew at each call, so a test sees the threads as they stand after its latest
  // step.
  const own = () => store.get().threads.filter(({ clientId }) => clientId === CLIENT);
  const thread = (threadId: string) => own().find(({ id }) => id === threadId);
  const textsIn = (threadId: string) =>
    store
      .messagesOf(threadId)
      .all()
      .map(({ text }) => text);
  return { store, own, thread, textsIn };
}

test("stored conversations come in once, and one that can't be listed costs the other desk nothing", async () => {
  const { store, own } = openStore();
  standInHouse({
    [`GET ${threadsPath}`]: {
      threads: [
        { id: "c1", title: "New conversation", last_ts: "soon" },
        { id: "c2", title: "A villa", last_ts: "2026-12-01T10:00:00Z" },
        { id: "c3", title: "Bound already" },
      ],
    },
    "GET /workspace/chat-threads?surface=client-corporate-concierge": refused(503, "Not now."),
  });
  // Done before the subscription, so this change isn't counted. It makes c3 known when the list
  // arrives, and its thread then takes only the title.
  changeThread(store, FIRST, { convId: "c3" });
  const changed = vi.fn();
  const stop = store.subscribe(changed);
  await adoptStoredThreads(store);
  stop();
  // Of ten years' work there are thousands, and each change draws the terminal.
  expect(changed).toHaveBeenCalledOnce();
  // The second round finds the three ids known and adds nothing. `toMatchObject` also compares an
  // array's length, so a duplicate thread would fail below.
  await adoptStoredThreads(store);
  expect(own()).toMatchObject([
    { id: FIRST, convId: "c3", title: "Bound already" },
    { id: `TH-GC-${CLIENT}`, surface: "client-corporate-concierge" },
    { id: `${FIRST}-c1`, convId: "c1", title: null, createdTs: expect.any(Number) },
    { id: `${FIRST}-c2`, convId: "c2", title: "A villa", createdTs: Date.UTC(2026, 11, 1, 10) },
  ]);
  // "soon" can't be parsed as a date, so c1 gets the present time. If the thread were missing, the
  // 0 would put the difference far beyond a minute.
  expect(Date.now() - (own()[2]?.createdTs ?? 0)).toBeLessThan(60_000);
});

test("a thread that is bound to an adopted conversation takes its messages, its name and its place on screen", async () => {
  const { store, own, thread, textsIn } = openStore();
  const twin = `${FIRST}-c2`;
  standInHouse({
    [`GET ${threadsPath}`]: { threads: [{ id: "c2", title: "A villa" }] },
    [currentPath]: { conv_id: "c2" },
    [historyOf("c2")]: { conv_id: "c2", messages: [] },
  });
  await adoptStoredThreads(store);
  store.messagesOf(twin).append({ who: "client", text: "By the sea" });
  selectThread(store, twin);
  changeThread(store, twin, { history: "read" });
  // The member has switched to the other desk by then.
  store.change(() => ({ houseMode: "corporate" }));
  // Binding goes by the surface passed in, not by the mode, so the switch to the corporate desk
  // doesn't matter here.
  expect(await bindConciergeThread(store, { id: FIRST, surface: "client-concierge" })).toMatchObject({ convId: "c2" });
  expect(own().map(({ id }) => id)).toEqual([FIRST, `TH-GC-${CLIENT}`]);
  expect(thread(FIRST)).toMatchObject({ convId: "c2", title: "A villa", convPending: false, convError: false });
  expect(textsIn(FIRST)).toEqual(["By the sea"]);
  expect(thread(FIRST)?.history).toBe("read");
  // The selection named the twin, which the merge removes, so it has to be pointed at the thread
  // that stays.
  expect(store.get().selected).toEqual({ [CLIENT]: FIRST });
});

test("without a conversation at the House the thread is marked as failed", async () => {
  const { store, thread } = openStore();
  // An answer without an id makes `bindConciergeThread` throw inside its own `try`, so it ends the
  // same way as a failed request.
  standInHouse({ [currentPath]: { conv_id: null } });
  expect(await bindConciergeThread(store, { id: FIRST, surface: "client-concierge" })).toBeNull();
  expect(thread(FIRST)).toMatchObject({ convError: true });
});

test("a new conversation is there at once and keeps the House's id, also when another is chosen meanwhile", async () => {
  const { store, own, thread, textsIn } = openStore();
  const created = heldAnswer();
  let stored: object[] = [];
  standInHouse({
    "POST /workspace/chat-threads": created.answer,
    [`GET ${threadsPath}`]: () => ({ threads: stored }),
    [historyOf("c1")]: { conv_id: "c1", messages: [] },
  });
  const id = newConciergeThread(store, CLIENT);
  expect(thread(id)).toMatchObject({ convPending: true, title: null });
  expect(textsIn(id)).toEqual([expect.stringMatching(/^The House is listening/)]);

  // Chooses c1 while the request for the new conversation is still held. The new thread must get
  // its own id, c9, all the same.
  await loadChatHistory(API_BASE_URL, getStoredToken(), "client-concierge", "c1");
  // The House lists it before it has answered.
  stored = [{ id: "c9", title: "New conversation" }];
  // Makes a second thread for c9, since the new one has no `convId` yet. Binding then merges the
  // two, which the length of 1 below proves.
  await adoptStoredThreads(store);
  created.give({ id: "c9" });
  await vi.waitFor(() => expect(thread(id)).toMatchObject({ convId: "c9", convPending: false }));
  expect(thread(id)?.convError).toBeFalsy();
  expect(own().filter(({ convId }) => convId === "c9")).toHaveLength(1);
  expect(thread(id)?.history).toBe("read");
});

test("a conversation that the House doesn't open is marked as failed", async () => {
  const { store, thread } = openStore();
  standInHouse({ "POST /workspace/chat-threads": refused(503, "Not now.") });
  const id = newConciergeThread(store, CLIENT);
  // `newConciergeThread` doesn't wait for the House, so the failure shows in the store only some
  // time after it has returned.
  await vi.waitFor(() => expect(thread(id)).toMatchObject({ convError: true, convPending: false }));
});
