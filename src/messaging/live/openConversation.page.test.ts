/*
 * Drives the live link and an opened conversation through a database held in memory and a House
 * answered by route. A test names the answers, starts the link, opens C-1 on it, then plays the
 * database's part with `tell` and `refuse` and looks at what is shown or sent. Start-up is
 * asynchronous, so a listener or mode has to be awaited first: told any earlier, documents reach
 * nobody. `link` and `open` are shared so that the cleanup can end them even after a failed
 * expectation.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { clearMessageCache } from "../cache/messageCache";
import { memberConversations, OWN } from "../conversations/conversationList";
import { startMessaging } from "../screen/messagingCore";
import { type LiveLink, startLiveLink } from "./liveLink";
import { followConversation, type OpenedConversation } from "./openConversation";
import type { LiveDocument, RealtimeDatabase } from "./realtimeDatabase";

/**
 * A test chooses the way here: with this route answered the link goes "on", without it the profile
 * decides between "poll" and "off".
 */
const LIVE = "GET /messaging/live-token";
const READ = "POST /messaging/conversations/C-1/read";
const MESSAGES = "GET /messaging/conversations/C-1/messages?limit=200";

function standInDatabase() {
  const listeners = new Map<string, (documents: readonly LiveDocument[]) => void>();
  const refusals = new Map<string, (() => void) | undefined>();
  const merged: unknown[] = [];
  // Starts out false for every database, so `signInLive` asks for a token again although its
  // module still remembers the account from the test before.
  let isIn = false;
  const database: RealtimeDatabase = {
    signIn: async () => {
      isIn = true;
    },
    isSignedIn: () => isIn,
    listen: ({ collection }, changed, refused) => {
      listeners.set(collection, changed);
      refusals.set(collection, refused);
      // Keyed by collection alone: ending an old listener after a new one has begun would remove
      // the new one. `follow` ends first and listens afterwards.
      return () => listeners.delete(collection);
    },
    merge: (path, members) => merged.push([path, members]),
  };
  // Wraps the documents anew but passes each `data` on as the same object, which is what
  // `messageOf` keys its records by.
  const tell = (collection: string, documents: Record<string, ReplyRecord>) =>
    listeners.get(collection)?.(Object.entries(documents).map(([id, data]) => ({ id, data })));
  /** The database ends what the member may not read any longer. */
  const refuse = (collection: string) => {
    listeners.delete(collection);
    refusals.get(collection)?.();
  };
  return { database, listeners, merged, tell, refuse };
}

