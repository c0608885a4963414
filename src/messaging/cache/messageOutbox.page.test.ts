import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { clearPushStateOnSessionEnd } from "../push/sessionEndCleanup";
import { clearMessageCache, readCachedMessages, writeCachedMessages } from "./messageCache";
import { flushOutbox, listOutboxMessages, ownCacheKey, putOutboxMessage, watchOutbox } from "./messageOutbox";

beforeEach(async () => {
  // The token comes first, as ownCacheKey derives the account from it.
  storeToken("own");
  await clearMessageCache(ownCacheKey());
});
// A stubbed fetch would otherwise go on answering in the next test.
afterEach(() => vi.unstubAllGlobals());

/**
 * The body doubles as clientTempId and so ends up in the row's key: queuing the same body twice
 * for one account replaces the first row.
 */
const queue = (cid: string, body: string, createdAt: number, cards: object[] = []) =>
  putOutboxMessage(ownCacheKey(), { cid, body, createdAt, clientTempId: body, cards });
const waiting = async () => (await listOutboxMessages(ownCacheKey())).map(({ body }) => body);
const posts = (cid: string) => `POST /messaging/conversations/${cid}/messages`;
const shares = (cid: string) => `POST /messaging/conversations/${cid}/share-card`;
const unreachable = () => Promise.reject(new TypeError("Failed to fetch"));

test("queued texts go out once, in their order, each after the homes it names", async () => {
  const sent = standInHouse();
  // Queued in the wrong order on purpose: createdAt has to decide, not the order of filing.
  await queue("C-1", "second", 2);
  await queue("C-1", "first", 1, [{ ctype: "property", ref_id: "DH-1" }]);
  // The second call joins the flush that the first has begun, so nothing is sent twice.
  await Promise.all([flushOutbox(), flushOutbox()]);
  expect(sent.map(({ route, body }) => [route, body.ref_id ?? body.body])).toEqual([
    [shares("C-1"), "DH-1"],
    [posts("C-1"), "first"],
    [posts("C-1"), "second"],
  ]);
  expect(await waiting()).toEqual([]);
});

test("a conversation waits behind a text that found no House, and a home that went out isn't shared again", async () => {
  await queue("C-1", "first", 1, [{ ctype: "property", ref_id: "DH-1" }]);
  await queue("C-1", "second", 2);
  await queue("C-2", "elsewhere", 3);
  // The home goes out and the row is stored again without it before the text fails. C-1 is then
  // held, so "second" isn't tried, while C-2 goes on.
  const sent = standInHouse({ [posts("C-1")]: unreachable });
  await flushOutbox();
  expect(sent.map(({ route }) => route)).toEqual([shares("C-1"), posts("C-1"), posts("C-2")]);
  expect(await waiting()).toEqual(["first", "second"]);

  const later = standInHouse();
  await flushOutbox();
  expect(later.flatMap(({ body }) => body.body ?? [])).toEqual(["first", "second"]);
});

/**
 * By default this is the queued text itself, from the member's own account and new to the cache;
 * the cases below change what should tell it apart.
 */
const yes = (given = {}) => ({
  id: crypto.randomUUID(),
  sender_id: "AC-1",
  body: "Yes",
  created: Date.now(),
  ...given,
});
const AN_HOUR = 3_600_000;

// The number is how many posts two flushes make: 1 if the text is recognised, 2 if it goes out
// again. The last value shifts the House's Date header. With the House an hour ahead, a message
// stamped 30 minutes from now is 30 minutes old by its clock, and thus no copy of the new text.
test.each([
  ["has it", yes(), 1],
  ["has it by a clock that is an hour behind", yes({ created: Date.now() - AN_HOUR }), 1, -AN_HOUR],
  [
    "has one of half an hour ago by a clock that is an hour ahead",
    yes({ created: Date.now() + AN_HOUR / 2 }),
    2,
    AN_HOUR,
  ],
  ["knew it before", yes({ id: "M-1" }), 2],
  ["has it from somebody else", yes({ sender_id: "AC-2" }), 2],
  ["has one of an hour ago", yes({ created: Date.now() - AN_HOUR }), 2],
  ["has other words", yes({ body: "Yes!" }), 2],
])("a text whose answer was lost: the conversation %s", async (_what, message, times, houseAhead = 0) => {
  await writeCachedMessages(ownCacheKey(), "C-1", [{ id: "M-1" }]);
  await queue("C-1", "Yes", Date.now());
  const sent = standInHouse({
    "GET /messaging/profile": { account_id: "AC-1" },
    "GET /messaging/conversations/C-1/messages?limit=200": () =>
      Response.json([message], { headers: { Date: new Date(Date.now() + houseAhead).toUTCString() } }),
    // The request being answered is already in the list, so the first post fails and the second
    // succeeds.
    [posts("C-1")]: () => (sent.filter(({ route }) => route === posts("C-1")).length > 1 ? {} : unreachable()),
  });
  await flushOutbox();
  expect(await waiting()).toEqual(["Yes"]);
  // The row now carries what was known before the first try, so the conversation is asked before
  // anything is posted again.
  await flushOutbox();
  expect(await waiting()).toEqual([]);
  expect(sent.filter(({ route }) => route === posts("C-1"))).toHaveLength(times);
});

