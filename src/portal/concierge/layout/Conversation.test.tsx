import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { returnReferences } from "../../../chat/composer/useContextChips";
import { storeToken } from "../../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { setPageViews } from "../../../workspace/panels/pageViews";
import { ensureGeneralThreads } from "../../state/conciergeThreads";
import { createTerminalStore, currentThread } from "../../state/terminalStore";
import { TerminalProvider } from "../../state/useTerminal";
import { ClientConcierge } from "../ClientConcierge";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { NOT_OPENED } from "../turn/sendConciergeTurn";

const CURRENT = "GET /workspace/chat-threads/current?surface=client-concierge";
const HISTORY = "GET /workspace/chat-history?surface=client-concierge&conv_id=c1";
/**
 * What the House answers unless a test spreads this and replaces a key. The stream is a function
 * because the body of a `Response` can be read only once, and a test may ask twice.
 */
const answers = {
  [CURRENT]: { conv_id: "c1" },
  [HISTORY]: { conv_id: "c1", messages: [] },
  "POST /workspace/chat-threads": { id: "c2" },
  "POST /workspace/chat-turn": { conv_id: "c2", user_id: "u1", reply_id: "r1" },
  "POST /ai/stream": () => new Response('data: {"text":"It is the deed."}\ndata: [DONE]\n'),
};

/**
 * Counts on through the whole run, so that each test has a token of its own: `session-1`, then
 * `session-2`.
 */
let session = 0;

beforeEach(async () => {
  // Set anew each time, because one of the tests makes the window smaller.
  await page.viewport(1240, 900);
  session += 1;
  storeToken(`session-${session}`);
  // No project panel here; the last test adds it for its second half.
  setPageViews(["notes"], ["concierge"]);
});
afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
});

/**
 * Mounts the concierge on a fresh store and returns that, too, so that a test can check the state
 * behind the screen. The threads are set up before the first render.
 */
async function open(houseMode: "real_estate" | "corporate" = "real_estate") {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-9" }, houseMode });
  if (houseMode === "corporate") store.change(() => ({ corporate: { desks: [] } }));
  ensureGeneralThreads(store, "CL-9");
  const screen = await render(
    <TerminalProvider value={store}>
      <ClientConcierge />
    </TerminalProvider>,
  );
  return { store, screen };
}

/**
 * A locator looks for its element anew at each use, so these two serve every test and also find
 * what is mounted later.
 */
const board = page.getByRole("button", { name: /TAP TO BEGIN/ });
const thread = page.getByRole("log");

// Both rows take the same steps. Only the author of the single stored message differs, and that
// decides whether the board or the log is shown.
test.each([
  ["begins with the home board when the member hasn't spoken yet", "assistant", board, thread],
  ["that has begun is shown at once, never the board before it", "user", thread, board],
])("a conversation %s", async (_case, who, shown, hidden) => {
  // Held back, so that the notice of the opening conversation stays long enough to be seen.
  const history = heldAnswer();
  const sent = standInHouse({ ...answers, [HISTORY]: history.answer });
  await open();
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toContain(HISTORY));
  await expect.element(page.getByText("Opening your conversation with the House — one moment.")).toBeVisible();
  history.give({ conv_id: "c1", messages: [{ id: "m1", who, text: "A villa by the park" }] });
  await expect.element(shown).toBeVisible();
  await expect.element(hidden).not.toBeInTheDocument();
  // The board asks for the reminders when it loads, so this request betrays a board that stood
  // there only for a moment. The row with the member's message expects none.
  const isBoardLoaded = () => sent.some(({ route }) => route === "GET /notes/reminders");
  await vi.waitFor(() => expect(isBoardLoaded()).toBe(shown === board));
});

test("in the place of a conversation that can't be opened stands the home board, from which a new one begins", async () => {
  // Fails the very first question, so the concierge never learns which conversation is the current
  // one.
  standInHouse({ ...answers, [CURRENT]: refused(503, "Later.") });
  await open();
  await expect.element(page.getByText(NOT_OPENED)).toBeVisible();
  await board.click();
  await expect.element(thread).toBeVisible();
  await expect.element(page.getByText(NOT_OPENED)).not.toBeInTheDocument();
});

