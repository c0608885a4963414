/*
 * Opens conversations in a terminal store against prepared House answers and checks which
 * messages, cards and drafts come of it. A test lays out the answers by route, shows a thread, and
 * reads its messages back from the store. Older pages are fetched after the opening has gone on,
 * so tests that need them wait until the thread's history is "read". Cards also reach the mandate
 * drafts, which is why some tests look at the draft store as well as at the thread.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as browser } from "vitest/browser";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { getMandateDraft, mandateDedupKey } from "../../../mandates/drafts/mandateDraftStore";
import { offerMandateCard } from "../../../mandates/drafts/offerMandateCard";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { type MemberProfile, storeToken } from "../../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { adoptThread, REAL_ESTATE_GREETING } from "../../state/conciergeThreads";
import { createTerminalStore, selectThread } from "../../state/terminalStore";
import { isOpening, openThread } from "./threadHistory";

/**
 * The route has to match the request to the letter, limit included: 60 is asked for the newest
 * page and 500 for older ones.
 */
const historyOf = (convId: string, limit = 60) =>
  `GET /workspace/chat-history?surface=client-concierge&conv_id=${convId}&limit=${limit}`;

/**
 * The tests use the conversation ids "c1" and "c2" over and over, so the count gives each test
 * another token: token-1, then token-2.
 */
let sessions = 0;
beforeEach(() => {
  // Each session has conversations of its own.
  sessions += 1;
  storeToken(`token-${sessions}`);
});
afterEach(() => {
  vi.unstubAllGlobals();
  clearAllClientSessionCaches();
});

function openStore(...convIds: string[]) {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-8" } });
  const threads = convIds.map((id) => adoptThread(store, "client-concierge", { id, title: "", last_ts: "" }));
  // The thread is selected before it is opened, because a thread that isn't on screen gets no
  // notice, greeting or older pages. The promise covers the newest page, not the older ones.
  const show = (threadId = "") => {
    selectThread(store, threadId);
    return openThread(store, threadId);
  };
  const messagesIn = (threadId = "") => store.messagesOf(threadId).all();
  return { store, threads, show, messagesIn };
}

const page = (convId: string, ...messages: object[]) => ({ conv_id: convId, messages });

test("a history that is read late comes before what was written meanwhile, which it doesn't repeat", async () => {
  const { threads, show, messagesIn, store } = openStore("c1");
  const [thread = ""] = threads;
  standInHouse({ [historyOf("c1")]: refused(503, "Later.") });
  await show(thread);
  expect(store.get().concierge.notice).toMatch(/^Your history could not be read/);
  // The member begins a sale while the history is still unread, so this card exists before any
  // stored one is known.
  const card = offerMandateCard({ type: "disposal", thread: { convId: "c1" }, clientId: "CL-8", rows: [] });
  const own = store.messagesOf(thread).append({ who: "client", text: "New", inlineCards: [card] });
  // With the House's id on it, the member's message is recognised when the page below brings "m2"
  // again.
  store.messagesOf(thread).patch(own.localId, { id: "m2" });

  const earlier = buildMandateCard({ mandateType: "disposal", dedupKey: "client.disposals.submit::c1::1" });
  const old = { id: "m1", text: "Old", context: { inline_cards: [earlier] } };
  standInHouse({
    [historyOf("c1")]: page("c1", { id: "m0", who: "user", text: "Oldest" }, old, { id: "m2", text: "New" }),
  });
  // The failed read left the history "failed", which openThread doesn't take for read, so showing
  // the thread again asks for the newest page once more.
  await show(thread);
  expect(messagesIn(thread).map(({ text }) => text)).toEqual(["Oldest", "Old", "New"]);
  // The older card from the history has a key of its own, and it must not displace the sale that
  // the member has just begun.
  expect(mandateDedupKey("disposal", "c1")).toBe(card.dedup_key);
  expect(store.get().concierge.notice).toBe("");
});

test("a conversation opens although the member was elsewhere while it was read", async () => {
  const { threads, show, messagesIn, store } = openStore("c1", "c2");
  const [first, second] = threads;
  const slow = heldAnswer();
  const answers = { [historyOf("c1")]: slow.answer, [historyOf("c2")]: page("c2") };
  standInHouse(answers);
  const reading = show(first);
  await show(second);
  // While the history is "reading", openThread returns at once instead of asking twice. A read
  // that comes back cancelled opens the thread again by itself if it is on screen by then.
  void show(first);
  slow.give(page("c1", { id: "m1", who: "user", text: "Here" }));
  await reading;
  // The messages may come from the call that nobody awaited, so the first promise alone doesn't
  // prove that they are there.
  await vi.waitFor(() => expect(messagesIn(first).map(({ text }) => text)).toEqual(["Here"]));
  expect(isOpening(store.get())).toBe(false);
});

