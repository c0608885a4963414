/*
 * Sends messages through the concierge's turn with a stubbed network, and checks the thread, the
 * requests, the filing, the sales that begin and what comes back to the composer. `send` builds a
 * turn by hand and waits for its end; `openConversation` with `sendConciergeTurn` goes through the
 * store and the composer's draft, where a turn is over once `concierge.running` is null. Requests
 * and answers are renewed before each test, but the draft, the listings filter and the replies
 * still to be stored are shared, so tests that change them must clear up or look for their own
 * words.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { readContextRecord } from "../../../chat/composer/contextChips";
import { answerToText } from "../../../chat/questions/questionAnswers";
import { serializeQuestionBlock } from "../../../chat/questions/questionDirective";
import { openProjectDesk } from "../../../corporate/drafts/projectDesk";
import { standInProjectHost } from "../../../corporate/drafts/standInProjectHost";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { changeKeptText, readKeptText } from "../../../session/keptText/useKeptText";
import { asList, asRecord, asText } from "../../../session/requests/replyFields";
import { startSignOutTasks } from "../../../session/signOutTasks";
import type { ChatAttachment } from "../../../vault/attachmentRecords";
import type { ChatCapabilities, HandleResult } from "../../../workspace/capabilities/chatCapabilities";
import { attachFiles, attachmentsOf } from "../../../workspace/composer/draftFiles";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { listingsFilterInForce, setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import { adoptThread } from "../../state/conciergeThreads";
import { changeThread, createTerminalStore } from "../../state/terminalStore";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { keepDecision } from "../state/decidedCard";
import type { Turn } from "./conciergeTurn";
import { beginExchange } from "./exchange";
import { storeMissedReplies } from "./missedReplies";
import { modelHistory } from "./modelTurns";
import { carryTurn, sendConciergeTurn } from "./sendConciergeTurn";
import { readTurnFlags } from "./turnFlags";
import { toTurnInput } from "./turnInput";

const NOTHING: DraftContents = { attachments: [], references: null };
const CARD = {
  introduction: "One thing.",
  questions: [
    { id: "page", prompt: "Which home?", options: ["A", "B"], mode: "single" as const, free_text_placeholder: "Link" },
  ],
};
const CHAT_TURN = "/workspace/chat-turn";
const REPLY = "/workspace/chat-turn/reply-1";

let answers: Record<string, () => Response | Promise<Response>> = {};
let handled: HandleResult;
let requests: { path: string; body: Record<string, unknown> }[] = [];

beforeEach(() => {
  requests = [];
  handled = { handled: false };
  answers = {
    // The reply id decides the path in `REPLY`: a test that answers with another id, or with none,
    // won't see its reply stored there.
    [CHAT_TURN]: () => Response.json({ conv_id: "c1", user_id: "user-1", reply_id: "reply-1" }),
    "/ai/stream": () => new Response('data: {"text":"Certainly."}\ndata: [DONE]\n'),
  };
  vi.stubGlobal("fetch", async (address: string, request?: RequestInit) => {
    // The query stays part of the path, so an answer to a request with a query needs the whole of
    // it in its key.
    const path = address.replace(/^.*\/api/, "");
    // Uploads don't send their body as text and can't be parsed as JSON; they are recorded with an
    // empty body, and tests count them by path.
    const body = typeof request?.body === "string" ? JSON.parse(request.body) : {};
    requests.push({ path, body });
    return (answers[path] ?? (() => Response.json({})))();
  });
});
afterEach(() => void vi.unstubAllGlobals());

const bodiesOf = (wanted: string) => requests.filter(({ path }) => path === wanted).map(({ body }) => body);

/**
 * Makes a new attachment on each call, so that what one turn notes on a file can't show up in
 * another test.
 */
const deed = (): ChatAttachment => ({ kind: "file", name: "Deed.txt", file: new File(["x"], "Deed.txt") });

/**
 * Two controllers, because a reply can be ended while the filing goes on. Tests that abort keep
 * them and pass them to `send`.
 */
const signals = () => ({ reply: new AbortController(), filing: new AbortController() });

/**
 * Each call starts with a new store and an empty thread, also when one test sends twice. What the
 * second turn knows of the first is only what the test hands over in `contents`.
 */
async function send(text: string, contents = NOTHING, { reply, filing } = signals()) {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" } });
  const messages = store.messagesOf("TH-1");
  const input = toTurnInput(text);
  const turn: Turn = {
    store,
    thread: { id: "TH-1", convId: "c1" },
    clientId: "CL-7",
    surface: "client-concierge",
    isOffice: false,
    messages,
    input,
    written: text,
    flags: readTurnFlags(input, false),
    contents,
    openPanel: null,
    begunAt: 0,
    capabilities: { handle: async () => handled, applyUiDirective: () => undefined, openPanel: () => {} },
    blueprint: openProjectDesk(standInProjectHost()),
    reply: reply.signal,
    filing: filing.signal,
  };
  // Read before the exchange begins, so the history can't hold the message that is being sent; the
  // model would otherwise read it twice.
  const history = modelHistory(messages.all());
  const end = await carryTurn(turn, beginExchange(turn), history);
  return { end, messages: messages.all(), shown: messages.all().map((message) => message.text) };
}

