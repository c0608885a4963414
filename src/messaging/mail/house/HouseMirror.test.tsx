import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { MessagesTabs } from "../MessagesTabs";
import { HouseMirror } from "./HouseMirror";

const STATUS = "GET /member-mail/house/status";
const THREADS = "GET /member-mail/house/threads";
const LETTERS = "GET /member-mail/house/threads/T-1/messages";
const REPLY = "POST /member-mail/house/threads/T-1/reply";

/**
 * Without a name the letter's frame is titled by the address, which the hostile letter's test
 * looks for.
 */
const from = { name: "", address: "a@elsewhere.example" };
/**
 * A confirmed member with one thread and one letter. `more` is spread last, so a test replaces
 * just the routes it names.
 */
const answers = (more: Record<string, object> = {}) => ({
  [STATUS]: { confirmed: true, replyInApp: true, provider: "google" },
  [THREADS]: { threads: [{ threadId: "T-1", subject: "Keys", count: 1, lastTs: "2026-12-01T08:00:00Z" }], next: null },
  [LETTERS]: { threadId: "T-1", messages: [{ id: "L-1", direction: "house", from, body: "Bring your ID." }] },
  ...more,
});

// Globals stubbed in one test would otherwise still answer in the next.
afterEach(() => vi.unstubAllGlobals());

test("an unchanged reply that failed goes out again under its key; a changed one has another", async () => {
  // Kept in a variable because the test swaps the reply's answer twice while the panel runs.
  const given = answers({ [REPLY]: refused(503, "Later, please.") });
  const sent = standInHouse(given);
  // Filters anew at each call, so it also sees requests made since the last one.
  const keys = () => sent.filter(({ route }) => route === REPLY).map(({ body }) => body.requestKey);
  const screen = await render(<HouseMirror initialThreadId="T-1" />);
  const field = screen.getByPlaceholder("Your reply to the desk");
  const send = screen.getByRole("button", { name: "REPLY FROM ZORV QENT" });
  await field.fill("I will");
  await send.click();
  await expect.element(screen.getByText("Later, please.")).toBeVisible();
  await send.click();
  // The second request must be on record before the text changes, since a change drops the key.
  await vi.waitFor(() => expect(keys()).toHaveLength(2));
  await expect.element(field).toHaveValue("I will");
  await field.fill("I will.");
  // A pending answer clears neither text nor key, so the fourth request can repeat the third.
  Object.assign(given, { [REPLY]: { pending: true, detail: "On its way." } });
  await send.click();
  await expect.element(screen.getByText("On its way.")).toBeVisible();
  await screen.unmount();
  await render(<HouseMirror initialThreadId="T-1" />);
  await expect.element(field).toHaveValue("I will.");
  Object.assign(given, { [REPLY]: { sent: true, copyTo: "me@example.com" } });
  await send.click();
  await expect.element(field).toHaveValue("");
  // The button has gone: the focus is on what was told, or on the form that it stands in.
  const form = field.element().closest("[tabindex]");
  await expect.poll(() => form?.contains(document.activeElement)).toBe(true);
  const [first, second, third, fourth] = keys();
  expect([second, fourth]).toEqual([first, third]);
  expect(third).not.toBe(first);
});

// In the second row `sent` is missing, not false, so the reply counts as delivered and its field
// is emptied. The sentence about a copy needs `sent` as well as `copyTo`; the exact match below
// proves that it is left out.
test.each([
  [{ sent: false }, "The reply was not sent.", "I will come"],
  [{ pending: false, copyTo: "me@example.com" }, "Delivered to the House's mail service.", ""],
])("of a reply that the House answers with %j stands “%s”, and in its field %j", async (answer, told, left) => {
  standInHouse(answers({ [REPLY]: answer }));
  const screen = await render(<HouseMirror initialThreadId="T-1" />);
  await screen.getByPlaceholder("Your reply to the desk").fill("I will come");
  await screen.getByRole("button", { name: "REPLY FROM ZORV QENT" }).click();
  await expect.element(screen.getByText(told, { exact: true })).toBeVisible();
  await expect.element(screen.getByPlaceholder("Your reply to the desk")).toHaveValue(left);
});