let link: LiveLink | undefined;
let open: OpenedConversation | undefined;
beforeEach(async () => {
  storeToken("own");
  // A conversation without messages shows the cached ones, so rows written for C-1 by an earlier
  // test could turn up in the next.
  await clearMessageCache();
});
afterEach(() => {
  open?.close();
  link?.stop();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test("what comes while the conversation is out of sight is marked read once it is seen", async () => {
  const sent = standInHouse({ [LIVE]: { token: "live", account_id: "AC-1" }, "GET /messaging/conversations": [] });
  const { database, listeners, merged, tell } = standInDatabase();
  link = startLiveLink(database);
  open = followConversation(link, "C-1");
  await vi.waitFor(() => expect(listeners.has("conversations/C-1/messages")).toBe(true));
  // No answer here sets `privacy.online`, and anything but false counts as being seen. The next
  // beat is 25 seconds away, hence a single entry.
  await vi.waitFor(() => expect(merged).toEqual([["presence/AC-1", { online: true }]]));
  const marks = () => sent.filter(({ route }) => route === READ).length;
  expect(marks()).toBe(0);
  // Opening counts even without a message: the newest of others is "", while `markedUpTo` is still
  // undefined.
  open.setShown(true);
  expect(marks()).toBe(1);

  open.setShown(false);
  const first = { sender_id: "AC-2", body: "Good morning", created: 1000 };
  tell("conversations/C-1/messages", { "M-1": first });
  const before = open.messages.get("M-1");
  expect(marks()).toBe(1);
  // M-1 came while hidden and is marked now, since its id differs from the "" marked before.
  open.setShown(true);
  expect(marks()).toBe(2);

  // M-2 is the member's own, so the newest of others stays M-1 and no third mark goes out. Passing
  // `first` again keeps its record identical.
  tell("conversations/C-1/messages", { "M-1": first, "M-2": { sender_id: "AC-1", body: "Hello", created: 2000 } });
  expect(open.messages.get("M-1")).toBe(before);
  expect(marks()).toBe(2);
});

test("somebody writes for six seconds after they were last seen doing so", async () => {
  standInHouse({ [LIVE]: { token: "live", account_id: "AC-1" }, "GET /messaging/conversations": [] });
  const { database, listeners, tell } = standInDatabase();
  link = startLiveLink(database);
  open = followConversation(link, "C-1");
  await vi.waitFor(() => expect(listeners.has("conversations/C-1/typing")).toBe(true));
  // Replaced before the marks are told, so that both `Date.now` and the timer set by
  // `followTyping` follow the fake clock.
  vi.useFakeTimers();
  // AC-1 is the member and is left out. AC-2 wrote 1000 ms ago, which leaves 5000 of the 6000:
  // still there after 4900, gone after 5100.
  tell("conversations/C-1/typing", { "AC-1": { at: Date.now() }, "AC-2": { at: Date.now() - 1000 } });
  expect(open.typing.get()).toEqual(["AC-2"]);
  vi.advanceTimersByTime(4900);
  expect(open.typing.get()).toEqual(["AC-2"]);
  vi.advanceTimersByTime(200);
  expect(open.typing.get()).toEqual([]);
});

// In the first case the list drops C-1 and then regains it; in the second it names C-1 throughout,
// so the return can't be recognised by an absence.
test.each([
  ["", []],
  [", also where no reading of the list has missed it", [{ id: "C-1" }]],
])("who is taken out of an open conversation follows it again once it is on their list%s", async (_, meanwhile) => {
  let rows: object[] = [{ id: "C-1" }];
  const messages = "conversations/C-1/messages";
  standInHouse({ [LIVE]: { token: "live", account_id: "AC-1" }, "GET /messaging/conversations": () => rows });
  const { database, listeners, tell, refuse } = standInDatabase();
  link = startLiveLink(database);
  open = followConversation(link, "C-1");
  await vi.waitFor(() => expect(listeners.has(messages)).toBe(true));
  tell(messages, { "M-1": { body: "Before" } });

  // Takes the listener away and empties `followed`, so the next list that names C-1 makes `follow`
  // listen again. The messages already shown stay.
  refuse(messages);
  rows = meanwhile;
  await memberConversations.refresh(OWN);
  expect(open.messages.all()).toMatchObject([{ body: "Before" }]);
  rows = [{ id: "C-1" }];
  await memberConversations.refresh(OWN);
  tell(messages, { "M-1": { body: "Before" }, "M-2": { body: "Welcome back" } });
  expect(open.messages.all()).toMatchObject([{ body: "Before" }, { body: "Welcome back" }]);
});

test("of a conversation that the member is out of the House's own sentence is known, until they are in it again", async () => {
  const left = refused(404, "That conversation is no longer yours.");
  standInHouse({ [LIVE]: { token: "live", account_id: "AC-1" }, "GET /messaging/conversations/C-1": left });
  const { database, tell } = standInDatabase();
  link = startLiveLink(database);
  open = followConversation(link, "C-1");
  // The sentence comes from the request for the conversation itself, which `follow` makes beside
  // its listeners. Just a 404 from the House sets it; a failed connection wouldn't.
  await vi.waitFor(() => expect(open?.refusal.get()).toBe("That conversation is no longer yours."));
  expect(open.isTold.get()).toBe(false);
  // An empty list is an answer, too: whatever the database tells sets `isTold`, while cached rows
  // leave it false.
  tell("conversations/C-1/messages", {});
  expect(open.isTold.get()).toBe(true);
});

test("without the live link the messages are asked for, and a page that found nobody tries again", async () => {
  const answers: Record<string, object> = { "GET /messaging/profile": () => Promise.reject(new TypeError("offline")) };
  standInHouse(answers);
  link = startLiveLink(standInDatabase().database);
  // Has to be "off" before the event below, because `tryAgain` does nothing in any other mode.
  await vi.waitFor(() => expect(link?.state.get().mode).toBe("off"));

  answers["GET /messaging/profile"] = { account_id: "AC-1" };
  answers["GET /messaging/conversations"] = [];
  answers[MESSAGES] = [{ id: "M-1", sender_id: "AC-2", body: "Still here" }];
  // The timer would try again only after 30 seconds, so it is this event that brings the link back
  // within the wait.
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(link?.state.get()).toMatchObject({ mode: "poll", ownId: "AC-1" }));
  open = followConversation(link, "C-1");
  await vi.waitFor(() => expect(open?.messages.all().map(({ body }) => body)).toEqual(["Still here"]));
});

// The account comes from the live token in one case and from the profile in the other. Left as a
// number, 7 would never equal the document id "7", and members would see themselves writing.
test.each([
  ["on", { [LIVE]: { token: "live", account_id: 7 } }],
  ["poll", { "GET /messaging/profile": { account_id: 7 } }],
])("a member whose account is a number has their messages: %s", async (mode, answers) => {
  standInHouse({ "GET /messaging/conversations": [], ...answers });
  link = startLiveLink(standInDatabase().database);
  await vi.waitFor(() => expect(link?.state.get()).toMatchObject({ mode, ownId: "7" }));
});

test("who is named only by the conversation itself has a name, too", async () => {
  standInHouse({
    [LIVE]: { token: "live", account_id: "AC-1" },
    "GET /messaging/conversations": [{ id: "C-1", kind: "group", title: "Palm" }],
    "GET /messaging/conversations/C-1": { members: [{ id: 2, name: "Yusuf Haddad" }, { id: "AC-3" }] },
  });
  const core = startMessaging("C-1", standInDatabase().database);
  // The cleanup above knows only `link` and `open`, so this core has to be stopped by the test
  // itself.
  onTestFinished(core.stop);
  // The row in the list names no members, so the name comes from the conversation's own reply. The
  // id 2 becomes "2", and AC-3, who has no name, gets no entry.
  await vi.waitFor(() => expect([...core.names.get()]).toEqual([["2", "Yusuf Haddad"]]));
});

test("of two readings, the one that was asked for last is shown, whichever answers last", async () => {
  const first = heldAnswer();
  const second = heldAnswer();
  const answers = [first.answer, second.answer];
  standInHouse({
    "GET /messaging/profile": { account_id: "AC-1" },
    "GET /messaging/conversations": [],
    // The first request is the one `follow` makes on opening, the second is `reload` below; later
    // ones get an empty list.
    [MESSAGES]: () => answers.shift()?.() ?? [],
  });
  link = startLiveLink(standInDatabase().database);
  await vi.waitFor(() => expect(link?.state.get().mode).toBe("poll"));
  open = followConversation(link, "C-1");
  const sent = open.reload();
  second.give([{ id: "M-1", body: "Just sent" }]);
  await sent;
  // Reading 1 arrives when `shown` is already 2 and is dropped; taken, it would empty the
  // conversation.
  first.give([]);
  // Nothing is meant to change, so there is no condition to wait for, just time for the late
  // answer to get through.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(open.messages.all().map(({ body }) => body)).toEqual(["Just sent"]);
});
