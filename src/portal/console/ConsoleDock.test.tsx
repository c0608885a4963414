/*
 * Drives the dock in a real browser page and judges it by what a member sees and by the requests
 * that leave it. `standInHouse` answers the requests by route and hands back the list of what was
 * sent, which `asked` narrows to the bodies of the conversation's turns. The reply to a turn comes
 * from the shared `answer`, so a test sets it before it asks. Replies are either whole at once, or
 * written piece by piece where the order of words, stops and failures matters.
 */
import type { ComponentProps } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { tellListedHomes } from "../../listings/listedHomes";
import { openComposers } from "../../messaging/composer/openComposers";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { type SentRequest, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { returnToDraft } from "../../workspace/composer/messageDraft";
import { listingsFilterInForce } from "../../workspace/panels/listingsChatFilter";
import { ConsoleDock } from "./ConsoleDock";
import { CONSOLE_DRAFT } from "./useConsoleTurn";

const encoder = new TextEncoder();
/**
 * Strings go out as they are and objects as JSON, so "[DONE]" becomes `data: [DONE]` without
 * quotation marks, while `words("Hi")` becomes `data: {"delta":{"text":"Hi"}}`.
 */
const line = (event: object | string) =>
  encoder.encode(`data: ${typeof event === "string" ? event : JSON.stringify(event)}\n`);

/** A reply that the test writes. */
function writtenReply() {
  // Filled by `start`, which the stream's constructor calls at once, so the controller is there
  // before the first `write`.
  let stream: ReadableStreamDefaultController<Uint8Array> | undefined;
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => {
      stream = controller;
    },
  });
  // The one body can be read by one response only, so every question that needs a hand-written
  // reply needs a `writtenReply` of its own.
  return {
    answer: () => new Response(body),
    write: (...events: (object | string)[]) => {
      for (const event of events) stream?.enqueue(line(event));
    },
    say: (text: string) => stream?.enqueue(line({ delta: { text } })),
    // An error also drops what is queued and not yet read. Tests therefore wait until the last
    // words stand in the thread before they break the reply off.
    breakOff: () => stream?.error(new TypeError("network error")),
  };
}
/**
 * Gives a function that builds a new response at each call, so that the same reply can serve
 * several turns. The closing "[DONE]" is added here and must not be passed in.
 */
const wholeReply =
  (...events: (object | string)[]) =>
  () =>
    new Response(new Blob([...events, "[DONE]"].map((event) => line(event))));
const words = (text: string) => ({ delta: { text } });

const catalog = {
  version: 1,
  actor: { role: "client" },
  capabilities: [{ id: "notes.open", label: "Notes", panel_id: "notes", mode: "panel" }],
};

/**
 * Read when a request comes in, not when the routes are set up, so a test can change it between
 * two turns.
 */
let answer: () => object;
let sent: SentRequest[];
/**
 * Leaves out the other routes, such as the one for capabilities, so `asked()[0]` is the first
 * question and the length is the number of turns that reached the model.
 */
const asked = () => sent.filter(({ route }) => route === "POST /ai/stream").map(({ body }) => body);

beforeEach(() => {
  answer = wholeReply(words("Very well."));
  // The arrow around `answer` is needed: handed over directly, the default reply would stay in
  // force whatever a test assigns later.
  sent = standInHouse({ "GET /ai/capabilities": catalog, "POST /ai/stream": () => answer() });
});
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

/** At the foot of its page. */
const Foot = (props: ComponentProps<typeof ConsoleDock>) => (
  <div style={{ position: "fixed", inset: 0, display: "grid", alignItems: "end" }}>
    <ConsoleDock {...props} />
  </div>
);

/**
 * Found by the whole placeholder. Tests that look inside a panel use the shorter "Ask the House",
 * which matches the same label by its beginning.
 */
const field = () => page.getByRole("textbox", { name: "Ask the House, or instruct a change" });
const thread = () => page.getByRole("log");
const ask = async (text: string) => {
  // `fill` replaces what the line holds, so nothing left over from an earlier turn is sent along.
  await field().fill(text);
  await page.getByRole("button", { name: "ASK", exact: true }).click();
};

