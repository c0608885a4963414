/*
 * Checks that what is said reaches the House once, even when an answer is lost, the conversation
 * has been archived or the page is closing. `fetchMock` serves queued or computed answers, and the
 * tests judge by the result, by the number of requests and by what `sent` reads back from them.
 * Only the mock is reset between tests: the slot, the successors of archived conversations and the
 * count of keepalive bytes live in modules and carry over, so a test must not assume that they are
 * fresh.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { noteCardDecision } from "./cardDecisions";
import { patchChatThread } from "./chatThreads";
import { closeChatTurn, closeChatTurnOnUnload, logChatExchange, openChatTurn } from "./chatTurns";
import { commitSelection, threadSlot } from "./threadSlot";

const API = "https://house.example/api";
const fetchMock = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.stubGlobal("fetch", fetchMock);
});
afterEach(() => {
  vi.unstubAllGlobals();
  // Also drops queued answers that a test didn't use, which would otherwise be served to the next
  // one.
  fetchMock.mockReset();
});

/**
 * Only for requests with a JSON body: without a call or a body, parsing the text "undefined"
 * throws and fails the test.
 */
const sent = (index = 0) => {
  const [address, request] = fetchMock.mock.calls[index] ?? [];
  return { address, method: request?.method, keepalive: request?.keepalive, body: JSON.parse(String(request?.body)) };
};

test("a turn is opened with the member's words and closed with the reply", async () => {
  fetchMock.mockResolvedValueOnce(Response.json({ conv_id: "c1", user_id: "u1", reply_id: "r/1", clipped: true }));
  const receipt = await openChatTurn(API, "token", "client-concierge", "c1", "Hello");
  expect(receipt).toEqual({ convId: "c1", userId: "u1", replyId: "r/1", clipped: true });
  expect(sent().body).toEqual({
    surface: "client-concierge",
    conv_id: "c1",
    user_text: "Hello",
    note: "",
    client_id: null,
  });

  fetchMock.mockResolvedValueOnce(Response.json({ clipped: true }));
  const context = { web_run_ids: ["w1"] };
  expect(await closeChatTurn(API, "token", "r/1", "Good morning.", false, context)).toEqual({
    ok: true,
    clipped: true,
  });
  // The slash in the id has to be encoded, or it would split the path into another segment.
  expect(sent(1)).toMatchObject({
    address: `${API}/workspace/chat-turn/r%2F1`,
    method: "PATCH",
    body: { assistant_text: "Good morning.", partial: false, context },
  });
});

test("a turn whose ids are numbers can be closed", async () => {
  fetchMock.mockResolvedValueOnce(Response.json({ conv_id: 7, user_id: 12, reply_id: 13 }));
  const receipt = await openChatTurn(API, "token", "client-concierge", "7", "Hello");
  expect(receipt).toEqual({ convId: "7", userId: "12", replyId: "13", clipped: false });
});

test("a turn and an exchange whose answers are lost are at the House once", async () => {
  const message = (id: string, who: string, text: string) => ({ id, who, text, partial: false });
  const kept = [message("u1", "user", "Hello"), message("r1", "house", "Good day."), message("u2", "user", "Hello")];
  const lost = () => fetchMock.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const showHistory = (...messages: object[]) => fetchMock.mockResolvedValueOnce(Response.json({ messages }));
  const open = () => openChatTurn(API, "token", "client-concierge", "c1", "Hello");
  // The open fails without an answer, so the history is searched from its newest pair for "Hello"
  // with an empty reply. It finds u2 and r2, the place already reserved, and doesn't post again.
  lost();
  showHistory(...kept, message("r2", "house", ""));
  expect(await open()).toMatchObject({ userId: "u2", replyId: "r2" });
  lost();
  // Here "Hello" is followed by "Good day." and not by an empty reply. That is an earlier,
  // finished exchange, so the turn is posted a second time and becomes u3 and r3.
  showHistory(...kept.slice(0, 2));
  fetchMock.mockResolvedValueOnce(Response.json({ user_id: "u3", reply_id: "r3" }));
  expect(await open()).toMatchObject({ userId: "u3", replyId: "r3" });

  const logAgain = (context?: object) =>
    logChatExchange(API, "token", "client-concierge", "Hello", "Good day.", "c1", false, context, true);
  // This time the history can't be read. Whether the exchange is there stays unknown, so nothing
  // is posted and the answer is false.
  lost();
  expect(await logAgain()).toBe(false);
  fetchMock.mockClear();
  // The newest message u2 has no reply and is passed over; the pair u1 and r1 matches. The one
  // request is the history's, without a post.
  showHistory(...kept);
  expect(await logAgain()).toBe(true);
  expect(fetchMock).toHaveBeenCalledOnce();

  // An earlier one in the same words has another card, or has it no more.
  const proposing = (...keys: string[]) => ({ inline_cards: keys.map((dedup_key) => ({ dedup_key })) });
  // Each round logs a reply that proposes "b". A stored one with "a" or without cards is another
  // exchange, so reading and posting make two requests; one with "b" is the same, and reading is
  // enough.
  for (const [before, requests] of [
    [proposing("a"), 2],
    [{ ...proposing(), card_dismissed: true }, 2],
    [proposing("b"), 1],
  ] as const) {
    fetchMock.mockClear();
    showHistory(kept[0] ?? {}, { ...kept[1], context: before });
    fetchMock.mockResolvedValueOnce(Response.json({}));
    expect(await logAgain(proposing("b"))).toBe(true);
    expect(fetchMock).toHaveBeenCalledTimes(requests);
  }

  // The member has dismissed its card before the line came back.
  noteCardDecision((card) => (card.dedup_key === "b" ? null : card));
  // The last round posted nothing, so its queued answer is still there. Clearing the calls would
  // leave it to be served in place of the history.
  fetchMock.mockReset();
  showHistory(kept[0] ?? {}, { ...kept[1], context: proposing("b") });
  // The decision is applied to the stored cards and to those being logged, so both sides end up
  // without "b" and match. Applied to one side only, they would differ and the exchange would be
  // stored twice.
  expect(await logAgain(proposing("b"))).toBe(true);
  expect(fetchMock).toHaveBeenCalledOnce();
});