test("an answer to a question card files nothing, and ties itself to the card when the exchange is logged", async () => {
  // With no reply id to store under, the exchange must end up in the chat log, question and answer
  // together.
  answers[CHAT_TURN] = () => new Response("", { status: 500 });
  const given = { question_id: "page", selected_options: [], free_text: "Save https://homes.example/villa-12" };
  const text = answerToText(CARD, [given], "card-1");
  answers["/ai/stream"] = () =>
    new Response(`data: ${JSON.stringify({ text: `Gladly. ${serializeQuestionBlock(CARD, "card-2")}` })}\n`);

  const { end, shown } = await send(text);
  expect(end).toEqual({});
  expect(shown).toEqual(["My answers:\n- Which home? → Save https://homes.example/villa-12", "Gladly."]);
  expect(requests.map(({ path }) => path)).toEqual([CHAT_TURN, "/ai/stream", "/workspace/chat-log"]);
  expect(bodiesOf("/workspace/chat-log")).toMatchObject([
    { conv_id: "c1", user_text: text, assistant_text: `Gladly.\n\n${serializeQuestionBlock(CARD, "card-2")}` },
  ]);
});

/**
 * Opens a conversation in a store of its own, for tests that send as the page does. Of the
 * capabilities only `handle` is there, and it reads `handled` at the time of the call, so a test
 * may set that after opening.
 */
function openConversation() {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" } });
  const thread = adoptThread(store, "client-concierge", { id: "c1", title: "", last_ts: "" });
  changeThread(store, thread, { history: "read" });
  const capabilities = { handle: async () => handled } as unknown as ChatCapabilities;
  return { store, thread, host: { capabilities, blueprint: openProjectDesk(standInProjectHost()) } };
}

test("what is pressed waits for the photos that are still being read", async () => {
  const { store, thread, host } = openConversation();
  const photos = ["1.jpg", "2.jpg"].map((name) => new File(["x"], name, { type: "image/jpeg" }));
  attachFiles(CONCIERGE_DRAFT, photos);
  sendConciergeTurn(store, host, { input: toTurnInput("Review them", "suggestion") });
  // Checked in the same step as the sending: a message posted at once would go without the photos
  // that are still being read.
  expect(store.messagesOf(thread).all()).toEqual([]);
  await vi.waitFor(() => expect(store.messagesOf(thread).all()).not.toEqual([]));
  // Both photos are there, in the order in which they were attached. The draft must be empty
  // afterwards, or the next message would carry them again.
  expect(store.messagesOf(thread).all()[0]?.card).toMatchObject({ items: [{ name: "1.jpg" }, { name: "2.jpg" }] });
  expect(attachmentsOf.read(CONCIERGE_DRAFT)).toEqual([]);
  await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
});

test("what is pressed takes along the files that wait in the composer, and an answer to a card leaves them there", async () => {
  const { store, thread, host } = openConversation();
  // Waits for the end of each turn before the next press, as the result `true` tells only that the
  // message was taken.
  const press = async (text: string) => {
    expect(sendConciergeTurn(store, host, { input: toTurnInput(text, "suggestion") })).toBe(true);
    await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  };
  // Typed words and a file lie in the composer together. The presses below may take the file, but
  // not the words, which the member hasn't sent.
  changeKeptText(CONCIERGE_DRAFT, () => "Half a thought");
  attachmentsOf.change(CONCIERGE_DRAFT, () => [deed()]);
  const answer = { question_id: "page", selected_options: ["A"], free_text: "" };
  // An answer belongs to its card, so the deed still waits after it; the ordinary press that
  // follows takes it along.
  await press(answerToText(CARD, [answer], "card-1"));
  expect(attachmentsOf.read(CONCIERGE_DRAFT)).toHaveLength(1);
  await press("Review it");
  expect(attachmentsOf.read(CONCIERGE_DRAFT)).toEqual([]);
  // Checks the typed words and clears them in one step, since the draft outlives this test.
  changeKeptText(CONCIERGE_DRAFT, (written) => {
    expect(written).toBe("Half a thought");
    return "";
  });
  const own = store
    .messagesOf(thread)
    .all()
    .filter(({ who }) => who === "client");
  // Two messages of the member's own: the answer without a card, then "Review it" with the deed.
  expect(own.map(({ card }) => card?.type)).toEqual([undefined, "attachments"]);
});

