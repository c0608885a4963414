import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { pause } from "../../shell/pause";
import { UNNOTICED } from "../../ui/lists/SteadyRows";
import { clearMessageCache } from "../cache/messageCache";
import { listOutboxMessages, ownCacheKey } from "../cache/messageOutbox";
import { textsUnderWay } from "../sending/sendMessage";
import { ClientMessages } from "./ClientMessages";
import { isWithinNotFoundMemory, NOT_FOUND_MEMORY_MS } from "./ownContact";

const HOUSE = { id: "C-1", kind: "dm", participants: [{ id: "AC-2", name: "Nadia", role: "staff" }], unread: 2 };
const AGENT = { id: "C-2", kind: "dm", participants: [{ id: "AC-3", name: "Rania Selim", role: "agent" }] };
/** Without a live link, so that every message is asked for. */
const answers = {
  "GET /messaging/live-token": refused(503, "Not now."),
  "GET /messaging/profile": { account_id: "AC-1" },
  "GET /messaging/conversations": [HOUSE, AGENT],
  "GET /messaging/conversations/C-1/messages?limit=200": [
    { id: "M-1", sender_id: "AC-2", body: "The terrace, yesterday", created: 1 },
    { id: "M-2", sender_id: "AC-1", body: "withdrawn", deleted: true, created: 2 },
  ],
  "GET /messaging/conversations/C-2/messages?limit=200": [],
};