test("where something else than the conversation isn't there, the member stays in theirs", async () => {
  const slot = threadSlot(API, "token", "client-concierge");
  await slot.ready;
  commitSelection(slot, "mine", slot.version);
  // Opening a conversation works, but writing fails with 404 in the old and the new one alike. The
  // selection moves only after the second write has succeeded, so the slot keeps "mine".
  fetchMock.mockImplementation(async (address) =>
    String(address).endsWith("/chat-threads") ? Response.json({ id: "other" }) : new Response("", { status: 404 }),
  );
  await expect(openChatTurn(API, "token", "client-concierge", "mine", "Hello")).rejects.toThrow("404");
  expect(slot.id).toBe("mine");
});

test("what is said in a conversation that another window has archived goes into a new one, opened once", async () => {
  const gone = () => Response.json({ detail: "That conversation is no longer there." }, { status: 404 });
  let opened = 0;
  let mayOpen = false;
  fetchMock.mockImplementation(async (address, request) => {
    const { conv_id } = JSON.parse(String(request?.body));
    if (String(address).endsWith("/chat-threads")) {
      opened += 1;
      return mayOpen ? Response.json({ id: "next" }) : new Response("", { status: 503 });
    }
    return conv_id === "next" ? Response.json({ conv_id, user_id: "u1", reply_id: "r1" }) : gone();
  });
  const open = () => openChatTurn(API, "token", "client-concierge", "archived", "Hello");
  const log = () => logChatExchange(API, "token", "client-concierge", "Hello", "Good day.", "archived");
  await expect(open()).rejects.toThrow("503");
  expect(await log()).toBe(false);
  // A failed opening is forgotten, so the log tries again by itself instead of inheriting the
  // failure.
  expect(opened).toBe(2);

  mayOpen = true;
  // Both are refused in "archived" at about the same time. The first to notice stores its opening
  // as a promise and the other waits for the same one, so the count rises by one only.
  expect(await Promise.all([open(), log()])).toEqual([
    expect.objectContaining({ convId: "next", replyId: "r1" }),
    true,
  ]);
  expect(opened).toBe(3);
  // That one is archived, too: whoever has moved there opens the next, nobody else.
  fetchMock.mockImplementation(async () => gone());
  fetchMock.mockClear();
  await expect(open()).rejects.toThrow("no longer there");
  // One write to "archived" and one to its known successor "next". The second refusal is passed
  // on, and no further conversation is opened.
  expect(fetchMock).toHaveBeenCalledTimes(2);
});

test("a change that is answered with an empty body has been made", async () => {
  // Without a body there is still a record to read `clipped` from. If reading it threw, a change
  // that was made would be reported as failed.
  fetchMock.mockImplementation(async () => new Response(null, { status: 204 }));
  expect(await closeChatTurn(API, "token", "r1", "Good morning.")).toEqual({ ok: true, clipped: false });
  await patchChatThread(API, "token", "c1", { pinned: true });
});

test("a turn that can't be closed says so and never fails", async () => {
  expect(await closeChatTurn(API, "token", null, "Good morning.")).toEqual({ ok: false, clipped: false });
  expect(fetchMock).not.toHaveBeenCalled();
  // Not a 403 or 404, so `isRefused` is left out and another try may still help.
  fetchMock.mockResolvedValueOnce(new Response("", { status: 500 }));
  expect(await closeChatTurn(API, "token", "r1", "Good morning.")).toEqual({ ok: false, clipped: false });
});

test("a closing page sends what was seen before it is gone", async () => {
  // Nobody awaits this request, so its failure has to be swallowed inside, or it would surface as
  // an unhandled rejection.
  fetchMock.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  closeChatTurnOnUnload(API, "token", "r1", "Good mor");
  // Read without waiting: the request must have gone out within the call itself, since a closing
  // page may not get to run anything later.
  expect(sent()).toMatchObject({
    method: "PATCH",
    keepalive: true,
    body: { assistant_text: "Good mor", partial: true },
  });
});

test("exchange logs outlive the page as far as the browser's allowance goes", async () => {
  const answers: ((reply: Response) => void)[] = [];
  fetchMock.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  // Counted in bytes: each of these letters takes two.
  const log = () => logChatExchange(API, "token", "client-concierge", "Hello", "é".repeat(20_000), "c1");
  // Each body has a little over 40,000 bytes. The first fits into the allowance of 61,440, both
  // together don't, so the second goes without keepalive. Counted in characters, both would have
  // seemed to fit.
  const both = [log(), log()];
  expect([sent(0).keepalive, sent(1).keepalive]).toEqual([true, false]);

  // A failed request has to give back its bytes like a successful one. Otherwise the third log
  // would find some 40,000 still taken and lose its keepalive.
  answers[0]?.(new Response("", { status: 500 }));
  answers[1]?.(Response.json({}));
  expect(await Promise.all(both)).toEqual([false, true]);
  void log();
  expect(sent(2).keepalive).toBe(true);
});