test("a conversation without a word opens with the House's greeting, but for a phone's", async () => {
  const { threads, show, messagesIn } = openStore("c1", "c2");
  standInHouse({ [historyOf("c1")]: page("c1"), [historyOf("c2")]: page("c2") });
  // The width is set before the thread is shown, since the greeting is decided during the opening.
  await browser.viewport(1100, 800);
  await show(threads[0]);
  expect(messagesIn(threads[0]).map(({ text }) => text)).toEqual([REAL_ESTATE_GREETING]);
  await browser.viewport(360, 740);
  await show(threads[1]);
  expect(messagesIn(threads[1])).toEqual([]);
});

test("messages that the House gives no id appear, each once", async () => {
  const { threads, show, messagesIn, store } = openStore("c1", "c2");
  const question = (text: string, id?: number) => ({ id, who: "user", text });
  const reply = { id: 9, text: "Yes." };
  // The first page has more before it, so it begins at its first question with an id: "Four", id
  // 10. The four messages above that are held back and come with the page before 10, which is why
  // "Two" to "No." appear once although both pages have them.
  standInHouse({
    [historyOf("c1")]: {
      ...page("c1", question("Two"), reply, question("Three"), { text: "No." }, question("Four", 10), question("Five")),
      has_more: true,
    },
    [historyOf("c1", 500).replace("&limit", "&before=10&limit")]: page(
      "c1",
      question("One"),
      question("Two"),
      reply,
      question("Three"),
      { text: "No." },
    ),
    // Nothing says what an older page would end before.
    [historyOf("c2")]: { ...page("c2", question("One"), question("Two")), has_more: true },
  });
  const textsIn = (thread = "") => messagesIn(thread).map(({ text }) => text);
  await show(threads[0]);
  // openThread doesn't wait for the older pages; the history turns "read" when the last one is in.
  await vi.waitFor(() => expect(store.get().threads.find(({ id }) => id === threads[0])?.history).toBe("read"));
  expect(textsIn(threads[0])).toEqual(["One", "Two", "Yes.", "Three", "No.", "Four", "Five"]);
  await show(threads[1]);
  // No question here has an id to begin at, so nothing is held back.
  expect(textsIn(threads[1])).toEqual(["One", "Two"]);
});

test("what lies before a page without words is asked for once, and appears", async () => {
  const { threads, show, messagesIn, store } = openStore("c1");
  const [thread = ""] = threads;
  const before = (id: string) => historyOf("c1", 500).replace("&limit", `&before=${id}&limit`);
  // Messages with empty text are never shown, so such a page adds nothing to the thread, yet its
  // first id still tells where the next one ends.
  const wordless = (...ids: string[]) => ({ ...page("c1", ...ids.map((id) => ({ id, text: "" }))), has_more: true });
  const sent = standInHouse({
    [historyOf("c1")]: { ...page("c1", { id: "m9", who: "user", text: "New" }), has_more: true },
    [before("m9")]: wordless("m5", "m6"),
    [before("m5")]: wordless("m3", "m4"),
    [before("m3")]: page("c1", { id: "m1", who: "user", text: "Old" }),
  });
  await show(thread);
  await vi.waitFor(() => expect(store.get().threads.find(({ id }) => id === thread)?.history).toBe("read"));
  expect(messagesIn(thread).map(({ text }) => text)).toEqual(["Old", "New"]);
  // The requests go before m9, then m5, then m3. Without the step to a wordless page's first id,
  // the same page would be asked for again.
  expect(sent.filter(({ route }) => route.includes("&before="))).toHaveLength(3);
});

/**
 * Without "who" the message counts as a reply, and the id doubles as its text, since a message
 * without text is left out.
 */
const answer = (id: string, ...inline_cards: object[]) => ({ id, text: id, context: { inline_cards } });
/**
 * The question stands right before its reply, as only that neighbour decides whose the cards are.
 * An empty by_name makes it the member's own.
 */