beforeEach(async () => {
  storeToken("own");
  sessionStorage.clear();
  await clearMessageCache(ownCacheKey());
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const openScreen = (width: number, asked?: string) =>
  render(
    <div style={{ width, height: 600 }}>
      <ClientMessages openConversation={asked ? { id: asked, seq: 1 } : undefined} />
    </div>,
  );

test("each conversation keeps its own words, and in a narrow place there is one pane at a time", async () => {
  standInHouse(answers);
  const screen = await openScreen(500);
  const open = (name: string) => screen.getByRole("navigation").getByRole("button", { name }).click();
  const field = screen.getByRole("textbox", { name: "Message" });
  await open("ZORV QENT");
  await expect.element(screen.getByText("The terrace, yesterday")).toBeVisible();
  await expect.element(screen.getByText("message deleted")).toBeVisible();
  await expect.element(screen.getByText("withdrawn")).not.toBeInTheDocument();
  await field.fill("For the House alone");
  await expect.element(screen.getByRole("navigation")).not.toBeInTheDocument();
  await screen.getByRole("button", { name: "Back to conversations" }).click();
  await open("Rania Selim");
  await expect.element(field).toHaveValue("");
  await screen.getByRole("button", { name: "Back to conversations" }).click();
  await open("ZORV QENT");
  await expect.element(field).toHaveValue("For the House alone");
});

test.each([
  [390, "ZORV QENT", false],
  [1280, "ZORV QENT", true],
  [1280, "The House", true],
])("in a window of %i pixels, whoever presses “%s” has the caret in its field: %s", async (width, name, isThere) => {
  standInHouse({ ...answers, "POST /messaging/house": { id: "C-1" } });
  await page.viewport(width, 700);
  const screen = await openScreen(width);
  await screen.getByRole("button", { name }).click();
  await expect.element(screen.getByText("The terrace, yesterday")).toBeVisible();
  expect(screen.getByRole("textbox", { name: "Message" }).element().matches(":focus")).toBe(isThere);
});

test("while the mouse moves among the conversations each keeps its place, with what is new of it; then they are in the House's order", async () => {
  let rows: object[] = [AGENT, HOUSE];
  standInHouse({ ...answers, "GET /messaging/conversations": () => rows });
  const screen = await openScreen(1000);
  const names = () =>
    [...screen.container.querySelectorAll("nav [class*=title]")].map(({ textContent }) => textContent).join();
  const house = screen.getByRole("navigation").getByRole("button", { name: "ZORV QENT" });
  await expect.poll(names).toBe("Rania Selim,ZORV QENT");
  const move = () => house.element().dispatchEvent(new MouseEvent("mousemove", { bubbles: true }));
  move();
  const moving = setInterval(move, 100);
  const newer = { id: "C-3", kind: "dm", participants: [{ id: "AC-4", name: "Yusuf Haddad", role: "client" }] };
  rows = [newer, { ...HOUSE, last_message: { body: "Good morning" } }, AGENT];
  raise("zorv:house-news");
  await expect.element(house).toHaveTextContent("Good morning");
  expect(names()).toBe("Rania Selim,ZORV QENT,Yusuf Haddad");
  // A press that comes with the new order still means who stood there, however long a slow device takes to draw it.
  new MutationObserver((_, observer) => {
    if (!names().startsWith("Yusuf")) return;
    observer.disconnect();
    const changed = performance.now();
    while (performance.now() - changed < 2 * UNNOTICED);
    const yusuf = screen.getByRole("navigation").getByRole("button", { name: "Yusuf" }).element();
    yusuf.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  }).observe(screen.container, { childList: true, subtree: true });
  clearInterval(moving);
  await expect.poll(names).toBe("Yusuf Haddad,ZORV QENT,Rania Selim");
  await expect
    .element(screen.getByRole("navigation").getByRole("button", { name: "Rania" }))
    .toHaveAttribute("aria-current");
});

test.each([
  ["once it is known who that is", "P-1", false],
  ["at once where their session says it", "AC-1", true],
])("a member whom the House lists among the others is none of them, %s", async (_when, sub, atOnce) => {
  storeToken(`h.${btoa(JSON.stringify({ sub }))}.s`);
  const { answer, give } = heldAnswer();
  const own = { id: "AC-1", name: "Layla Haddad", role: "client", last_read: Date.now() };
  standInHouse({
    ...answers,
    "GET /messaging/live-token": answer,
    "GET /messaging/conversations": [HOUSE, AGENT].map((each) => ({
      ...each,
      participants: [own, ...each.participants],
    })),
    "GET /messaging/conversations/C-2/messages?limit=200": [{ id: "M-5", sender_id: "AC-1", body: "Soon", created: 3 }],
  });
  const screen = await openScreen(1000, "C-2");
  const titles = () =>
    [...screen.container.querySelectorAll("nav [class*=title]")].map(({ textContent }) => textContent).join();
  await pause(300);
  expect(titles()).toBe(atOnce ? "ZORV QENT,Rania Selim" : "");
  give(refused(503, "Not now."));
  await expect.poll(titles).toBe("ZORV QENT,Rania Selim");
  await expect.element(screen.getByTestId("msg-receipt-ticks")).toHaveAttribute("title", "Delivered");
});

test("on a slow line the list is there before it is known who the member is, also with a group without a title", async () => {
  const yusuf = { id: "AC-4", name: "Yusuf Haddad", role: "client" };
  const group = { ...AGENT, kind: "group", participants: [...AGENT.participants, yusuf] };
  standInHouse({
    ...answers,
    "GET /messaging/live-token": heldAnswer().answer,
    "GET /messaging/conversations": [HOUSE, group],
  });
  const screen = await openScreen(1000);
  await expect.element(screen.getByText("Rania Selim, Yusuf Haddad")).toBeVisible();
});

test("in a group under somebody else's name each message says who wrote it", async () => {
  const { participants } = AGENT;
  const yusuf = { id: "AC-4", name: "Yusuf Haddad", role: "client" };
  standInHouse({
    ...answers,
    "GET /messaging/conversations": [{ id: "C-3", kind: "group", title: participants[0]?.name, participants: [yusuf] }],
    "GET /messaging/conversations/C-3/messages?limit=200": [
      { id: "M-3", sender_id: yusuf.id, body: "Which price would you take?", created: 1 },
    ],
  });
  const screen = await openScreen(500);
  await screen.getByRole("navigation").getByRole("button", { name: "Rania Selim" }).click();
  const name = screen.getByRole("article").getByText("Yusuf Haddad");
  await expect.element(name).toBeVisible();
  expect(name.element().getBoundingClientRect().width).toBeGreaterThan(20);
});

test("a message that stays on screen over midnight gets its day", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 2, 5, 23, 59) });
  const created = new Date(2026, 2, 5, 10).getTime();
  const late = [{ id: "M-4", sender_id: "AC-2", body: "See you at nine", created }];
  standInHouse({ ...answers, "GET /messaging/conversations/C-1/messages?limit=200": late });
  const screen = await openScreen(1000);
  await screen.getByRole("navigation").getByRole("button", { name: "ZORV QENT" }).click();
  const message = screen.getByRole("article");
  await expect.element(message.getByText("10:00", { exact: true })).toBeVisible();
  vi.setSystemTime(new Date(2026, 2, 6, 0, 1));
  raise("zorv:house-news");
  await expect.element(message.getByText("5 Mar, 10:00")).toBeVisible();
});

