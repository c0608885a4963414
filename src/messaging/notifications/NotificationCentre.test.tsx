import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../../ui/styles/look.css";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { heldAnswer, refused, type SentRequest, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { Dialog } from "../../ui/dialogs/Dialog";
import { NotificationCentre } from "./NotificationCentre";

const encode = new TextEncoder();

/** A stream to the page, which the test writes and ends. */
function openStream() {
  // The constructor calls start at once, so writer is set before openStream returns.
  let writer: ReadableStreamDefaultController<Uint8Array> | undefined;
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => {
      writer = controller;
    },
  });
  return {
    reply: new Response(body),
    // Each call enqueues a chunk of its own, which lets a test cut an event wherever it likes.
    write: (text: string) => writer?.enqueue(encode.encode(text)),
    end: () => writer?.close(),
  };
}
/**
 * The empty line at the end closes an event; without it the reader would go on waiting for more
 * data.
 */
const event = (record: object, name = "notification") => `event: ${name}\ndata: ${JSON.stringify(record)}\n\n`;

const LIST = "GET /notifications/unified?limit=50";
const STREAM = "GET /notifications/stream";
const room = {
  id: "N-1",
  title: "Your terms are ready",
  event_type: "deal_room.updated",
  category: "offers_transactions",
  created_at: "2026-12-03T10:02:55Z",
  unread: true,
  group_count: 2,
  target_panel_id: "deals",
  target_panel_filters: { room_id: "DR-1" },
};
/**
 * One action is a bare word and the other an object with a label, so both forms pass through the
 * drawing of the buttons.
 */
const viewing = {
  id: "N-2",
  title: "Saturday at ten",
  category: "leads_viewings",
  unread: true,
  action_required: true,
  action_card: { actions: ["confirm", { id: "decline", label: "Decline" }], data: { viewing_id: "VW-1" } },
};

let streams: ReturnType<typeof openStream>[] = [];
let sent: SentRequest[] = [];
/**
 * Reads sent when called, so after another house() it tells only of requests made since then.
 */
const routes = () => sent.map(({ route }) => route);

/**
 * Given answers are spread last and so replace the usual ones of the same route. streams and sent
 * start afresh, and a page that is already rendered stays connected to a stream no longer listed
 * here.
 */
function house(answers: Parameters<typeof standInHouse>[0] = {}) {
  streams = [];
  // A function rather than one fixed answer: the body of a Response can be read only once, so each
  // opening needs a new stream.
  const listen = () => {
    const stream = openStream();
    streams.push(stream);
    return stream.reply;
  };
  sent = standInHouse({ [LIST]: { notifications: [room, viewing] }, [STREAM]: listen, ...answers });
}

beforeEach(() => house());
// One test replaces Notification and spies on document and the service worker; left in place,
// these would reach into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function open(host: Parameters<typeof NotificationCentre>[0] = {}) {
  const screen = await render(<NotificationCentre {...host} />);
  // The badge appears only above 0 unread, so a test that opens this way needs an unread record in
  // its first list.
  await expect.element(screen.getByTestId("notification-unread-badge")).toBeVisible();
  return screen;
}
/**
 * The first child of the heading is the bare title; the hidden ", unread" comes after it and stays
 * out of the comparison.
 */
const titles = () =>
  [...document.querySelectorAll("[data-testid=notification-item] h3")].map((each) => each.firstChild?.textContent);

