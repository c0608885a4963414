import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { readReferences } from "../../chat/composer/useContextChips";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { storeToken } from "../../session/sessionStore";
import { refused, type SentRequest, standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { clearMessageCache } from "../cache/messageCache";
import { flushOutbox, listOutboxMessages, ownCacheKey, putOutboxMessage } from "../cache/messageOutbox";
import {
  ATTACHMENT_MAX_BYTES,
  attachFile,
  conversationDraft,
  sendFailures,
  sendFile,
  sendMessage,
  takeBack,
  textsUnderWay,
} from "./sendMessage";
import { dropFile, waitingFiles } from "./waitingFiles";

const POST = "POST /messaging/conversations/C-1/messages";
const SHARE = "POST /messaging/conversations/C-1/share-card";
const ATTACH = "POST /messaging/conversations/C-1/attach";
const draft = conversationDraft("C-1");
/**
 * Fails as fetch does when there is no network: with a TypeError and no status.
 */
const unreachable = () => Promise.reject(new TypeError("Failed to fetch"));
const home = (id: string) =>
  ({
    key: id,
    kind: "property",
    id,
    title: `Home ${id}`,
    subtitle: "",
    badge: "",
    status: "ready",
    source: "mention",
  }) as const;

// The queue is cleared under the key of the account that the token has just set, the one that the
// helpers below read.
beforeEach(async () => {
  storeToken("own");
  await clearMessageCache(ownCacheKey());
  changeKeptText(draft, "");
  for (const file of waitingFiles.read()) dropFile(file);
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Leaves out the reads that sending makes along the way, such as those of the profile and the
 * messages.
 */
const posted = (sent: readonly SentRequest[]) => sent.filter(({ route }) => route.startsWith("POST"));

/** What the composer of the conversation holds. */
function written(): string {
  // Reads the draft through its updater, which hands back the same text and so changes nothing.
  // This works because the updater runs before the call returns.
  let text = "";
  changeKeptText(draft, (now) => {
    text = now;
    return now;
  });
  return text;
}
const waiting = async () => (await listOutboxMessages(ownCacheKey(), "C-1")).map(({ body }) => body);
/**
 * Waits until no text is under way, whether it was sent, refused or left in the queue. The wait
 * means something only as long as sendMessage registers the text before it returns.
 */
const send = async (text: string, chips: Parameters<typeof sendMessage>[2] = []) => {
  sendMessage("C-1", text, chips);
  await vi.waitFor(() => expect(textsUnderWay.get().size).toBe(0));
};

// A refusal for lack of permission also points to another way, one with words quotes them, and one
// without words leaves them out.
test.each([
  [
    refused(403, "You may only read here."),
    "You may only read here. This conversation is read-only for you — use “+ The House” to continue with the desk.",
  ],
  [
    refused(422, "That is too long."),
    "Your message was not sent — That is too long. It is still in the box; try again.",
  ],
  // Asked again and again, it would hold up all that is written after it.
  [refused(500, ""), "Your message was not sent. It is still in the box; try again."],
])(
  "a refused text is in the composer again, before what was begun meanwhile, with what it named",
  async (refusal, sentence) => {
    const sent = standInHouse({ [POST]: refusal });
    sendMessage("C-1", " Is it free? ", [home("H-1"), home("H-2")]);
    // Typed while the request is still out. The refused text comes back trimmed and in front of
    // it, with an empty line between: "Is it free?", then "And".
    changeKeptText(draft, "And");
    await vi.waitFor(() => expect(sendFailures.read("C-1")).toBe(sentence));
    expect(written()).toBe("Is it free?\n\nAnd");
    // Homes go out one by one before the words. A share is told by its ref_id, the text by its
    // body.
    expect(sent.map(({ route, body }) => [route, body.ref_id ?? body.body])).toEqual([
      [SHARE, "H-1"],
      [SHARE, "H-2"],
      [POST, "Is it free?"],
    ]);
    // Both homes have gone out.
    expect(readReferences(draft)).toBeNull();
    // A refused text lives in the composer alone; if it also stayed in the queue, it would go out
    // a second time.
    expect(await waiting()).toEqual([]);
  },
);

test("what is refused on its way out keeps what hasn't gone, with or without words", async () => {
  // The first home is taken and the second refused, so only H-2 may be attached again.
  const answers = { [SHARE]: ({ ref_id }: Record<string, unknown>) => (ref_id === "H-2" ? refused(403, "No.") : {}) };
  for (const text of ["Two homes", ""]) {
    const sent = standInHouse(answers);
    sendMessage("C-1", text, [home("H-1"), home("H-2")]);
    await vi.waitFor(() => expect(readReferences(draft)?.attachments.map(({ title }) => title)).toEqual(["Home H-2"]));
    expect(written()).toBe(text);
    // The conversation itself may well be open to them.
    expect(sendFailures.read("C-1")).toBe("Your message was not sent — No. It is still in the box; try again.");
    // The refused share ends the sending: the words "Two homes" are never posted.
    expect(sent.map(({ route }) => route)).toEqual([SHARE, SHARE]);
    sendMessage("C-1", "", []);
    changeKeptText(draft, "");
  }
});

// Neither a broken connection nor a 504 tells whether the home was taken. The member is told just
// that, and the home stays attached for another try.
test.each([unreachable, refused(504, "")])("a home whose answer is lost isn't said to be unsent", async (lost) => {
  standInHouse({ [SHARE]: lost });
  await send("", [home("H-1")]);
  expect(sendFailures.read("C-1")).toMatch(/^The House did not answer\. It may have taken this/);
  expect(readReferences(draft)?.attachments).toHaveLength(1);
});

// Unlike a home, a text has a stored queue to wait in, so the composer stays empty and no failure
// is shown.
test.each([unreachable, refused(502, "")])(
  "a text that finds no House waits in the queue alone, and goes out before the next one",
  async (away) => {
    standInHouse({ [POST]: away });
    await send("first");
    expect([written(), sendFailures.read("C-1"), await waiting()]).toEqual(["", "", ["first"]]);

    // The House can be reached again from here on. Sending "second" first empties the queue, which
    // keeps the order in which the texts were written.
    const sent = standInHouse();
    await send("second");
    expect(posted(sent).map(({ body }) => body.body)).toEqual(["first", "second"]);
    expect(await waiting()).toEqual([]);
  },
);

test("a file that finds no House waits in the page until the network returns; a refused one until the member decides", async () => {
  const states = () => waitingFiles.read().map(({ state }) => state);
  standInHouse({ [ATTACH]: unreachable });
  attachFile("C-1", new File(["plan"], "plan.pdf", { type: "application/pdf" }));
  await vi.waitFor(() => expect(states()).toEqual(["waiting"]));
  // The page is held back from leaving for as long as the file waits in it.
  expect(isPageHeld()).toBe(true);

  standInHouse({ [ATTACH]: refused(415, "Nobody reads that here.") });
  // The browser's own event for a returned network sets off the next try, which now meets a
  // refusal.
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(states()).toEqual(["refused"]));
  expect(sendFailures.read("C-1")).toBe("“plan.pdf” was not sent — Nobody reads that here.");

  const sent = standInHouse();
  // A refused file is left alone by this event; only the call to sendFile below sends it. The
  // single request further down shows that the two don't both do so.
  window.dispatchEvent(new Event("online"));
  const [file] = waitingFiles.read();
  if (file) await sendFile(file);
  expect(posted(sent).map(({ route, body }) => [route, body.name, body.data])).toEqual([
    [ATTACH, "plan.pdf", "data:application/pdf;base64,cGxhbg=="],
  ]);
  expect([states(), isPageHeld()]).toEqual([[], false]);
});

test("a file of 25 MB goes out, a larger and an empty one are told of", async () => {
  const sent = standInHouse();
  // An own property covers the size that the file would report, so no 25 MB have to be made for
  // the test.
  const sized = (size: number) => Object.defineProperty(new File(["tour"], "tour.mp4"), "size", { value: size });
  attachFile("C-1", sized(ATTACHMENT_MAX_BYTES + 1));
  expect(sendFailures.read("C-1")).toBe("That file is larger than 25 MB and was not sent.");
  attachFile("C-1", new File([], "plan.pdf"));
  expect(sendFailures.read("C-1")).toBe("plan.pdf is empty. Please choose another file.");
  // Exactly the limit is still allowed, while one byte more was refused above. A file that is
  // accepted also clears the failure told before.
  attachFile("C-1", sized(ATTACHMENT_MAX_BYTES));
  expect(sendFailures.read("C-1")).toBe("");
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toEqual([ATTACH]));
});

const PROFILE = "GET /messaging/profile";
const MESSAGES = "GET /messaging/conversations/C-1/messages?limit=200";

test("a file and a home that arrived without an answer don't go out again", async () => {
  const messages: object[] = [];
  // These are 80,000 letters. The stream below delivers them all but never closes, so a comparison
  // that waited for its end would never finish.
  const plan = "plan".repeat(20_000);
  // A slow line has yet to bring the rest.
  const begun = new ReadableStream({ start: (line) => line.enqueue(new TextEncoder().encode(plan)) });
  // Records the message and then fails: the House has it, but the sender doesn't hear of it. The
  // first one gets the id M-0, whose content the route for attachments serves.
  const arrives = (meta: object) => () => {
    const id = `M-${messages.length}`;
    messages.push({ id, sender_id: "AC-1", created: Date.now(), body: "", meta });
    return unreachable();
  };
  const sent = standInHouse({
    [PROFILE]: { account_id: "AC-1" },
    [MESSAGES]: () => messages,
    [ATTACH]: arrives({ path: "/file", name: "Résumé.pdf" }),
    "GET /messaging/conversations/C-1/attachments/M-0": () => new Response(begun),
    [SHARE]: arrives({ card: { ctype: "property", ref_id: "H-1" } }),
  });
  // As a Mac names it.
  attachFile("C-1", new File([plan], "Résumé.pdf".normalize("NFD")));
  await vi.waitFor(() => expect(waitingFiles.read().map(({ state }) => state)).toEqual(["waiting"]));
  // The next try looks among the messages first, finds the file there and lets it go without a
  // second request.
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(waitingFiles.read()).toEqual([]));
  // The answer to this first share is lost, so the home stays attached. The second send finds its
  // card among the messages and only clears it away.
  await send("", [home("H-1")]);
  expect(readReferences(draft)?.attachments).toHaveLength(1);
  await send("", [home("H-1")]);
  expect(readReferences(draft)).toBeNull();
  expect(posted(sent).map(({ route, body }) => [route, body.name])).toEqual([
    [ATTACH, "Résumé.pdf"],
    [SHARE, undefined],
  ]);
});