test("the record that a pressed question is about goes along with that message alone", async () => {
  const { store, thread, host } = openConversation();
  const about = readContextRecord({ id: "d2", title: "Tenancy contract" }, "mention");
  // Only the first of the two inputs has a record. The second shows that it isn't kept for the
  // conversation: its request has no mentions at all.
  for (const input of [{ ...toTurnInput("What matters in it?"), about }, toTurnInput("Thank you")]) {
    sendConciergeTurn(store, host, { input });
    await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  }
  expect(bodiesOf("/ai/stream").map(({ context }) => asRecord(context).mentions)).toEqual([
    [{ kind: "vault", id: "d2", title: "Tenancy contract", badge: "VAULT" }],
    undefined,
  ]);
  // Two questions and two replies: the record adds no message of its own.
  expect(store.messagesOf(thread).all()).toHaveLength(4);
});

/**
 * A forwarded letter full of things that would count as orders if the member had written them: a
 * wish to buy, a request to keep something, a place and a link.
 */
const LETTER = `---------- Forwarded message ---------
From: Omar

I want to buy your villa in Dubai Hills. Keep this, and see the one I sell: https://omar.example/villa`;

// Each row has the text, the number of pages filed and the search that begins. The letter alone
// does nothing. "Save this for me" above it files its link, and a wish to buy in JVC searches
// there, not in the letter's Dubai Hills.
test.each([
  [LETTER, 0, {}],
  [`Save this for me\n${LETTER}`, 1, {}],
  [`I want to buy a flat in JVC, and got this:\n${LETTER}`, 0, { community: "JVC" }],
  ["https://omar.example/villa save this page", 1, {}],
])("only the member's own words order something: %j", async (text, filed, search) => {
  const { store, host } = openConversation();
  sendConciergeTurn(store, host, { input: toTurnInput(text) });
  await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  expect(bodiesOf("/workspace/import-url")).toHaveLength(filed);
  // An empty `search` would match any filter, so the line below asks for none at all in those
  // rows.
  expect(listingsFilterInForce() ?? {}).toMatchObject(search);
  if (!("community" in search)) expect(listingsFilterInForce()).toBeNull();
  // The letter orders nothing, but it isn't held back either: the memory gets the whole text, and
  // the model reads the link.
  expect(bodiesOf(CHAT_TURN)).toMatchObject([{ user_text: text }]);
  expect(JSON.stringify(bodiesOf("/ai/stream")[0]?.messages)).toContain("omar.example");
  // The filter is shared by the tests of this file; left in place, it would count as the next
  // row's search.
  setListingsChatFilter(null);
});

test("a message that is stopped as soon as it was sent has the mark that lets the member ask again", async () => {
  const { reply, filing } = signals();
  // A timer without a delay runs only after the current step, so the message is on its way when
  // the reply is ended.
  setTimeout(() => reply.abort());
  const { messages } = await send("Tell me about the creek", NOTHING, { reply, filing });
  expect(messages.at(-1)).toMatchObject({ who: "agent", text: "", partial: true, streaming: false });
});

test("a message of references alone has words for the thread, the House's memory and the model", async () => {
  const title = { kind: "vault", id: "d1", title: "Title deed", badge: "DOC" };
  const { shown } = await send("", { attachments: [], references: { attachments: [title], mentions: [] } });
  expect(shown).toEqual(["[Attached: Title deed]", "Certainly."]);
  expect(bodiesOf(CHAT_TURN)).toMatchObject([{ user_text: "", note: "[Attached: Title deed]" }]);
  // The model gets a sentence in place of the empty text, and the record itself in the context.
  // The memory gets the label as a note.
  expect(bodiesOf("/ai/stream")).toMatchObject([
    { messages: [{ role: "user", content: "(no text — see attachments)" }], context: { attachments: [title] } },
  ]);
  expect(bodiesOf(REPLY)).toEqual([{ assistant_text: "Certainly.", partial: false }]);
});

test("a reply whose conversation was archived meanwhile is kept with its question", async () => {
  // The conversation can't take the reply any more. The exchange is then logged anew with both
  // sides, and the member is told nothing, as nothing was lost.
  answers[REPLY] = () => new Response("", { status: 404 });
  expect((await send("A villa on the Palm")).end).toEqual({});
  expect(bodiesOf("/workspace/chat-log")).toMatchObject([
    { user_text: "A villa on the Palm", assistant_text: "Certainly.", partial: false },
  ]);
});

