/*
 * Checks which conversation a tab takes for its current one when answers come late, out of order
 * or not at all. The stubbed fetch parks each request in `underWay` in the order of sending, and a
 * test answers it by its position, so both the order of calls and the order of answers are part of
 * what is tested. Outcomes are read from the returned pages and from `remembered`, which lists the
 * threads to see which id goes along. Parked requests are never taken out within a test, so
 * positions count from its start.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadChatHistory } from "./chatHistory";
import { listChatThreads, newChatThread, openStartingThread, resolveCurrentThread } from "./chatThreads";
import { logChatExchange } from "./chatTurns";

const API = "https://house.example/api";
const SURFACE = "client-concierge";

/** Requests on their way, each answered when the test says so. */
const underWay: { path: string; answer: (body: unknown, status?: number) => void }[] = [];
let token = "";
let members = 0;

beforeEach(() => {
  // Every member has slots of their own.
  members += 1;
  token = `token-${members}`;
  // Emptied in place, because the stub and the helpers share this one array.
  underWay.length = 0;
  sessionStorage.clear();
  vi.stubGlobal("fetch", (address: string) => {
    return new Promise<Response>((resolve) => {
      underWay.push({
        path: address.slice(API.length),
        answer: (body, status = 200) => resolve(Response.json(body, { status })),
      });
    });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * Positions count from one. Waiting is needed because some callers first await the slot before
 * they fetch, so the request may not be there yet when the call returns.
 */
const request = (count = 1) => vi.waitUntil(() => underWay[count - 1]);
const open = (convId: string, options = {}) => loadChatHistory(API, token, SURFACE, convId, options);
const page = (convId: string) => ({ conv_id: convId, has_more: false, messages: [] });

/** What the tab takes for the current conversation, as it tells the House. */
async function remembered(): Promise<string | null> {
  // Counted before listing, so that this is the position of the list's own request, even when
  // earlier ones are still unanswered.
  const count = underWay.length + 1;
  const list = listChatThreads(API, token, SURFACE);
  const { path, answer } = await request(count);
  answer({ threads: [] });
  await list;
  // Null when the request names no conversation, which is how a tab without a choice shows.
  return new URLSearchParams(path.split("?")[1]).get("current_id");
}

test("the conversation chosen last stays, however late the first one's history comes", async () => {
  const first = open("c1");
  const second = open("c2");
  // Answered in reverse: c2 is settled before c1 has come back, so c1's page arrives for a choice
  // that no longer counts.
  (await request(2)).answer(page("c2"));
  expect(await second).toMatchObject({ convId: "c2", failed: false });
  (await request(1)).answer(page("c1"));
  expect(await first).toEqual({ convId: "c1", messages: [], hasMore: false, failed: false, cancelled: true });
  expect(await remembered()).toBe("c2");
});

test("reading older messages or another conversation on the side selects nothing", async () => {
  const chosen = open("c1");
  (await request(1)).answer(page("c1"));
  await chosen;
  // Neither c9 nor c8 is the chosen c1, so if either read moved the selection, the last check
  // would find its id.
  const older = open("c9", { before: "m4", limit: 30 });
  const aside = open("c8", { select: false });
  const { path, answer } = await request(2);
  expect(path).toBe("/workspace/chat-history?surface=client-concierge&conv_id=c9&before=m4&limit=30");
  answer({
    conv_id: "c9",
    has_more: true,
    messages: [{ id: "m2", who: "house", text: "Good morning." }],
  });
  (await request(3)).answer(page("c8"));
  expect(await older).toMatchObject({ convId: "c9", hasMore: true, messages: [{ id: "m2", text: "Good morning." }] });
  expect(await aside).toMatchObject({ convId: "c8", failed: false });
  expect(await remembered()).toBe("c1");
});

test("a conversation that is gone is reported; one that can't be read says so", async () => {
  const gone = open("c1");
  (await request(1)).answer({}, 404);
  await expect(gone).rejects.toMatchObject({
    status: 404,
    message: "chat memory /workspace/chat-history?surface=client-concierge&conv_id=c1 failed (404)",
  });
  // Unlike the 404, a 502 doesn't reject but gives an empty page marked as failed. Neither of the
  // two leaves a conversation behind as the current one.
  const broken = open("c2");
  (await request(2)).answer({}, 502);
  expect(await broken).toEqual({ convId: "c2", messages: [], hasMore: false, failed: true });
  expect(await remembered()).toBeNull();
});

test("the tab remembers its conversation across a reload, under a name that hides the session", async () => {
  // What an earlier page of this tab kept: the SHA-256 of the API base, the session and the surface.
  token = "token-kept";
  // Written out instead of computed: if the name were derived differently, tabs would no longer
  // find what they had stored, and this test would fail.
  const name = "zorv-chat-thread:32d44355038c7e1e60d33345fb0a2cdfedf8c4874052a383c6de335811d0a29b";
  sessionStorage.setItem(name, "c1");
  const current = resolveCurrentThread(API, token, SURFACE);
  const asked = await request();
  expect(asked.path).toBe("/workspace/chat-threads/current?surface=client-concierge&current_id=c1");
  asked.answer({ conv_id: "c2" });
  expect(await current).toBe("c2");
  // One entry under the same name: the House's answer c2 has replaced c1 and not been stored
  // beside it.
  expect({ ...sessionStorage }).toEqual({ [name]: "c2" });

  const none = resolveCurrentThread(API, token, SURFACE);
  (await request(2)).answer({ conv_id: null });
  expect(await none).toBeNull();
  // No current conversation means no entry at all, not an entry with an empty value.
  expect(sessionStorage).toHaveLength(0);
});

test("a House that numbers its conversations and messages is understood, also where it doesn't repeat which one was asked for", async () => {
  const created = newChatThread(API, token, SURFACE);
  (await request(1)).answer({ id: 7 });
  expect(await created).toBe("7");
  const list = listChatThreads(API, token, SURFACE);
  (await request(2)).answer({ threads: [{ id: 7 }] });
  expect(await list).toMatchObject([{ id: "7" }]);

  // The slot now holds "7", so the history of 7 and the lookup go out as requests 3 and 4. The
  // history's answer names no conversation and counts as the one asked for. The lookup's number 7
  // has to become "7", or the strict comparison of the two would fail and cause a fifth request.
  const begun = openStartingThread(API, token, SURFACE);
  await request(4);
  for (const { path, answer } of underWay.slice(2)) {
    answer(path.includes("/current") ? { conv_id: 7 } : { messages: [{ id: 12, who: "user", text: "Hello" }] });
  }
  expect(await begun).toMatchObject({ convId: "7", messages: [{ id: "12" }] });
  expect(underWay).toHaveLength(4);
});

test("a selection that lands while the House looks up the current conversation wins", async () => {
  const chosen = open("c2");
  const looking = resolveCurrentThread(API, token, SURFACE);
  (await request(1)).answer(page("c2"));
  await chosen;
  // By now c2 has been committed, so the slot's id is no longer the one the lookup set out with.
  // It gives back c2 and drops the House's c1.
  (await request(2)).answer({ conv_id: "c1" });
  expect(await looking).toBe("c2");
  expect(await remembered()).toBe("c2");
});

test("a selection still under way leaves the current conversation open", async () => {
  const looking = resolveCurrentThread(API, token, SURFACE);
  const asked = await request(1);
  // Chosen after the lookup has asked and before it is answered. The lookup then finds a newer
  // version with a selection pending and answers null, since c1 is outdated and c2 hasn't landed.
  const chosen = open("c2");
  asked.answer({ conv_id: "c1" });
  expect(await looking).toBeNull();
  (await request(2)).answer(page("c2"));
  await chosen;
  expect(await remembered()).toBe("c2");
});

test("a new conversation that the member left before it opened can still be bound", async () => {
  const created = newChatThread(API, token, SURFACE);
  const chosen = open("c2");
  // The creation posts without waiting for the slot, so it is request 1. The House did open c5,
  // but the choice of c2 has raised the version since, so c5 is handed over in the error instead
  // of being selected.
  (await request(1)).answer({ id: "c5" });
  await expect(created).rejects.toMatchObject({
    message: "chat creation superseded by selection",
    cancelled: true,
    convId: "c5",
  });
  (await request(2)).answer(page("c2"));
  await chosen;
  expect(await remembered()).toBe("c2");
});

test("nothing is written to the old conversation while a new one is opened, or failed to open", async () => {
  const chosen = open("c1");
  (await request(1)).answer(page("c1"));
  await chosen;
  // Names no conversation, so the slot decides where the exchange would go.
  const log = () => logChatExchange(API, token, SURFACE, "Hello", "Good morning.");

  const created = newChatThread(API, token, SURFACE);
  // The slot is blocked as soon as the creation is called, so the log gives up without a request.
  // That is why the creation is still request 2.
  expect(await log()).toBe(false);
  // An answer without an id counts as a failure. It doesn't lift the block, so the next log is
  // refused as well instead of going to c1.
  (await request(2)).answer({});
  await expect(created).rejects.toThrow("the House could not open a new chat");
  expect(await log()).toBe(false);

  const again = newChatThread(API, token, SURFACE);
  // Committing c2 opens the slot again. The log that follows is request 4, which also shows that
  // the two refused ones sent nothing.
  (await request(3)).answer({ id: "c2" });
  expect(await again).toBe("c2");
  const logged = log();
  (await request(4)).answer({});
  expect(await logged).toBe(true);
});

test("an older page that arrives while another conversation opens doesn't let the old one be written to", async () => {
  const chosen = open("c2");
  const older = open("c1", { before: "m4" });
  (await request(2)).answer(page("c1"));
  await older;
  // The page of c1 has arrived, but c2 is still pending, and that alone has to keep the log from
  // being written.
  expect(await logChatExchange(API, token, SURFACE, "Hello", "Good morning.")).toBe(false);
  (await request(1)).answer(page("c2"));
  await chosen;
});

test("a surface begins with its current conversation, whose messages are asked for before the House has named it", async () => {
  const begin = () => openStartingThread(API, token, SURFACE);
  const messages = (text: string) => ({ messages: [{ id: "m1", who: "user", text }] });
  /** Answers both questions, in either order. */
  const answer = async (from: number, current: string | null, page: object, status?: number) => {
    await request(from + 1);
    for (const { path, answer } of underWay.slice(from - 1)) {
      if (path.includes("/current")) answer({ conv_id: current });
      else answer(page, status);
    }
  };
  const none = begin();
  await answer(1, null, {});
  expect(await none).toEqual({ convId: null, messages: [], hasMore: false, failed: false });

  // The tab remembers nothing yet, so the history was asked for without an id. The House's page
  // names c1, as does the lookup, so it is used as it is and the count stays at four.
  const current = begin();
  await answer(3, "c1", { conv_id: "c1", ...messages("Hello") });
  expect(await current).toMatchObject({ convId: "c1", messages: [{ text: "Hello" }] });
  expect(underWay).toHaveLength(4);

  // The one that the tab remembers is gone.
  const other = begin();
  // The guess at c1 fails with 404, which is swallowed until the lookup has named c2. Only then is
  // the right history read, as request 7.
  await answer(5, "c2", {}, 404);
  expect((await request(7)).path).toContain("conv_id=c2");
  (await request(7)).answer({ conv_id: "c2", ...messages("Good evening") });
  expect(await other).toMatchObject({ convId: "c2", messages: [{ text: "Good evening" }] });
});

test("a surface doesn't begin once another conversation is chosen", async () => {
  const late = openStartingThread(API, token, SURFACE);
  await request(2);
  const chosen = open("c2");
  // Only the two requests of the start are answered; c2's own stays open. The failed lookup would
  // normally reject, but as the version has changed meanwhile, the result is a cancelled page.
  for (const { answer } of underWay.slice(0, 2)) answer({}, 500);
  expect(await late).toMatchObject({ cancelled: true });
  (await request(3)).answer(page("c2"));
  await chosen;
});