// The two lists hold the numbers of tries, counted from 0: those in the first never reach the
// House, those in the second are recorded but go unanswered.
test.each([
  ["each is answered", [], []],
  ["the first never arrives", [0], []],
  ["the first arrives without an answer", [], [0]],
  ["the second never arrives", [1], []],
  ["both arrive without an answer", [], [0, 1]],
  ["each is lost at first, one of them after it has arrived", [0], [2]],
])(
  "two photos of one name, and a third from the member's phone, are each at the House once, where %s",
  async (_, gone, unheard) => {
    const messages: { data: string }[] = [];
    const answers: Parameters<typeof standInHouse>[0] = {
      [PROFILE]: { account_id: "AC-1" },
      [MESSAGES]: () => messages,
    };
    const arrives = (data: string) => {
      const id = `M-${crypto.randomUUID()}`;
      const meta = { path: "/file", name: "image.jpg" };
      messages.push({ id, sender_id: "AC-1", created: Date.now(), meta, data } as never);
      answers[`GET /messaging/conversations/C-1/attachments/${id}`] = () => new Response(data);
    };
    let tries = 0;
    answers[ATTACH] = ({ data }) => {
      // Counts every request, also a repeated one, so a number means a try and not a certain
      // photo.
      const own = tries++;
      if (gone.includes(own)) return unreachable();
      arrives(atob(String(data).split(",")[1] ?? ""));
      return unheard.includes(own) ? unreachable() : {};
    };
    standInHouse(answers);
    for (const photo of ["one", "two"]) attachFile("C-1", new File([photo], "image.jpg"));
    await vi.waitFor(() => expect(tries).toBe(2));
    // Has the same name and the same length as the other two, three bytes. Only its content shows
    // that it is neither of them; taken for a lost photo, it would keep that one from being sent.
    arrives("six");
    // The event is repeated at every check, since a file may need more than one try before it
    // leaves the list.
    await vi.waitFor(() => {
      window.dispatchEvent(new Event("online"));
      expect(waitingFiles.read()).toEqual([]);
    });
    // Sorted, because the order of arrival differs from case to case. A photo sent twice or lost
    // would change the list.
    expect(messages.map(({ data }) => data).sort()).toEqual(["one", "six", "two"]);
  },
);