test("the conversation's own new chat opens the home board, the header's leaves it, and what is asked there takes along all but the words in the composer", async () => {
  standInHouse(answers);
  const { screen, store } = await open();
  await expect.element(board).toBeVisible();
  // As on a Mac, where a pressed button has no focus, but what lies around it.
  (screen.getByRole("main").element() as HTMLElement).focus();
  // The DOM's own `click` doesn't move the focus as a real press would, so it stays on the main
  // region until the concierge itself puts it into the composer.
  (board.element() as HTMLElement).click();
  await expect.element(board).not.toBeInTheDocument();
  await expect.element(screen.getByRole("textbox", { name: "Message" })).toHaveFocus();
  await screen.getByRole("button", { name: "+ NEW CHAT" }).first().click();
  await expect.element(board).toBeVisible();
  // The event from the shell begins a conversation as well, but lands in the thread where the
  // button before it landed on the board.
  raise("zq:new-chat");
  await expect.element(thread).toBeVisible();
  await expect.element(board).not.toBeInTheDocument();

  await screen.getByRole("button", { name: "HOME", exact: true }).click();
  const field = screen.getByRole("textbox", { name: "Message" });
  await field.fill("Half a thought");
  const villa = { kind: "property", id: "L1", title: "Frond K 14", badge: "PROPERTY" };
  // Puts the villa among the composer's references, as if the member had named it there.
  returnReferences(CONCIERGE_DRAFT, { attachments: [], mentions: [villa] });
  await screen.getByRole("button", { name: "Has anything I hold appreciated or depreciated?" }).click();
  await expect.element(thread.getByText("Has anything I hold appreciated or depreciated?")).toBeVisible();
  await expect.element(thread.getByText("Frond K 14")).toBeVisible();
  await expect.element(thread.getByText("It is the deed.")).toBeVisible();
  // The question took the villa along, and the unfinished words stay where they were.
  await expect.element(field).toHaveValue("Half a thought");

  const messages = store.messagesOf(currentThread(store.get())?.id ?? "");
  // Marks the last reply as broken off, which brings up the button for asking again.
  messages.patch(messages.ids().at(-1) ?? "", { partial: true });
  await screen.getByRole("button", { name: "Ask again" }).click();
  // `nth` counts from 0, so this is the second mention: the repeated question carries the villa
  // again.
  await expect.element(thread.getByText("Frond K 14").nth(1)).toBeVisible();
});

test("history and panel leave the conversation its room in a small window", async () => {
  await page.viewport(800, 700);
  standInHouse(answers);
  const { store, screen } = await open();
  await screen.getByRole("button", { name: "PANEL", exact: true }).first().click();
  await expect.element(screen.getByRole("complementary")).toBeVisible();
  // As narrow as a phone, it has a phone's composer.
  await expect.element(screen.getByRole("button", { name: "Open tools" })).toBeVisible();
  const history = screen.getByRole("button", { name: "HISTORY" });
  await history.click();
  // The main region is hidden from assistive technology while the history lies open over it, so
  // the query has to include hidden elements.
  const { width } = screen.getByRole("main", { includeHidden: true }).element().getBoundingClientRect();
  expect(width).toBeGreaterThan(360);
  await userEvent.keyboard("{Escape}");
  // Escape closes the history alone. The panel stays open, and the focus returns to the button
  // that opened the list.
  expect(store.get().concierge).toMatchObject({ historyOpen: false, panel: { open: true } });
  await expect.element(history).toHaveFocus();
});

test("a conversation that begins takes its place in the open history", async () => {
  const stored = [{ id: "c1", title: "A villa by the park", last_ts: "2026-12-01T10:00:00Z" }];
  const begun = heldAnswer();
  const LIST = "GET /workspace/chat-threads?surface=client-concierge&current_id=";
  // A function, so that each request reads `stored` as it is by then, with the entry that is added
  // below.
  const list = () => Response.json({ threads: stored });
  standInHouse({
    ...answers,
    [HISTORY]: { conv_id: "c1", messages: [{ id: "m1", who: "user", text: "A villa by the park" }] },
    "POST /workspace/chat-threads": begun.answer,
    [`${LIST}c1`]: list,
    [`${LIST}c2`]: list,
  });
  const { screen } = await open();
  await expect.element(thread).toBeVisible();
  await screen.getByRole("button", { name: "HISTORY" }).click();
  const history = screen.getByRole("complementary", { name: "Conversation history" });
  await history.getByRole("button", { name: "+ NEW CHAT" }).click();
  await expect.element(history.getByText("A villa by the park")).toBeVisible();
  // The list has to hold the new conversation before its id is given, because the id is what makes
  // the rail read again.
  stored.unshift({ id: "c2", title: "New conversation", last_ts: "2026-12-02T10:00:00Z" });
  begun.give({ id: "c2" });
  await expect.element(history.getByText("New conversation")).toBeVisible();
});