test("a conversation that goes on for an archived one has the name that the House gives it", async () => {
  const { store, thread, host } = openConversation();
  changeThread(store, thread, { title: "A villa on the Palm" });
  // The House answers for "c2" although the message was sent to "c1". The thread keeps its local
  // id and takes the new conversation's id, and its title comes from "And a garden" instead of the
  // archived one's first words.
  answers[CHAT_TURN] = () => Response.json({ conv_id: "c2", user_id: "user-1", reply_id: "reply-1" });
  // Answered by the capabilities, so the model has no part in this turn.
  handled = { handled: true, message: "Gladly." };
  sendConciergeTurn(store, host, { input: toTurnInput("And a garden") });
  const moved = { id: thread, convId: "c2", title: "And a garden" };
  await vi.waitFor(() => expect(store.get().threads).toMatchObject([moved]));
});

test("a lost connection gives the message back at once, however long the storing takes", async () => {
  answers["/ai/stream"] = () => Promise.reject(new TypeError("network error"));
  // Stays open for good, so the test can end only if the message comes back without waiting for
  // the storing.
  answers[REPLY] = () => new Promise(() => {});
  const { end, shown } = await send("A villa on the Palm");
  expect(end.unsent?.text).toBe("A villa on the Palm");
  expect(shown.at(-1)).toContain("Your message is back in the composer");
  await vi.waitFor(() => expect(bodiesOf(REPLY)).toEqual([{ assistant_text: "", partial: true }]));
});

test("a reply that is only a card which nobody can read gives the message back", async () => {
  // The card's questions are a text where a list belongs, so no card can be made of it. With the
  // block taken out no word is left to read, and the turn counts as failed rather than as an empty
  // reply.
  answers["/ai/stream"] = () =>
    new Response(`data: ${JSON.stringify({ text: '§ASK§{"questions":"Which?"}§/ASK§' })}\n`);
  const { end, shown } = await send("A villa on the Palm");
  expect(end.unsent?.text).toBe("A villa on the Palm");
  expect(shown.at(-1)).toContain("Your message is back in the composer");
});

// Both rows lose the reply and its storing. In "told" the failure shows at once, and the message
// is back before the words typed since, with a blank line between. In "not told" the page has
// announced that it may go, so the draft is left alone for the time being.
test.each([
  ["told", "Tell me everything\n\nAnd the next"],
  ["not told", "And the next"],
])("a reply that ends because the page goes leaves its message with the House: %s at once", async (told, meanwhile) => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { store, host } = openConversation();
  answers["/ai/stream"] = answers[REPLY] = () => Promise.reject(new TypeError("network error"));
  changeKeptText(CONCIERGE_DRAFT, "And the next");
  // Has to come before the sending: the turn must already know that the page may be going when its
  // reply breaks off.
  if (told === "not told") window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  sendConciergeTurn(store, host, { input: toTurnInput("Tell me everything") });
  await vi.waitFor(() => expect(bodiesOf("/ai/stream")).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(100);
  // Looked at shortly after the failure, before the page goes. Only here do the two rows differ.
  expect(readKeptText(CONCIERGE_DRAFT)).toBe(meanwhile);
  // Now the page really goes. The House is sent the question's unanswered end, and the draft must
  // hold only "And the next" in both rows; otherwise the member would find the message in the
  // thread and in the composer.
  window.dispatchEvent(new Event("pagehide"));
  await vi.advanceTimersByTimeAsync(5_000);
  await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  expect(bodiesOf(REPLY).at(-1)).toEqual({ assistant_text: "", partial: true });
  expect(readKeptText(CONCIERGE_DRAFT)).toBe("And the next");
  // Empties the draft, which the next row would otherwise start with.
  changeKeptText(CONCIERGE_DRAFT, "");
});

test("a reply that breaks off gives its message back also where the page was to go, and stays", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  answers["/ai/stream"] = () => Promise.reject(new TypeError("network error"));
  // Announces the leaving, but no "pagehide" follows, as when the member chooses to stay. The
  // message may then be held back for a while, but not for good.
  window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const sent = send("A villa on the Palm");
  // The clock is moved on before `sent` is awaited: a turn that waits on a faked timer would never
  // end by itself.
  await vi.advanceTimersByTimeAsync(5_000);
  expect((await sent).end.unsent?.text).toBe("A villa on the Palm");
});