test("what was read of a broken reply stays, and the question returns with its papers before what was typed meanwhile", async () => {
  const reply = writtenReply();
  answer = reply.answer;
  await render(<Foot module="CALENDAR" />);
  // A question can't be given a paper by typing alone, so the draft is filled directly with both
  // before ASK is pressed.
  const references = { attachments: [{ kind: "vault", id: "V1", title: "Deed.pdf", badge: "VAULT" }], mentions: [] };
  returnToDraft(CONSOLE_DRAFT, { text: "What does it say?", references, attachments: [], seat: "anon:unknown::" });
  await page.getByRole("button", { name: "ASK", exact: true }).click();
  // The paper has left the line with the question. Without this step, its being visible at the end
  // would not prove that it came back.
  await expect.element(page.getByText("Deed.pdf")).not.toBeInTheDocument();
  reply.say("It names the tower and");
  await expect.element(thread()).toHaveTextContent("It names the tower and");
  // Typed while the reply is still open, so that the returning question finds the line occupied.
  await field().fill("Another thing");
  reply.breakOff();
  await expect.element(thread()).toHaveTextContent(/It names the tower and.*STOPPED.*The House line is unavailable/);
  // The question that failed goes first, then a blank line, then what was typed in the meantime.
  await expect.element(field()).toHaveValue("What does it say?\n\nAnother thing");
  await expect.element(page.getByText("Deed.pdf")).toBeVisible();
  expect(asked()[0]?.context).toMatchObject({ attachments: [{ id: "V1" }] });
});

test("a stopped reply keeps exactly its words and its figures, and a silent one leaves nothing", async () => {
  const reply = writtenReply();
  answer = reply.answer;
  await render(<Foot module="CALENDAR" />);
  await ask("What do homes cost?");
  // The figures come from a tool's result and not from the reply's words, so they are checked
  // apart from them.
  const result = { summary: { registered_sales: 12, median_price: 2_000_000 }, filters: { area: "JVC" } };
  reply.write({ tool: { name: "market_comps", status: "succeeded", result } });
  // Ends in the middle of a mark. The exact match on "Two million" below fails if even a part of
  // the mark is shown.
  reply.say("Two million §ASK§{");
  await expect.element(thread()).toHaveTextContent(/Two million/);
  await page.getByRole("button", { name: "Stop response" }).click();
  // As the browser does at once.
  reply.breakOff();
  await expect.element(thread().getByText("Two million", { exact: true })).toBeVisible();
  await expect.element(page.getByText("REGISTERED SALES — DLD TRANSACTIONS")).toBeVisible();
  // A reply that the member stops doesn't give its question back, unlike one that breaks off by
  // itself.
  await expect.element(field()).toHaveValue("");

  const silent = writtenReply();
  answer = silent.answer;
  await ask("And rents?");
  await expect.element(page.getByText("THE HOUSE IS ATTENDING").first()).toBeVisible();
  await page.getByRole("button", { name: "Stop response" }).click();
  silent.breakOff();
  await expect.element(page.getByText("THE HOUSE IS ATTENDING").first()).not.toBeInTheDocument();
  // The thread ends with the question itself: no empty reply, no notice and no sign of waiting
  // follow it.
  expect(thread().element().textContent).toMatch(/And rents\?$/);
});

test("a reply reads without its mark-up, also while it arrives, and one of nothing else brings the question back", async () => {
  const reply = writtenReply();
  answer = reply.answer;
  await render(<Foot module="DEALS" />);
  await ask("What is missing?");
  // The code fence, the mark and a string inside it are all still open here, and none of them may
  // show while the rest is on its way.
  reply.say('Your passport.\n\n```json\n§NEXT§{"questions":["When is');
  await expect.element(thread()).toHaveTextContent(/Your passport\.$/);
  // The comma before the closing brace is not valid JSON. The mark-up has to disappear all the
  // same, and the sentence after the fence has to stay.
  reply.say(' it due?"],}\n```\nIt is due on Sunday.');
  reply.write("[DONE]");
  // The space is optional because `textContent` joins neighbouring paragraphs without one.
  await expect.element(thread()).toHaveTextContent(/Your passport\. ?It is due on Sunday\.$/);

  // A reply that holds nothing but mark-up leaves no words to read, so it is treated like a failed
  // one: a notice in the thread and the question back in the line.
  answer = wholeReply(words('§NEXT§{"questions":["When is it due?"]}'));
  await ask("And then?");
  await expect.element(thread()).toHaveTextContent(/The House line is unavailable. Please retry.$/);
  await expect.element(field()).toHaveValue("And then?");
});