const asked = (id: string, by_name: string, ...cards: object[]) => [
  { id: `to ${id}`, who: "user", text: "Sell it", by_name },
  answer(id, ...cards),
];

test("after a reload the newest sale goes on, and a card that came twice stands below the later reply", async () => {
  const { threads, show, messagesIn } = openStore("c1");
  const [thread] = threads;
  const sale = (dedupKey: string, building: string) =>
    buildMandateCard({ mandateType: "disposal", dedupKey, threadId: "c1", prefill: { building } });
  const FIRST = "client.disposals.submit::c1";
  standInHouse({
    [historyOf("c1")]: page(
      "c1",
      ...asked("r1", "", sale(FIRST, "Maple 1")),
      ...asked("r2", "", sale(FIRST, "Maple 2")),
      ...asked("r3", "", sale(`${FIRST}::2`, "Lake View")),
    ),
  });
  await show(thread);
  // Cards are sorted out from the newest reply upwards: r2 keeps the card with the first key, r1
  // loses its copy, and r3 has another key. Questions hold none, hence 0, 0, 0, 1, 0, 1.
  expect(messagesIn(thread).map(({ inlineCards = [] }) => inlineCards.length)).toEqual([0, 0, 0, 1, 0, 1]);
  expect(getMandateDraft(FIRST)?.draft).toMatchObject({ building: "Maple 2" });
  expect(mandateDedupKey("disposal", "c1")).toBe(`${FIRST}::2`);
});

test("only what answers the member's own question is theirs to act on, and none of the rest becomes their draft", async () => {
  const { threads, show, messagesIn, store } = openStore("c1");
  const [thread = ""] = threads;
  // The name must be known before the history is read, for it is compared with each question's
  // by_name.
  store.change(() => ({ member: { name: "Layla Haddad" } as MemberProfile }));
  const KEY = "client.disposals.submit::c1";
  const card = (building: string) =>
    buildMandateCard({ mandateType: "disposal", dedupKey: KEY, threadId: "c1", prefill: { building } });
  // This page begins at "to own", so the reply above it waits for the older page, which brings its
  // question along. The two messages without text aren't shown, but the second still counts as the
  // question for the reply below it, so that reply is Yusuf's.
  standInHouse({
    [historyOf("c1")]: {
      ...page(
        "c1",
        answer("reply to the page before", card("Maple 0")),
        ...asked("own", "", card("Maple 1")),
        ...asked("own from another seat", "Layla Haddad", { title: "Another" }),
        ...asked("colleague's", "Yusuf Haddad", card("Yusuf's")),
        answer("without a question", card("Nobody's")),
        { id: "unanswered", who: "user", text: "Sell it" },
        { id: "no answer", text: "" },
        { id: "no question", who: "user", text: "", by_name: "Yusuf Haddad" },
        answer("below an unanswered question", card("Yusuf's")),
      ),
      has_more: true,
    },
    [historyOf("c1", 500).replace("&limit", "&before=to+own&limit")]: page(
      "c1",
      answer("first of all", { title: "Whose?" }),
      { id: "to the page before", who: "user", text: "Sell it" },
      answer("reply to the page before", { title: "Mine" }),
    ),
  });
  await show(thread);
  await vi.waitFor(() => expect(store.get().threads.find(({ id }) => id === thread)?.history).toBe("read"));
  const cards = messagesIn(thread).flatMap(({ id, inlineCards, othersCards }) =>
    inlineCards || othersCards ? [[id, inlineCards ? "own" : `for "${othersCards?.name}"`]] : [],
  );
  expect(cards).toEqual([
    ["first of all", 'for ""'],
    ["reply to the page before", "own"],
    ["own", "own"],
    ["own from another seat", "own"],
    ["colleague's", 'for "Yusuf Haddad"'],
    ["without a question", 'for ""'],
    ["below an unanswered question", 'for "Yusuf Haddad"'],
  ]);
  // Replies to a colleague say whom they answer; where no question is known there is no name to
  // tell.
  const told = messagesIn(thread).flatMap(({ id, who, by_name }) =>
    who === "agent" && by_name ? [[id, by_name]] : [],
  );
  expect(told).toEqual([
    ["colleague's", "to Yusuf Haddad"],
    ["below an unanswered question", "to Yusuf Haddad"],
  ]);
  // Four cards share this key, but only "Maple 1" follows a question of the member's within its
  // page.
  expect(getMandateDraft(KEY)?.draft).toMatchObject({ building: "Maple 1" });
});