test("a reply is kept also for who signs out while it is being stored, or after that has failed", async () => {
  // Does what signing out does with the work that is still open. Called again and again below, to
  // see at which points the reply is sent once more.
  const exit = () => startSignOutTasks({ apiBase: "", token: "ending" });
  // Replies of other tests wait, too.
  const sendings = () => bodiesOf(REPLY).filter(({ assistant_text }) => assistant_text === "By the creek.");
  answers["/ai/stream"] = () => new Response('data: {"text":"By the creek."}\n');
  // Holds the means to answer the latest storing request. A later request replaces it, which is
  // why the first one is put aside in `refuse` before `exit` is called.
  let answer = (_: Response) => {};
  answers[REPLY] = () => new Promise((resolve) => (answer = resolve));
  const sent = send("A villa");
  await vi.waitFor(() => expect(sendings()).toHaveLength(1));
  const refuse = answer;
  exit();
  // The first storing has no answer yet, so signing out sends the reply again rather than trust
  // that it will arrive.
  expect(sendings()).toHaveLength(2);
  // Now the first request is refused. The reply counts as not stored, and the next sign-out sends
  // it a third time.
  refuse(new Response("", { status: 503 }));
  await sent;
  exit();
  expect(sendings()).toHaveLength(3);

  answers[REPLY] = () => Response.json({});
  // This sending is the fourth and succeeds, so the last `exit` has nothing left to send. Four in
  // all: the first, two at signing out and this one; a fifth would mean that a stored reply is
  // still kept.
  await storeMissedReplies();
  exit();
  expect(sendings()).toEqual(Array(4).fill({ assistant_text: "By the creek.", partial: false }));
});

test("a reply whose storing got no answer doesn't undo what another window has kept with it since", async () => {
  answers["/ai/stream"] = () => new Response('data: {"text":"By the pool."}\n');
  // A request that got no answer may still have reached the House, so sending it again unasked
  // could overwrite newer state.
  answers[REPLY] = () => Promise.reject(new TypeError("Failed to fetch"));
  await send("A villa");
  const stored = { id: "reply-1", who: "house", text: "By the pool.", partial: false };
  // The House's history already has "reply-1" with the same words. The retry has to look there
  // first, and then send nothing: the count stays at the one request made by the turn.
  answers["/workspace/chat-history?surface=client-concierge&conv_id=c1"] = () => Response.json({ messages: [stored] });
  await storeMissedReplies();
  expect(bodiesOf(REPLY).filter(({ assistant_text }) => assistant_text === stored.text)).toHaveLength(1);
});

/**
 * Gives the paths from a given request on, so a test that sends twice can look at the second turn
 * alone.
 */
const pathsSince = (first: number) => requests.slice(first).map(({ path }) => path);

test("a message that comes back has its files and links, and what was filed of them isn't filed again", async () => {
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1" });
  answers["/workspace/import-url"] = () => Response.json({ id: "p1", title: "Villa 12" });
  // The files and the page are stored before the reply is refused, so the message comes back with
  // part of its work done.
  answers["/ai/stream"] = () => new Response("", { status: 401 });
  const plan = { ...deed(), name: "Plan.txt" };
  const { end } = await send("Save https://homes.example/12", { attachments: [deed(), plan], references: null });
  // Two uploads and one imported page.
  expect(pathsSince(0).filter((path) => /upload|import/.test(path))).toHaveLength(3);
  expect(end.unsent).toMatchObject({
    text: "Save https://homes.example/12",
    attachments: [{ name: "Deed.txt" }, plan],
  });

  const sentAgain = requests.length;
  answers["/ai/stream"] = () => new Response('data: {"text":"Certainly."}\n');
  // Sends what came back as it is. It has to carry the results of the filing with it, since this
  // second turn starts with a new store.
  const { messages } = await send("Save https://homes.example/12", end.unsent);
  expect(pathsSince(sentAgain).filter((path) => /upload|import/.test(path))).toEqual([]);
  const receipt = messages.find(({ card }) => card?.type === "filing")?.card;
  // Nothing is uploaded again, and yet the new receipt lists all three, the page by its title.
  expect(receipt).toMatchObject({ filed: [{ ok: true }, { ok: true }, { ok: true, name: "Villa 12" }] });
});

// Columns: the firm's rule, the conversation's visibility and what the receipt says. A firm that
// allows nothing private overrules a private conversation, and without a firm the question doesn't
// arise.
test.each([
  ["a private conversation", { allow_private: true }, "private", "private"],
  ["one that the firm sees", { allow_private: true }, "firm", "firm"],
  ["a firm that keeps its papers open", { allow_private: false }, "private", "firm"],
  ["a member without a firm", undefined, "firm", undefined],
])("who sees a filed paper follows the conversation: %s", async (_, org, visibility, seen) => {
  answers["/auth/me"] = () => Response.json({ org });
  answers["/workspace/chat-threads?surface=client-concierge"] = () =>
    Response.json({ threads: [{ id: "c1", visibility }] });
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1" });
  const { messages } = await send("Keep this", { attachments: [deed()], references: null });
  const receipt = messages.find(({ card }) => card?.type === "filing")?.card;
  expect(receipt).toMatchObject({ filed: [{ ok: true }], ...(seen && { visibility: seen }) });
  // `toMatchObject` passes over keys that it wasn't asked about, so the absence of `visibility` is
  // checked by itself.
  expect(receipt && "visibility" in receipt).toBe(Boolean(seen));
});