test("each try of a text or a card says to the House that it is the same one", async () => {
  await queue("C-1", "Yes", Date.now(), [{ ctype: "property", ref_id: "DH-1" }]);
  const keys: [string, string | null][] = [];
  vi.stubGlobal("fetch", async (address: string, { method, headers }: RequestInit = {}) => {
    if (method !== "POST") return Response.json([]);
    keys.push([address.replace(/.*\//, ""), new Headers(headers).get("Idempotency-Key")]);
    // Odd posts fail and even ones succeed: the first flush loses the card, the second gets it
    // through but loses the text, the third delivers the text. The key ends in the number of cards
    // left, hence "Yes-1" and then "Yes-0".
    return keys.length % 2 ? unreachable() : Response.json({});
  });
  for (let tries = 0; tries < 3; tries += 1) await flushOutbox();
  expect(keys).toEqual([
    ["share-card", "Yes-1"],
    ["share-card", "Yes-1"],
    ["messages", "Yes-0"],
    ["messages", "Yes-0"],
  ]);
});

test("whoever signs in while texts go out sends none of them", async () => {
  await queue("C-1", "first", 1);
  await queue("C-2", "second", 2);
  // The account changes while the first post is being answered. The second text was listed under
  // the old account, and the check just before sending stops it.
  const sent = standInHouse({ [posts("C-1")]: () => ({ changed: storeToken("other") }) });
  await flushOutbox();
  expect(sent.flatMap(({ body }) => body.body ?? [])).toEqual(["first"]);
  storeToken("own");
  expect(await waiting()).toEqual(["second"]);
});

test("a refused text is kept and holds up nobody", async () => {
  await queue("C-1", "refused", 1);
  await queue("C-1", "next", 2);
  // A refusal is stored with its row and doesn't hold the conversation, unlike a lost connection.
  standInHouse({ [posts("C-1")]: ({ body }) => (body === "refused" ? refused(403, "Not here.") : {}) });
  await flushOutbox();
  expect(await waiting()).toEqual(["refused"]);
});

test.each([
  ["in place", () => raise("zq:session-restored", { token: "own", me: null })],
  ["before anything is shown", () => raise("zorv:session-begun")],
])(
  "an ended session leaves no conversation on the device; the seat that returns %s finds its texts again",
  async (_where, comeBack) => {
    const sent = standInHouse();
    watchOutbox();
    const stop = clearPushStateOnSessionEnd();
    // This joins the flush that watchOutbox has started, so that it is over before "kept" is
    // queued.
    await flushOutbox();
    await queue("C-1", "kept", 1);
    // The blob address is dropped and the date becomes ISO text on the way into the cache.
    await writeCachedMessages(ownCacheKey(), "C-1", [{ id: "M-1", picture: "blob:here", sent: new Date(0) }]);
    expect(await readCachedMessages(ownCacheKey(), "C-1")).toEqual([{ id: "M-1", sent: "1970-01-01T00:00:00.000Z" }]);

    raise("zq:session-expired", undefined);
    stop();
    await vi.waitFor(async () => expect(await readCachedMessages(ownCacheKey(), "C-1")).toEqual([]));
    // Somebody else gets nothing of it, and takes nothing along.
    storeToken("other");
    comeBack();
    await flushOutbox();
    await clearMessageCache(ownCacheKey());
    expect(sent).toEqual([]);
    storeToken("own");
    comeBack();
    // The event starts a flush that nobody can await, so the test polls for its result.
    await vi.waitFor(() => expect(sent.map(({ body }) => body.body)).toEqual(["kept"]));
  },
);
