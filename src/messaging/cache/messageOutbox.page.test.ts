import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { clearMessageCache, readCachedMessages, writeCachedMessages } from "./messageCache";
import { flushOutbox, listOutboxMessages, ownCacheKey, putOutboxMessage, watchOutbox } from "./messageOutbox";

beforeEach(async () => {
  storeToken("own");
  await clearMessageCache();
});
afterEach(() => vi.unstubAllGlobals());

const queue = (cid: string, body: string, createdAt: number, cards: object[] = []) =>
  putOutboxMessage(ownCacheKey(), { cid, body, createdAt, clientTempId: body, cards });
const waiting = async () => (await listOutboxMessages(ownCacheKey())).map(({ body }) => body);
const posts = (cid: string) => `POST /messaging/conversations/${cid}/messages`;
const shares = (cid: string) => `POST /messaging/conversations/${cid}/share-card`;
const unreachable = () => Promise.reject(new TypeError("Failed to fetch"));

test("queued texts go out once, in their order, each after the homes it names", async () => {
  const sent = standInHouse();
  await queue("C-1", "second", 2);
  await queue("C-1", "first", 1, [{ ctype: "property", ref_id: "DH-1" }]);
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
  const sent = standInHouse({ [posts("C-1")]: unreachable });
  await flushOutbox();
  expect(sent.map(({ route }) => route)).toEqual([shares("C-1"), posts("C-1"), posts("C-2")]);
  expect(await waiting()).toEqual(["first", "second"]);

  const later = standInHouse();
  await flushOutbox();
  expect(later.map(({ body }) => body.body)).toEqual(["first", "second"]);
});

test("a refused text is kept and holds up nobody", async () => {
  await queue("C-1", "refused", 1);
  await queue("C-1", "next", 2);
  standInHouse({ [posts("C-1")]: ({ body }) => (body === "refused" ? refused(403, "Not here.") : {}) });
  await flushOutbox();
  expect(await waiting()).toEqual(["refused"]);
});

test.each([
  ["in place", () => raise("zq:session-restored", { token: "own", me: null })],
  ["before anything is shown", () => raise("zorv:session-begun")],
])(
  "an ended session leaves nothing on the device; the seat that returns %s finds its texts again",
  async (_where, comeBack) => {
    const sent = standInHouse();
    watchOutbox();
    await flushOutbox();
    await queue("C-1", "kept", 1);
    await writeCachedMessages(ownCacheKey(), "C-1", [{ id: "M-1", picture: "blob:here", sent: new Date(0) }]);
    expect(await readCachedMessages(ownCacheKey(), "C-1")).toEqual([{ id: "M-1", sent: "1970-01-01T00:00:00.000Z" }]);

    raise("zq:session-expired", undefined);
    await vi.waitFor(async () => expect(await waiting()).toEqual([]));
    expect(await readCachedMessages(ownCacheKey(), "C-1")).toEqual([]);
    // Somebody else gets nothing of it.
    storeToken("other");
    comeBack();
    storeToken("own");
    comeBack();
    await vi.waitFor(() => expect(sent.map(({ body }) => body.body)).toEqual(["kept"]));
  },
);