test("a picture that is only to be kept offers no sale, and the model goes on reading what was written with it", async () => {
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1", name: "Passport.jpg" });
  const passport: ChatAttachment = { kind: "image", name: "Passport.jpg", file: new File(["x"], "Passport.jpg") };
  const words = "Keep this copy of my passport safe";
  const { messages } = await send(words, { attachments: [passport], references: null });
  expect(messages.find(({ card }) => card?.type === "filing")?.card).toMatchObject({ sell: false });
  // The upload's answer tells of no property, so the prompt mustn't speak of one either.
  expect(JSON.stringify(bodiesOf("/ai/stream"))).not.toContain("PROPERTY PACK");
  // The message has a card for its picture, but it is the member's own and stays in the history.
  // The receipt between the two is left out.
  expect(modelHistory(messages)).toEqual([
    { role: "user", content: words },
    { role: "assistant", content: "Certainly." },
  ]);
});

test.each([
  ["Should I sell?", 0],
  ["Sell it", 1],
])("a deed that comes with “%s” begins %i sales", async (words, sales) => {
  // The House calls the deed a property paper in both rows, so only the words decide: a question
  // whether to sell isn't an order to do so.
  const property_pack = { is_property_related: true, detected_facts: {} };
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1", name: "Deed.txt", property_pack });
  const { messages } = await send(words, { attachments: [deed()], references: null });
  expect(messages.flatMap(({ inlineCards = [] }) => inlineCards)).toHaveLength(sales);
});

test("a message's files are new to the model with that message alone", async () => {
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1", name: "Deed.txt", excerpt: "Plot 12" });
  const { store, host } = openConversation();
  // The second round has no `contents`, and the draft is empty, so the same question goes out
  // without a file.
  for (const contents of [{ attachments: [deed()], references: null }, undefined]) {
    expect(sendConciergeTurn(store, host, { input: toTurnInput("What do you make of it?"), contents })).toBe(true);
    await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  }
  const told = bodiesOf("/ai/stream").map(({ system }) => String(system));
  // What the deed says stays known to the model in the second turn. Only the note that it was
  // filed in this turn is gone, or the model would greet the same paper twice.
  expect(told.map((system) => system.includes('"Plot 12"'))).toEqual([true, true]);
  expect(told.map((system) => system.includes("FILED BY THE INTERFACE THIS TURN"))).toEqual([true, false]);
});

const DEED = { ...deed(), name: "Deed.pdf" };
/**
 * Lets the House read the deed: the upload gives only an id, and the facts come from a second
 * request. `place` adds to the facts or replaces them. The key holds the query too, so with
 * another wait the request would get an empty object and no facts.
 */
function readDeed(place: object = {}): void {
  const detected_facts = { title_deed_ref: "109/2023", unit_no: "1807", ...place };
  answers["/workspace/upload-doc"] = () => Response.json({ id: "d1", name: "Deed.pdf" });
  answers["/documents/d1/listing-facts?wait=8"] = () => Response.json({ is_property_related: true, detected_facts });
}

// A deed handed over without an order offers a sale, and "purchase contract" names a paper, not a
// wish to buy. Wanting to buy this very flat offers none, while buying a villa doesn't stand in
// the way of selling the flat.
test.each([
  ["Here are my papers", 1],
  ["Here is my purchase contract", 1],
  ["I want to buy this flat", 0],
  ["I want to buy a villa, so sell this flat", 1],
])("a deed that the House has read and “%s” begin %i sales", async (words, sales) => {
  readDeed();
  const { messages } = await send(words, { attachments: [DEED], references: null });
  expect(messages.flatMap(({ inlineCards = [] }) => inlineCards)).toHaveLength(sales);
});

test("what a deed doesn't name is as the member says it", async () => {
  readDeed();
  const { messages } = await send("Sell my 2 bedroom flat", { attachments: [DEED], references: null });
  const [card] = messages.flatMap(({ inlineCards = [] }) => inlineCards);
  // The deed has no bedrooms, so "2" comes from the words; the unit comes from the deed. The card
  // needs both sources.
  expect(card).toMatchObject({ prefill: { beds: "2", unit_no: "1807" } });
});

// The deed's unit is used only if the place in the words can be the deed's. JBR and Sadaf Court in
// Dubai Marina go with it, though they are written differently; Canal Heights is another building,
// so its sale gets no unit.
test.each([
  ["Sell my flat in JBR", "1807"],
  ["Sell my flat in Sadaf Court, Dubai Marina", "1807"],
  ["Sell my flat in Canal Heights", ""],
])("“%s”, with a deed of Sadaf 4 in Marsa Dubai, sells unit “%s”", async (words, unit) => {
  readDeed({ community: "Marsa Dubai", building: "Sadaf 4" });
  const { messages } = await send(words, { attachments: [DEED], references: null });
  const [card] = messages.flatMap(({ inlineCards = [] }) => inlineCards);
  expect(asText(asRecord(card?.prefill).unit_no)).toBe(unit);
});