test("a text that was refused while it waited is brought back once by a press, and by nothing else", async () => {
  standInHouse({ [POST]: unreachable });
  await send("first");
  const sent = standInHouse({ [POST]: refused(422, "That is too long.") });
  // The first round meets the refusal and notes it on the entry; the second must pass that entry
  // by, so there is one request in all.
  await flushOutbox();
  await flushOutbox();
  expect(posted(sent)).toHaveLength(1);
  expect(written()).toBe("");
  const [entry] = await listOutboxMessages(ownCacheKey(), "C-1");
  expect(entry?.refusal).toBe("That is too long.");
  const press = async () => entry && takeBack(entry);
  // Two presses at once and a late third one bring the text back a single time. Otherwise the
  // draft would hold "first" more than once.
  await Promise.all([press(), press()]);
  // Its row may stand there for another moment.
  await press();
  expect([written(), await waiting()]).toEqual(["first", []]);
});

test("texts of two conversations never meet", async () => {
  standInHouse({ [POST]: refused(403, "No.") });
  // A text of another conversation is already in the same account's queue when this one is
  // refused. It must stay there, and neither the words nor the failure may cross over.
  await putOutboxMessage(ownCacheKey(), { cid: "C-2", body: "elsewhere", createdAt: 1, clientTempId: "x" });
  await send("for the agent");
  expect(written()).toBe("for the agent");
  expect(sendFailures.read("C-2")).toBe("");
  expect((await listOutboxMessages(ownCacheKey(), "C-2")).map(({ body }) => body)).toEqual(["elsewhere"]);
});

// The last one: from here on this page has no database.
test("a text goes out after a moment where the browser's database never opens", async () => {
  // The request that comes back never fires an event, so the database neither opens nor fails. The
  // text must give up waiting by itself, and within the second that vi.waitFor allows by default.
  const opening = vi.spyOn(indexedDB, "open").mockReturnValue({} as IDBOpenDBRequest);
  onTestFinished(() => opening.mockRestore());
  const sent = standInHouse();
  sendMessage("C-1", "Is it free?", []);
  await vi.waitFor(() => expect(posted(sent).map(({ body }) => body.body)).toEqual(["Is it free?"]));
});
