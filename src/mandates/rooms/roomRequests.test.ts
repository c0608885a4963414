import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { formatMinorAmount } from "../../ui/formats/moneyText";
import {
  loadRoom,
  mapRoomActionError,
  sendRoomMessage,
  submitRoomOffer,
  uploadChecklistDocument,
  uploadRoomDocument,
} from "./roomRequests";

// With the clock at 10:00 UTC on 23 December, an offer of seven days must end at 10:00 on 30
// December.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse("2026-12-23T10:00:00Z") }));
// Real timers and any stubbed globals come back after each test, so one test's House doesn't
// answer the next one's requests.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The id is compared as text: the number 42 answers for "42", while "DR-1" under the path of room
// 43 is refused rather than shown as that room.
test("a room's record counts only as the one that was asked for", async () => {
  standInHouse({
    "GET /client/room/42": { id: 42, offers: [{ v: 1 }, { v: 2 }], documents: { checklist: [{ id: 7 }] } },
    "GET /client/room/43": { id: "DR-1" },
  });
  // The offers come out with the later version first, and the checklist is lifted out of
  // `documents` to the top of the record.
  expect(await loadRoom("42")).toMatchObject({ id: "42", offers: [{ v: 2 }, { v: 1 }], checklist: [{ id: "7" }] });
  await expect(loadRoom("43")).rejects.toThrow("Room record did not match.");
});

// Ids are compared and put into paths as text later on, so numbers have to be turned into strings
// when the room is read.
test("a room's papers may be known by numbers", async () => {
  standInHouse({
    "GET /client/room/42": {
      id: 42,
      documents: { dossier_assets: [7] },
      terms: [{ pdf_node_id: 8, sign_status: { sealed_node_id: 9 } }, { doc_node: 10 }],
      messages: [{ attachment_node: 11 }],
    },
  });
  // The second term has no `pdf_node_id` of its own: its `doc_node` 10 is what fills that field.
  expect(await loadRoom("42")).toMatchObject({
    dossier_assets: ["7"],
    terms: [{ pdf_node_id: "8", sign_status: { sealed_node_id: "9" } }, { pdf_node_id: "10" }],
    messages: [{ attachment_node: "11" }],
  });
});

// Codes count only with a 409, and may stand in `detail` as text, in a `detail` record, or beside
// it. With a 400 the same "room_closed" is just the refusal's sentence. A `detail` that is a list
// gives way to `message`, and a reply without any sentence gives the fallback.
test.each([
  [409, { detail: { code: "offer_pending" } }, "An offer is already with the desk."],
  [409, { detail: "offer_pending: one is open" }, "An offer is already with the desk."],
  [409, { code: "room_closed" }, "This room has concluded"],
  [400, { detail: "room_closed" }, "room_closed"],
  [409, { detail: ["price"], message: "Name a price." }, "Name a price."],
  [500, { detail: { code: "x" } }, "Otherwise."],
])("a refusal with %i and %o reads “%s…”", (status, reply, words) => {
  // The pattern is tied to the start only, so a row may give just the first words of a longer
  // sentence.
  expect(mapRoomActionError(status, reply, "Otherwise.")).toMatch(new RegExp(`^${words}`));
});

/**
 * An entry with nothing optional filled in. Its blanks must stay out of the request, also the
 * conditions that are one space, and the empty financing stands for cash.
 */
const offer = { financing: "", incentives: [], deposit: "", closing: "", conditions: " ", validDays: 7 };

test("an offer goes out in hundredths, and without a price not at all", async () => {
  const sent = standInHouse({ "POST /client/room/DR-1/offers": { note: "It is with Nadia." } });
  // A price of 0 is refused before any request is made, which is why the list of bodies below has
  // one entry and not two.
  await expect(submitRoomOffer("DR-1", { ...offer, price: 0 })).rejects.toThrow("Enter the price");
  // The first label is trimmed on its way out. The second is blank once trimmed, so its row is
  // dropped although it has a value.
  const incentives = [
    { label: " Service charges waived ", value: 2 },
    { label: " ", value: 9 },
  ];
  expect(await submitRoomOffer("DR-1", { ...offer, price: 5, incentives, deposit: "10" })).toBe("It is with Nadia.");
  // Prices and incentives go out times 100: 5 becomes 500 and 2 becomes 200. The deposit "10"
  // stays a percentage and only turns into a number.
  expect(sent.map(({ body }) => body)).toEqual([
    {
      ...{ price_minor: 500, currency: "AED", financing_type: "cash", deposit_pct: 10 },
      incentives: [{ label: "Service charges waived", value_minor: 200 }],
      expires_at: "2026-12-30T10:00:00.000Z",
    },
  ]);
});

test("an offer stands for its days by the House's clock, whatever the device's says", async () => {
  const aDay = 86_400_000;
  const tomorrow = new Date(Date.now() + aDay).toUTCString();
  // The reply's `Date` header is a day ahead of the device. The room has to be loaded before the
  // offer is made, since that reply is what tells the House's time.
  const sent = standInHouse({
    "GET /client/room/DR-1": () => Response.json({ id: "DR-1" }, { headers: { Date: tomorrow } }),
  });
  await loadRoom("DR-1");
  await submitRoomOffer("DR-1", { ...offer, price: 5 });
  // The offer ends seven days after the House's 24 December, so on the 31st. A precision of -4
  // allows a difference of less than 5 seconds.
  expect(Date.parse(String(sent.at(-1)?.body.expires_at))).toBeCloseTo(Date.parse(tomorrow) + 7 * aDay, -4);
});