test("the place of a home that stays is none of the one that is to be sold", async () => {
  readDeed();
  // Two homes in one message: Business Bay belongs to the one that stays. The deed names no place
  // here, so taking it from the words would put the wrong community on the sale.
  const words = "My flat in Shoreline 7 should be sold, 3.9 million. Mine in Business Bay stays.";
  const { messages } = await send(words, { attachments: [DEED], references: null });
  const [card] = messages.flatMap(({ inlineCards = [] }) => inlineCards);
  expect(card).toMatchObject({ prefill: { unit_no: "1807" } });
  expect(card?.prefill).not.toHaveProperty("community");
});

test("what a deed tells of a sale that was ordered before is kept with its own reply", async () => {
  readDeed();
  const { store, host } = openConversation();
  const say = async (text: string, contents?: DraftContents) => {
    expect(sendConciergeTurn(store, host, { input: toTurnInput(text), contents })).toBe(true);
    await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  };
  // This turn begins the sale with a place and a price but no paper. The next one brings only the
  // deed, without saying what it is for.
  await say("I want to sell my flat in Business Bay for 2m");
  await say("Here is the deed", { attachments: [DEED], references: null });
  // Looks at the last stored reply, the one to the deed. Its card has the community from the first
  // message together with the unit, the deed's number and the document's id, so it is complete by
  // itself after a reload.
  const { inline_cards } = asRecord(bodiesOf(REPLY).at(-1)?.context);
  expect(inline_cards).toMatchObject([
    { args: { community: "Business Bay", unit_no: "1807", title_deed_ref: "109/2023", doc_node_ids: ["d1"] } },
  ]);
});

test.each([
  "I'd like to sell the bigger flat in Saffron Quay, 2105, for 3.1 million. Here are the papers of both",
  "Sell my flat in Saffron Quay (2105) for 3.1 million",
])("of the deeds of two flats of one tower, “%s” takes that of 2105", async (words) => {
  // Uploads take their ids from here in turn, the first file "906" and the second "2105". The id
  // is the unit number as well, which ties each file to its facts.
  const left = ["906", "2105"];
  answers["/workspace/upload-doc"] = () => Response.json({ id: left.shift(), name: "Deed.pdf" });
  for (const unit_no of ["906", "2105"]) {
    const facts = { is_property_related: true, detected_facts: { building: "Saffron Quay", unit_no } };
    answers[`/documents/${unit_no}/listing-facts?wait=8`] = () => Response.json(facts);
  }
  const attachments = ["one.pdf", "other.pdf"].map((name) => ({ ...deed(), name }));
  const { messages } = await send(words, { attachments, references: null });
  const [card] = messages.flatMap(({ inlineCards = [] }) => inlineCards);
  // The tower is the same on both deeds, so only the number in the words can decide. The right
  // deed is the second one, so simply taking the first would fail.
  expect(card).toMatchObject({ prefill: { unit_no: "2105" } });
});

test("of the deeds of two homes that wait to be sold, each sale takes its own", async () => {
  const homes = { canal: "Canal Heights", heron: "Heron Tower" };
  const ids = Object.keys(homes);
  // A copy, because the uploads empty it, while `ids` is needed again for the names of the
  // attachments.
  const left = [...ids];
  answers["/workspace/upload-doc"] = () => Response.json({ id: left.shift(), name: "Deed.pdf" });
  for (const [id, building] of Object.entries(homes)) {
    // The unit is made from the length of the name so that the two differ: "Canal Heights" has 13
    // characters and gives "1304", "Heron Tower" has 11 and gives "1104".
    const facts = { is_property_related: true, detected_facts: { building, unit_no: `${building.length}04` } };
    answers[`/documents/${id}/listing-facts?wait=8`] = () => Response.json(facts);
  }
  const { store, host } = openConversation();
  const say = async (text: string, contents?: DraftContents) => {
    expect(sendConciergeTurn(store, host, { input: toTurnInput(text), contents })).toBe(true);
    await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  };
  // One turn after the other, so that two sales wait in the conversation before both deeds come in
  // a single message.
  for (const building of Object.values(homes)) await say(`Sell my flat in ${building} for 2m`);
  await say("Here are the deeds of both", {
    attachments: ids.map((id) => ({ ...deed(), name: `${id}.pdf` })),
    references: null,
  });
  const { inline_cards } = asRecord(bodiesOf(REPLY).at(-1)?.context);
  const sales = asList(inline_cards).map((card) => asRecord(asRecord(card).args));
  // Sets the papers against the buildings, so the order of the cards doesn't matter. A deed on
  // both sales, or on the wrong one, fails the comparison.
  const papers = Object.fromEntries(sales.map(({ building, doc_node_ids }) => [building, doc_node_ids]));
  expect(papers).toEqual({ "Canal Heights": ["canal"], "Heron Tower": ["heron"] });
});