/** The Private Office with a saved project, in a conversation without a word; each reply brings a brief. */
function standInOffice(saved: object, brief: object) {
  const surface = "surface=client-corporate-concierge";
  const sent = standInHouse({
    [`GET /workspace/chat-threads/current?${surface}`]: { conv_id: "c3" },
    [`GET /workspace/chat-threads/current?${surface}&current_id=c3`]: { conv_id: "c3" },
    [`GET /workspace/chat-history?${surface}&conv_id=c3`]: { conv_id: "c3", messages: [] },
    "GET /corporate/project-draft": { id: "CP-1", blueprint: saved },
    "POST /corporate/project-draft": { id: "CP-2", status: "draft" },
    "POST /workspace/chat-turn": { conv_id: "c3", user_id: "u1", reply_id: "r1" },
    "POST /ai/stream": () => {
      // The brief follows its mark within the reply's text. The event around it is encoded once
      // more, which turns the line break into an escape and keeps the event on one line.
      const text = `Noted.\n§BRIEF§${JSON.stringify(brief)}`;
      return new Response(`data: ${JSON.stringify({ text })}\ndata: [DONE]\n`);
    },
  });
  // Reads `sent` at each call, so it can be polled. The dots in the pattern stand for the slashes.
  const saves = () => sent.filter(({ route }) => /^(POST|PATCH) .corporate.project-draft/.test(route));
  return { sent, saves };
}

// Both projects bear the title "Holding", so a match by title would overwrite the saved one.
test("a new conversation leaves a saved project alone, whatever the House calls its own", async () => {
  const { sent, saves } = standInOffice(
    { title: "Holding", objective: "My flats" },
    { title: "Holding", objective: "A clinic" },
  );
  await open("corporate");
  // The saved project must have been asked for before the message goes out, or the test would pass
  // merely because there was nothing to overwrite.
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toContain("GET /corporate/project-draft"));
  await page.getByRole("textbox", { name: "Message" }).fill("A holding for our clinic");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(saves()).toMatchObject([{ route: "POST /corporate/project-draft" }]));
  // A `draft_id` would tie the new project to a stored one.
  expect(saves()[0]?.body).not.toHaveProperty("draft_id");
});

test("a project of the Private Office has its own tab and a reminder, once there is a panel that shows it", async () => {
  const brief = { title: "Vans and boats", objective: "Track vans and boats" };
  const { sent, saves } = standInOffice({ title: "Fleet ERP" }, brief);
  const tab = page.getByRole("group", { name: "Fleet ERP" });
  const { screen } = await open("corporate");
  const banner = page.getByText("Resume Saved Blueprint: Fleet ERP", { exact: true });
  const reminder = page.getByRole("button", { name: "RESUME SAVED BLUEPRINT: FLEET ERP" });
  await expect.element(board).toBeVisible();
  // Waits for the request first, since the absence of the three proves little before it.
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toContain("GET /corporate/project-draft"));
  for (const way of [banner, tab, reminder]) await expect.element(way).not.toBeInTheDocument();
  // Two mounted concierges would make the locators find everything twice.
  await screen.unmount();

  setPageViews(["project"], ["concierge"]);
  const { store } = await open("corporate");
  await expect.element(reminder).toBeVisible();
  await expect.element(banner).toBeVisible();
  await tab.getByRole("button").first().click();
  expect(store.get().concierge).toMatchObject({ home: false, panel: { open: true, command: { key: "project" } } });
  (tab.getByRole("button").first().element() as HTMLElement).focus();
  await userEvent.keyboard("{Delete}");
  await expect.element(tab).not.toBeInTheDocument();
  // Closing the tab closes the panel with it, but the project itself lives on, as the next message
  // shows.
  expect(store.get().concierge.panel).toMatchObject({ open: false, command: null });

  // The conversation goes on with the same project.
  await page.getByRole("textbox", { name: "Message" }).fill("Boats, too, please");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("group", { name: "Vans and boats" })).toBeVisible();
  // The exact list shows that the project was saved once, under its old id CP-1, and that no
  // second one was created.
  await vi.waitFor(() => expect(saves().map(({ route }) => route)).toEqual(["PATCH /corporate/project-draft/CP-1"]));
});