test("a turn keeps the conversation in which it began, and the messages stay from view to view", async () => {
  const reply = writtenReply();
  answer = reply.answer;
  const view = await render(<Foot module="CALENDAR" />);
  await ask("When is the viewing?");
  reply.say("On Thursday.");
  await expect.element(thread()).toHaveTextContent("On Thursday.");
  // The view changes while the first reply is still open. The card written afterwards must still
  // find its way into the thread.
  await view.rerender(<Foot module="ACCOUNT" />);
  const card = { card_type: "operation_confirmation", title: "Book it", capability_id: "x.book", dedup_key: "K1" };
  reply.write({ ui_directive: { type: "inline_card", inline_card: card } }, "[DONE]");
  await expect.element(page.getByRole("article", { name: /Book it/ })).toBeVisible();

  answer = wholeReply(words("It is in order."));
  await ask("What about my papers?");
  await expect.element(thread()).toHaveTextContent(/When is.*On Thursday.*What about.*It is in order/);
  const [first, second] = asked();
  // Each module keeps its conversation id in session storage under its own name, which lets the
  // test compare both requests with the right one.
  expect(first?.conversation_id).toBe(sessionStorage.getItem("zorv_console_cid_CALENDAR"));
  expect(second?.conversation_id).toBe(sessionStorage.getItem("zorv_console_cid_ACCOUNT"));
  expect(first?.conversation_id).not.toBe(second?.conversation_id);
  // Although the second request carries a new conversation id, what was said under the first
  // module goes along with it.
  expect(second?.messages).toHaveLength(3);
});

test("a question gets words and a command its panel, in which the conversation goes on", async () => {
  await render(<Foot module="CALENDAR" context={{ module: "calendar" }} />);
  // Names the notes but asks about them, so it goes to the model. “Show my notes” below is an
  // instruction and opens the panel without a request, which is why the count stays at one.
  await ask("Any notes on this home?");
  await expect.element(thread()).toHaveTextContent("Very well.");
  await ask("Show my notes");
  await expect.element(page.getByRole("complementary", { name: "Panel" })).toBeVisible();
  expect(asked()).toHaveLength(1);

  // The line below rests.
  await page.getByRole("complementary").getByRole("textbox", { name: "Ask the House" }).fill("Summarise them");
  await page.getByRole("button", { name: "SEND →" }).click();
  await expect.poll(() => asked()).toHaveLength(2);
  expect(asked()[1]?.context).toMatchObject({ module: "calendar", panel: expect.stringContaining("Notes") });
  // Closed, the panel is no longer spoken of.
  await page.getByRole("button", { name: "CLOSE", exact: true }).click();
  await ask("And what is on today?");
  await expect.poll(() => asked()).toHaveLength(3);
  // Three requests were sent: before the panel opened, while it was open, and after it closed.
  // Only the middle one may mention it in its system prompt.
  const told = asked().map(({ system }) => /The member has "Notes" open/.test(String(system)));
  expect(told).toEqual([false, true, false]);
});

test("the model is told what the member reads in the view, and in a panel over it the list of homes", async () => {
  // Worked out each time the list is read, so the title in a request shows whether the list was
  // read before or after the filter took hold.
  const title = () => (listingsFilterInForce() ? "The narrowed list" : "All homes");
  tellListedHomes(() => ({ homes: [{ ref: "ZQ-1", title: title() }], count: 1 }));
  // With a view under this key, the event below opens the homes in a panel of this dock instead of
  // raising a request for the listing's own screen.
  const views = { zqlistings: () => "Homes" };
  await render(<Foot module="DEALS" readView={() => "DR-1003"} capabilityViews={views} />);
  await ask("Is it paid?");
  await expect.poll(() => asked()[0]?.context).toMatchObject({ shown: "DR-1003" });
  await expect.element(thread()).toHaveTextContent("Very well.");

  raise("zorv:open-house-property", { ref: "ZQ-1" });
  const panel = page.getByRole("complementary", { name: "Panel" });
  await expect.element(panel).toHaveTextContent("Homes");
  // The number is the place of the request in `asked()`; place 0 belongs to the question asked
  // before the panel opened. The second text narrows the list, and the same request must already
  // tell of the narrowed one.
  for (const [at, text, homes] of [
    [1, "Is the first one worth it?", "All homes"],
    [2, "2 bed apartments in JVC", "The narrowed list"],
  ] as const) {
    await panel.getByRole("textbox", { name: "Ask the House" }).fill(text);
    await page.getByRole("button", { name: "SEND →" }).click();
    await expect.poll(() => asked()[at]?.context).toMatchObject({ shown: expect.stringContaining(homes) });
  }
});