test("a card that is dismissed while its reply still comes in doesn't come back with the reply's end", async () => {
  const { store, thread, host } = openConversation();
  const card = buildMandateCard({ threadId: "c1" });
  // The answer to the stream is the moment at which the turn is surely under way: the card is
  // handed to the running turn and dismissed at once, before the reply's first words.
  answers["/ai/stream"] = () => {
    const { threads, concierge } = store.get();
    concierge.running?.takeCard(card);
    for (const each of threads) void keepDecision(store, each, card, null);
    return new Response('data: {"text":"Here it is."}\n');
  };
  sendConciergeTurn(store, host, { input: toTurnInput("Buy me a villa") });
  await vi.waitFor(() => expect(store.get().concierge.running).toBeNull());
  const [, reply] = store.messagesOf(thread).all();
  expect(reply).toMatchObject({ text: "Here it is." });
  // The turn writes its cards into the reply when it ends. It has to heed the decision made
  // meanwhile, or the dismissed card would be back.
  expect(reply?.inlineCards).toBeUndefined();
});

test("a message under which new terms close the terminal comes back whole", async () => {
  const { reply, filing } = signals();
  const refuse = () => new Response("{}", { status: 428 });
  // Replaces the answers as a whole: the memory, the reply and the log are all refused, so nothing
  // of the message is kept by the House.
  answers = { [CHAT_TURN]: refuse, "/ai/stream": refuse, "/workspace/chat-log": refuse };
  answers["/workspace/upload-doc"] = () => {
    // The reply is ended while the upload is still under way, so the turn finds itself stopped and
    // refused at the same time. Being stopped mustn't count as the member's wish to drop the
    // message.
    reply.abort();
    return refuse();
  };
  const contents = { attachments: [deed()], references: { attachments: [], mentions: [] } };
  const { end } = await send("Our home", contents, { reply, filing });
  expect(end.unsent).toMatchObject({ text: "Our home", ...contents });
});

test("another conversation ends the reply but not the filing, whose receipt is kept with words beside it", async () => {
  const { reply, filing } = signals();
  answers["/workspace/upload-doc"] = () => {
    // Ends only the reply, and does so within the first upload. The second file is tried all the
    // same, which the two entries of the receipt show.
    reply.abort();
    return Response.json({ detail: "The vault is full." }, { status: 507 });
  };
  const { end, shown } = await send("", { attachments: [deed(), deed()], references: null }, { reply, filing });
  expect(end).toEqual({});
  expect(shown).toHaveLength(3);
  const unfiled = { name: "Deed.txt", ok: false, error: "The vault is full." };
  // The receipt is stored with the reply, so there must be some words for it to go with; which
  // ones doesn't matter here. Both failures keep the House's own reason.
  expect(bodiesOf(REPLY)).toMatchObject([
    { assistant_text: expect.stringMatching(/./), context: { filing: { filed: [unfiled, unfiled] } } },
  ]);
  // The reply had ended before the filing was done, so the model is never asked.
  expect(bodiesOf("/ai/stream")).toEqual([]);
});

test("a reply that breaks off keeps its words, marked as partial, and the failure is told below them", async () => {
  answers["/ai/stream"] = () => {
    const words = new TextEncoder().encode('data: {"text":"It began well."}\n');
    let sent = false;
    return new Response(
      new ReadableStream({
        // The first call delivers the words, and the next one breaks the stream. An error right
        // away could come before the words were shown, and the test would then see a turn that
        // failed without any.
        async pull(stream) {
          if (sent) {
            // Long enough for the words to show.
            await new Promise((resolve) => setTimeout(resolve, 300));
            stream.error(new TypeError("network error"));
          } else stream.enqueue(words);
          sent = true;
        },
      }),
    );
  };
  const { end, messages } = await send("What do you have?");
  // Leaves out the member's message. The words that came and the failure are two entries, so the
  // failure doesn't replace what was already read.
  expect(messages.slice(1)).toMatchObject([
    { text: "It began well.", partial: true, streaming: false },
    { text: expect.stringContaining("temporarily unavailable"), failed: true },
  ]);
  expect(end.unsent?.text).toBe("What do you have?");
  // The message is given back without waiting for the storing, so the request may come after the
  // turn's end. It holds only the words that arrived, not the sentence about the failure.
  await vi.waitFor(() => expect(bodiesOf(REPLY)).toEqual([{ assistant_text: "It began well.", partial: true }]));
});