test("an item says what moved, and by keyboard alone leads to its panel, read", async () => {
  const onOpenPanel = vi.fn();
  const screen = await open({ onOpenPanel, leadsSomewhere: ({ panelId }) => panelId === "deals" });
  await screen.getByTestId("notification-bell").click();
  const item = screen.getByTestId("notification-item").first();
  // The time stands four hours ahead of the 10:02:55Z in the record, without its seconds.
  await expect.element(item).toHaveTextContent("DEAL_ROOM · UPDATED (2 GROUPED)2026-12-03 14:02");
  // leadsSomewhere accepts the deals panel alone, so of the two records just the room gets a way
  // to open.
  expect(screen.getByTestId("notification-open-splitview").elements()).toHaveLength(1);

  (item.getByRole("group").element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  // The record arrives as it was drawn, still unread: marking it read changes a copy in the feed's
  // list.
  expect(onOpenPanel).toHaveBeenCalledExactlyOnceWith("deals", { room_id: "DR-1" }, room);
  await expect.element(screen.getByTestId("notification-drawer")).not.toBeInTheDocument();
  await expect.element(screen.getByTestId("notification-unread-badge")).toHaveTextContent("1");
  expect(routes()).toContain("POST /notifications/N-1/read");
});

test("what is read while the list is on its way stays read", async () => {
  const late = heldAnswer();
  const screen = await open({ onOpenPanel: () => {} });
  await screen.getByTestId("notification-bell").click();
  await expect.element(screen.getByRole("group", { name: `${room.title}, unread`, exact: true })).toBeVisible();
  // sent begins empty again, so the LIST awaited below is the refreshed reading and not the first.
  house({ [LIST]: late.answer });
  raise("zq:notifications-refresh");
  // The reading must be out before anything is marked. One begun later would first wait for the
  // POST, and there would be no late list to withstand.
  await vi.waitFor(() => expect(routes()).toContain(LIST));
  await screen.getByTestId("notification-mark-all-read").click();
  // This list still calls the room unread and counts 12. What was marked meanwhile is laid over it
  // and the count is taken from the records again, which gives 0 and no badge.
  late.give({ notifications: [{ id: "N-3", title: "New" }, room], unread_count: 12 });
  await expect.poll(titles).toEqual(["New", room.title]);
  await expect.element(screen.getByRole("group", { name: room.title, exact: true })).toBeVisible();
  await expect.element(screen.getByTestId("notification-unread-badge")).not.toBeInTheDocument();
});

test("an answer counts once the House has taken it; until then it can be given again", async () => {
  // Taken in order, one for each click: a refusal inside an answer that came through, a failed
  // request, and at last an acceptance with the changed record.
  const replies: object[] = [
    { ok: false, detail: { message: "That time is taken." } },
    refused(500, ""),
    { ok: true, notification: { ...viewing, unread: false, action_taken: "confirm" } },
  ];
  house({ "POST /notifications/N-2/action": () => replies.shift() ?? {} });
  const onNews = vi.fn();
  const screen = await open({ onNews });
  await screen.getByTestId("notification-bell").click();
  const confirm = screen.getByTestId("notif-action-confirm");
  // The same button is pressed again after each failure, which shows that the answers stay on
  // offer.
  for (const reason of ["That time is taken.", "Action failed (500)"]) {
    await confirm.click();
    await expect.element(screen.getByTestId("notification-action-error")).toHaveTextContent(reason);
  }
  // A refused answer ends in the feed's catch, before the call of onNews.
  expect(onNews).not.toHaveBeenCalled();
  await confirm.click();
  await expect
    .element(screen.getByTestId("notification-action-taken"))
    .toHaveTextContent("✓ ACTION COMPLETED: CONFIRM");
  await expect.element(screen.getByTestId("notification-action-error")).not.toBeInTheDocument();
  // The payload is the data of the record's action_card, sent along unchanged.
  expect(sent.at(-1)?.body).toEqual({ action: "confirm", payload: { viewing_id: "VW-1" } });
  expect(onNews).toHaveBeenCalledOnce();
});

test("what the House has moved since the page began is news, also in the first list", async () => {
  // Its created_at is later than the page's time origin, so the feed reports it although no list
  // came before to compare with.
  const booked = { id: "N-9", title: "A call is booked", created_at: new Date().toISOString() };
  house({ [LIST]: { notifications: [booked, room, viewing] } });
  const onNews = vi.fn();
  await open({ onNews });
  expect(onNews).toHaveBeenCalledExactlyOnceWith(booked);
});

test("the stream brings news in whatever pieces, and the next list opens it anew once it has ended", async () => {
  const heard: ReplyRecord[] = [];
  const [onNews, onInjectChatCard] = [vi.fn<(record: ReplyRecord) => void>(), vi.fn<(record: ReplyRecord) => void>()];
  const stopHearing = hear("zq:sse-notification", (record) => heard.push(record));
  const shown = vi.fn();
  vi.stubGlobal("Notification", Object.assign(shown, { permission: "granted" }));
  // No service worker is found and none can be registered, so the desktop notice has to go through
  // the Notification stub.
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(undefined);
  vi.spyOn(navigator.serviceWorker, "register").mockRejectedValue(new Error("none here"));
  vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  const screen = await open({ onNews, onInjectChatCard });
  await screen.getByTestId("notification-bell").click();

  const fresh = { id: "N-9", title: "Grüße", unread: true, action_required: true, dedup_key: "room 9" };
  // The same record twice, one without an id, and an event of another name: only the first of them
  // may add an item to the list.
  const bytes = event(fresh) + event(fresh) + event({ type: "meeting.incoming" }) + event({ id: "N-8" }, "ping");
  // An unreadable event goes ahead and mustn't stop those behind it. The cut after 40 characters
  // falls just behind the first letter of the "title" key, so neither chunk can be parsed alone.
  streams[0]?.write(`data: {broken\n\n${bytes.slice(0, 40)}`);
  streams[0]?.write(bytes.slice(40));
  streams[0]?.write(event({ ...viewing, title: "Sunday at ten" }, "notification_updated"));
  // N-9 is unknown and goes before the others, while the update of N-2 takes the place its record
  // already had.
  await expect.poll(titles).toEqual(["Grüße", room.title, "Sunday at ten"]);
  expect(heard).toHaveLength(4);
  // The second copy is no arrival, since the feed has seen N-9 by then.
  expect(onInjectChatCard).toHaveBeenCalledExactlyOnceWith(fresh);
  await vi.waitFor(() => expect(shown.mock.calls).toEqual([["Grüße", expect.objectContaining({ tag: "room 9" })]]));
  expect(onNews).toHaveBeenCalledWith(fresh);

  streams[0]?.end();
  // The feed opens no stream while it holds one, and lets go of it only once the end has been
  // read. A refresh raised sooner could leave the bell without a stream.
  await new Promise((resolve) => setTimeout(resolve, 30));
  raise("zq:notifications-refresh");
  await vi.waitFor(() => expect(streams).toHaveLength(2));
  streams[1]?.write(event({ id: "N-10", title: "Back again", unread: true }));
  await expect.poll(titles).toContain("Back again");
  stopHearing();
});

test("news is heard in an open dialog, the same words a second time as well", async () => {
  const screen = await render(
    <>
      <NotificationCentre />
      <Dialog label="Your calendar">A form</Dialog>
    </>,
  );
  // The records load only when the page is idle. Before that streams[0] is undefined, and the
  // writes below would be dropped without a word.
  await vi.waitFor(() => expect(streams).toHaveLength(1));
  // Equal titles under two ids: they are two pieces of news, and each must be read out.
  for (const id of ["N-8", "N-9"]) streams[0]?.write(event({ id, title: "A call is booked" }));
  const heard = () => Array.from(document.querySelectorAll("dialog [aria-live] > p"), (line) => line.textContent);
  // What the last test was told may still be read out before them.
  await expect.poll(() => heard().slice(-2)).toEqual(["A call is booked", "A call is booked"]);
  await screen.unmount();
});

test("channels are switched one by one, and the last choice is sent last", async () => {
  const late = heldAnswer();
  // push is missing from the answer and counts as on, so the click on it below switches it off.
  house({
    "GET /notifications/preferences": { channels: { in_app: true, chat: true, email: false } },
    "PATCH /notifications/preferences": late.answer,
  });
  const screen = await open();
  await screen.getByTestId("notification-bell").click();
  await screen.getByTestId("notification-prefs-toggle").click();
  await expect.element(screen.getByTestId("pref-channel-email")).toHaveTextContent(/^Email Digest$/);
  await screen.getByTestId("pref-channel-push").click();
  await screen.getByTestId("pref-channel-chat").click();
  await expect.element(screen.getByTestId("pref-channel-chat")).toHaveAttribute("aria-pressed", "false");
  const saved = () => sent.filter(({ route }) => route.startsWith("PATCH"));
  // The second choice shows at once, but its saving waits behind the first, whose PATCH is still
  // held.
  expect(saved()).toHaveLength(1);
  late.give({});
  await vi.waitFor(() => expect(saved()).toHaveLength(2));
  // chat was switched while push was being saved, so the feed keeps both choices and sends them
  // together over what it has read again.
  expect(saved()[1]?.body).toEqual({ channels: { in_app: true, chat: false, push: false, email: false } });
});

test("a choice of channels whose saving fails goes out again, and leaves what another device has chosen", async () => {
  const read = "GET /notifications/preferences";
  const saving = "PATCH /notifications/preferences";
  const saved = () => sent.filter(({ route }) => route === saving);
  const all = { in_app: true, chat: true, push: true, email: true };
  // What the bell knows is older than what the House has.
  const answers = [{ status: 503 }, { channels: { ...all, email: false } }];
  house({ [read]: () => answers.shift() ?? { channels: { ...all, email: false } }, [saving]: { status: 504 } });
  const screen = await open();
  await screen.getByTestId("notification-bell").click();
  await screen.getByTestId("notification-prefs-toggle").click();
  await screen.getByTestId("pref-channel-push").click();
  await vi.waitFor(() => expect(saved()).toHaveLength(1));
  await expect.element(screen.getByTestId("pref-channel-push")).toHaveAttribute("aria-pressed", "false");
  // A list that comes through sends unsaved choices again.
  raise("zq:notifications-refresh");
  await vi.waitFor(() => expect(saved()).toHaveLength(2));
  // push: false is the choice made here and email: false the one read from the House; neither may
  // overwrite the other.
  for (const { body } of saved()) expect(body).toEqual({ channels: { ...all, push: false, email: false } });
});