test("by keyboard a member writes on in an opened panel, and is never thrown out of the console", async () => {
  await render(<Foot module="CALENDAR" />);
  const dock = () => page.getByRole("region", { name: "House console", exact: true }).element();
  await field().fill("Show my notes");
  await userEvent.keyboard("{Enter}");
  const panel = page.getByRole("complementary", { name: "Panel" });
  // The focus moves along because the member was writing in the dock's line when the panel opened.
  await expect.element(panel.getByRole("textbox", { name: "Ask the House" })).toHaveFocus();
  (panel.getByRole("button", { name: "CLOSE", exact: true }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  // The button that had the focus disappears with the panel. Unless the dock takes the focus over,
  // the browser lets it fall back to the page's body.
  await expect.poll(() => dock().contains(document.activeElement)).toBe(true);
  (page.getByRole("button", { name: "Close console" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("button", { name: "Expand console" })).toBeVisible();
  expect(dock().contains(document.activeElement)).toBe(true);
});

test("“Message The Qent” begins the line before what is half written", async () => {
  await render(<Foot />);
  await field().fill("Is it quiet?");
  raise("zq:message-the-qent-property", { prompt: "Regarding ZQ-2101: " });
  await expect.element(field()).toHaveValue("Regarding ZQ-2101: \n\nIs it quiet?");
});

test("a run is decided once, and a slow older list doesn't bring it back", async () => {
  // The slash in the id has to be escaped in the address, hence `R%2F1` in the route below.
  const run = { run_id: "R/1", summary: "**Reserve** ZQ-2101 – for a client", created_at: "2026-12-24T08:00:00Z" };
  let status = "approval_required";
  // Each request for the list waits here until the test releases it, so the lists can arrive in
  // another order than they were asked for.
  const lists: (() => void)[] = [];
  const list = () => {
    // The status is taken when the list is asked for, not when it arrives. The third list
    // therefore still says that approval is needed, though it is released after the fourth.
    const runs = [{ ...run, status }];
    return new Promise<object>((resolve) => lists.push(() => resolve({ runs })));
  };
  // Fixes the conversation's id beforehand, so that the address of the list is known.
  sessionStorage.setItem("zorv_console_cid_LISTINGS", "cons-1");
  // The first approval is accepted but not finished, so it must not count as applied.
  let verdict: object = { id: "R/1", status: "running" };
  sent = standInHouse({
    "GET /ai/capabilities": catalog,
    "GET /ai/tools?conversation_id=cons-1": list,
    "POST /ai/tools/R%2F1/approve": () => verdict,
    "POST /ai/stream": () => answer(),
  });
  const onApplied = vi.fn();
  await render(<Foot tools module="LISTINGS" onApplied={onApplied} />);
  await page.getByRole("button", { name: "Expand console" }).click();
  await expect.poll(() => lists.length).toBe(1);
  lists[0]?.();
  // The asterisks are gone and the dash has become a comma.
  await expect.element(page.getByText("Reserve ZQ-2101, for a client")).toBeVisible();

  const approve = page.getByRole("button", { name: "APPROVE", exact: true });
  await approve.click();
  await expect.element(thread().getByText(/has not confirmed completion/)).toBeVisible();
  await expect.poll(() => lists.length).toBe(2);
  lists[1]?.();
  expect(onApplied).not.toHaveBeenCalled();

  // The list of a turn is asked for before the word on the run, and arrives after it.
  await ask("Thank you?");
  await expect.poll(() => lists.length).toBe(3);
  verdict = { id: "R/1", status: "succeeded" };
  status = "succeeded";
  await approve.click();
  await expect.poll(() => lists.length).toBe(4);
  lists[3]?.();
  await expect.element(page.getByText("COMPLETED")).toBeVisible();
  // The outdated list comes last. It must neither bring the APPROVE button back nor report the run
  // as applied a second time.
  lists[2]?.();
  await expect.poll(() => onApplied.mock.calls.length).toBe(1);
  await expect.element(approve).not.toBeInTheDocument();
});

test("words for a person don't go to the House: the open console closes over messages, and its line beside their field", async () => {
  const view = await render(<Foot module="CALENDAR" />);
  await ask("What is on tomorrow?");
  // The comma in the name tells the open console from the dock around it, which is called “House
  // console” alone.
  const open = page.getByRole("region", { name: /^House console, / });
  await expect.element(open).toBeVisible();
  await view.rerender(<Foot module="MESSAGES" />);
  await expect.element(open).not.toBeInTheDocument();
  openComposers.set(1);
  await expect.element(field()).not.toBeInTheDocument();
  await page.getByRole("button", { name: "Expand console" }).click();
  await expect.element(field()).toHaveFocus();

  // Another conversation opens above it.
  openComposers.set(0);
  await expect.element(open).toBeVisible();
  openComposers.set(1);
  await expect.element(field()).not.toBeInTheDocument();
  // The number of open composers lives outside the component, so it would carry over into whatever
  // is rendered next.
  openComposers.set(0);
});