test("a message whose answer was lost goes out again only if the room doesn't have it", async () => {
  // One object that both routes share: what a post adds is there when the room is next read.
  const room = { id: "DR-2", messages: [] as object[] };
  const sent = standInHouse({
    "GET /client/room/DR-2": room,
    "POST /client/room/DR-2/messages": ({ body, file }) => {
      const attachment_node = file && "F1";
      room.messages.push({ id: room.messages.length + 1, author_kind: "client", body, attachment_node });
      // The message is recorded before the connection breaks, so the room has it while the sender
      // gets a failure.
      if (room.messages.length === 1) throw new TypeError("Failed to fetch");
      return {};
    },
  });
  const send = (file?: File) => sendRoomMessage("DR-2", { body: "Is the lift new? ", file });
  await expect(send(new File(["x"], "lift.jpg"))).rejects.toThrow("did not answer");
  // A reload has taken the file out of its form.
  await send();
  // The second call finds the first letter in the room by its words and settles it without posting
  // again.
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toHaveLength(1);
  // The same words once more are another message.
  await send();
  // The lost letter was settled by the call before, so equal words now count as new and are
  // posted.
  expect(room.messages).toHaveLength(2);
});

test("the page asks before it goes from the press on that sends the desk a file, also while the room is read", async () => {
  standInHouse({ "GET /client/room/DR-4": { id: "DR-4" }, "POST /client/room/DR-4/messages": {} });
  const sent = sendRoomMessage("DR-4", { body: "", file: new File(["x"], "plan.pdf") });
  // Checked without awaiting first: the hold has to be set in the same turn as the call, before
  // the room is read.
  expect(isPageHeld()).toBe(true);
  await sent;
  expect(isPageHeld()).toBe(false);
});

test("of two papers that leave at once, only the one that the desk lacks goes out again", async () => {
  const checklist = ["deed", "visa"].map((id) => ({ id, state: "requested" }));
  // `delete` answers true only the first time for an id, so the first post of each paper fails and
  // a later one would succeed.
  const lost = new Set(["deed", "visa"]);
  // The message in the room doesn't say which paper it brought. Only the state of the checklist
  // entry can tell whether one has arrived.
  const sent = standInHouse({
    "GET /client/room/DR-3": () => ({
      id: "DR-3",
      checklist,
      messages: [{ id: 1, author_kind: "client", attachment_node: "F1" }],
    }),
    "POST /client/room/DR-3/messages": ({ checklist_id: id }) => {
      // The deed is marked as received before its answer is lost. The visa stays "requested", so
      // it is truly missing.
      if (id === "deed") checklist[0] = { id, state: "received" };
      if (lost.delete(String(id))) throw new TypeError("Failed to fetch");
      return {};
    },
  });
  // Both first sends reject, and `allSettled` waits for both. The fixed `lastModified` makes each
  // file count as the same one in the second round.
  const send = () =>
    Promise.allSettled(
      ["deed", "visa"].map((id) =>
        uploadChecklistDocument("DR-3", id, new File(["x"], `${id}.pdf`, { lastModified: 1 })),
      ),
    );
  await send();
  await send();
  const posted = sent.filter(({ route }) => route.startsWith("POST")).map(({ body }) => body.checklist_id);
  expect(posted).toEqual(["deed", "visa", "visa"]);
});

// The file holds one byte. An attachment of size 1 is taken for it and nothing more is sent; one
// of size 9 is another paper, so the file is posted again.
test.each([
  { size: 1, posts: 1, whose: "its own" },
  // It went through the checklist, or came from the member's phone.
  { size: 9, posts: 2, whose: "another one" },
])("a paper that got no answer, sent again where $whose is in the room since, goes out $posts times", async (met) => {
  const messages: object[] = [];
  // Each read gets a copy of the list, so a later post can't change what was read before.
  const sent = standInHouse({
    "GET /client/room/DR-5": () => ({ id: "DR-5", messages: [...messages] }),
    "GET /documents/F1": { size: met.size },
    "POST /client/room/DR-5/messages": () => {
      messages.push({ id: `L-${met.size}-${messages.length}`, author_kind: "client", attachment_node: "F1" });
      if (messages.length === 1) throw new TypeError("Failed to fetch");
      return {};
    },
  });
  const bank = new File(["x"], "bank.pdf", { lastModified: 1 });
  await expect(uploadRoomDocument("DR-5", bank)).rejects.toThrow("did not answer");
  await uploadRoomDocument("DR-5", bank);
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toHaveLength(met.posts);
});

// A missing currency reads as AED, and so does an empty one. A missing amount reads as a dash, so
// it can't be mistaken for the real amount 0.
test.each([
  [150, undefined, "AED 1.50"],
  [0, "", "AED 0.00"],
  [5, "USD", "USD 0.05"],
  [undefined, "AED", "—"],
])("%s hundredths of %s read %s", (amount, currency, text) => {
  expect(formatMinorAmount(amount, currency)).toBe(text);
});