test("the list stays where it was scrolled when somebody in sight writes", async () => {
  const rows = Array.from({ length: 40 }, (_, at) => ({ ...AGENT, id: `C-${at}` }));
  let now = rows;
  standInHouse({ ...answers, "GET /messaging/conversations": () => now });
  const screen = await openScreen(1000);
  const list = screen.getByRole("navigation");
  await expect.poll(() => list.getByRole("button", { name: "Rania Selim" }).elements().length).toBe(40);
  const height = () => list.element().scrollHeight;
  const before = height();
  list.element().scrollTop = 900;
  await pause(100);
  const [writes] = rows.splice(18, 1);
  now = writes ? [{ ...writes, unread: 1 } as never, ...rows] : [];
  raise("zorv:house-news");
  await expect.element(list.getByText("1 unread")).toBeInTheDocument();
  await pause(100);
  expect([list.element().scrollTop, height()]).toEqual([900, before]);
});

test("of a group that the member has left stands what the House says; one that can't be reached has taken nobody out", async () => {
  const left = "That conversation is no longer yours.";
  standInHouse({
    ...answers,
    "GET /messaging/conversations/C-8/messages?limit=200": refused(503, "Back soon."),
    "GET /messaging/conversations/C-9/messages?limit=200": refused(404, left),
  });
  const away = await openScreen(500, "C-8");
  await pause(200);
  await expect.element(away.getByRole("textbox", { name: "Message" })).toBeVisible();
  await away.unmount();
  const screen = await openScreen(500, "C-9");
  await expect.element(screen.getByRole("alert")).toHaveTextContent(left);
  expect(screen.getByRole("textbox", { name: "Message" }).query()).toBeNull();
  await screen.getByRole("button", { name: "Back to conversations" }).click();
  await expect.element(screen.getByRole("button", { name: "Rania Selim" })).toBeVisible();
});

test("a text on its way is never shown as one that waits", async () => {
  const sent = standInHouse(answers);
  const screen = await openScreen(1000);
  await screen.getByRole("navigation").getByRole("button", { name: "ZORV QENT" }).click();
  const rows = vi.fn();
  const watched = new MutationObserver(() => {
    if (screen.getByTestId("outbox-pending-msg").query()) rows();
  });
  watched.observe(screen.container, { childList: true, subtree: true });
  await screen.getByRole("textbox", { name: "Message" }).fill("Good morning");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(async () => {
    expect(sent.map(({ route }) => route)).toContain("POST /messaging/conversations/C-1/messages");
    expect([textsUnderWay.get().size, await listOutboxMessages(ownCacheKey())]).toEqual([0, []]);
  });
  await new Promise((done) => setTimeout(done, 100));
  watched.disconnect();
  expect(rows).not.toHaveBeenCalled();
});

test("who has no agent isn't offered one for a while; a broker who can't be reached can be asked again", async () => {
  standInHouse({
    ...answers,
    "POST /messaging/my-agent": refused(404, "None."),
    "POST /messaging/my-broker": refused(500, ""),
  });
  const screen = await openScreen(1000);
  const agent = screen.getByRole("button", { name: "My agent" });
  await agent.click();
  await expect.element(agent).not.toBeInTheDocument();
  await screen.getByRole("button", { name: "My broker" }).click();
  const sentence = "Your introducing broker could not be reached — try again in a moment.";
  await expect.element(screen.getByRole("alert")).toHaveTextContent(sentence);
  await screen.unmount();
  const again = await openScreen(1000);
  await expect.element(again.getByRole("button", { name: "My broker" })).toBeVisible();
  expect(again.getByRole("button", { name: "My agent" }).query()).toBeNull();
});

test("without anybody to ask there is one sentence, until the House tells of something", async () => {
  const now: typeof answers = { ...answers, "GET /messaging/profile": refused(503, "") as never };
  standInHouse(now);
  const screen = await openScreen(1000);
  await expect.element(screen.getByText("Messaging is not available right now.")).toBeVisible();
  expect(screen.container.querySelector("button")).toBeNull();
  Object.assign(now, answers);
  raise("zorv:house-news");
  await expect.element(screen.getByRole("button", { name: "Rania Selim" })).toBeVisible();
});

const NOW = 1_800_000_000_000;
test.each([
  [String(NOW), true],
  [String(NOW - NOT_FOUND_MEMORY_MS + 1), true],
  [String(NOW - NOT_FOUND_MEMORY_MS), false],
  [String(NOW + 1), false],
  ["12345", false],
  ["soon", false],
  [null, false],
])("%s counts as a moment ago: %s", (value, isRecent) => {
  expect(isWithinNotFoundMemory(value, NOW)).toBe(isRecent);
});