test("a hostile letter stays in its frame, as high as it is, and nothing of it runs", async () => {
  // Heights in vh are measured against the frame itself: a block of 300vh, if honoured, is three
  // times as high as the frame, however high that grows. The 300.4px block has a fixed height and
  // a fraction of a pixel to round up.
  const hostile = `<p style="position:fixed!important;inset:0;height:100vh;overflow:auto" onclick="parent.ran=1">Covered</p>
<div style="height:300vh"></div><div style="height:300.4px">x</div><script>parent.ran = 1</script><img src=x onerror="parent.ran=1">`;
  standInHouse(
    answers({ [LETTERS]: { messages: [{ id: "L-1", direction: "unverified_house", from, bodyHtml: hostile }] } }),
  );
  const screen = await render(<HouseMirror initialThreadId="T-1" />);
  await expect.element(screen.getByText("UNVERIFIED SENDER")).toBeVisible();
  const frame = screen.getByTitle("Letter from a@elsewhere.example").element() as HTMLIFrameElement;
  // The 300.4px block alone needs more than 299, while the limit of 600 below leaves room for the
  // words but none for growth by vh.
  await vi.waitFor(() => expect(frame.clientHeight).toBeGreaterThan(299));
  expect(frame.clientHeight).toBeLessThan(600);
  // Whatever is left of the last pixel would bring a scroll bar on an enlarged screen.
  const page = frame.contentDocument?.documentElement.getBoundingClientRect();
  expect(page?.height).toBeLessThanOrEqual(frame.clientHeight);
  // The covering paragraph must still be readable: it starts below the top edge and has a height
  // of its own.
  const words = frame.contentDocument?.querySelector("p")?.getBoundingClientRect();
  expect(words?.top).toBeGreaterThan(0);
  expect(words?.height).toBeGreaterThan(10);
  // The script and the image's error handler are both written to set `ran` on the parent, which is
  // this window.
  expect(Reflect.get(window, "ran")).toBeUndefined();
  // The test can read the frame's document, so the frame shares the page's origin. With scripts
  // allowed too, a letter could reach the page around it.
  expect(frame.sandbox.contains("allow-scripts")).toBe(false);
});

test("what the House writes meanwhile joins the letters on screen, however many of them were asked for", async () => {
  const row = (id: string) => ({ threadId: id, subject: `About ${id}`, count: 1, lastTs: "2026-12-01T08:00:00Z" });
  const letter = (id: string) => ({ id, direction: "house", from, body: `Words of ${id}` });
  // Two pages of threads and two of letters; the query is part of the route, so each page has its
  // own answer.
  const given = answers({
    [THREADS]: { threads: [row("T-1")], next: 2 },
    [`${THREADS}?cursor=2`]: { threads: [row("T-2")], next: null },
    [LETTERS]: { messages: [letter("b"), letter("c")], before: 7 },
    [`${LETTERS}?before=7`]: { messages: [letter("a")] },
  });
  standInHouse(given);
  const screen = await render(<HouseMirror />);
  await screen.getByRole("button", { name: "MORE" }).click();
  await expect.element(screen.getByRole("button", { name: "About T-2" })).toBeVisible();
  await screen.getByRole("button", { name: "About T-1" }).click();
  await screen.getByRole("button", { name: "EARLIER MESSAGES" }).click();
  await expect.element(screen.getByText("Words of a")).toBeVisible();

  // T-3 has pushed T-1 onto the second page. Two rows were on screen, so the list reads on until
  // it has two again: T-3, then T-1. The letters now begin at c, which was third of a, b, c; a and
  // b are kept before c and d.
  Object.assign(given, {
    [THREADS]: { threads: [row("T-3")], next: "1" },
    [`${THREADS}?cursor=1`]: { threads: [row("T-1")], next: "2" },
    [LETTERS]: { messages: [letter("c"), letter("d")], before: "c" },
  });
  raise("zorv:house-news");
  await expect.element(screen.getByText("Words of d")).toBeVisible();
  await expect.element(screen.getByText("Words of a")).toBeVisible();
  await screen.getByRole("button", { name: "Letters" }).click();
  await expect.element(screen.getByRole("button", { name: "About T-3" })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: "About T-1" })).toBeVisible();
});

test("while the House can't say how the address stands, nobody is told to have it confirmed; the next reading shows the letters", async () => {
  const given = answers({ [STATUS]: refused(503, "Later, please.") });
  const sent = standInHouse(given);
  const screen = await render(<HouseMirror />);
  await expect.element(screen.getByText("Later, please.")).toBeVisible();
  await expect.element(screen.getByTestId("house-mirror-unconfirmed")).not.toBeInTheDocument();
  // A failed status doesn't count as unconfirmed, and the threads aren't asked for until the
  // status is known.
  expect(sent.map(({ route }) => route)).toEqual([STATUS]);
  Object.assign(given, answers());
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByRole("button", { name: "Keys" })).toBeVisible();
});

test("the chat goes on behind the mail, which is read when it is first opened", async () => {
  const sent = standInHouse({ [STATUS]: refused(404, "Not here.") });
  const screen = await render(<MessagesTabs chat={<input aria-label="Draft" />} initialTab="chat" />);
  // The input is uncontrolled: its words live in the DOM alone and would be lost if changing tabs
  // removed it.
  await screen.getByLabelText("Draft").fill("half a sen");
  expect(sent).toEqual([]);
  await screen.getByTestId("messages-tab-email").click();
  await expect.element(screen.getByTestId("email-house-off")).toBeVisible();
  await screen.getByTestId("messages-tab-chat").click();
  await expect.element(screen.getByLabelText("Draft")).toHaveValue("half a sen");
});
