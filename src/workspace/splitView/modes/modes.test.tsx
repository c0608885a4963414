/*
 * Runs the panel's modes in a real browser, with SplitView drawn whole and the House's answers
 * given by route. A test hands SplitView a command, acts on it by role and name as a member would,
 * and waits for what becomes visible. A further command needs a higher `seq` to count as a new
 * asking, while the same `seq` stands for a mere redraw. Tests about late replies hold an answer
 * back, move the panel on, and only then let the answer come.
 */
import { Activity } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, standInHouse } from "../../../session/standInHouse";
import { sendToVault } from "../../../vault/upload/sendToVault";
import type { PanelCommand } from "../panelCommand";
import { SplitView } from "../SplitView";

// Globals stubbed through vi would otherwise outlive their test and answer in the next one. `void`
// keeps the hook from returning vi itself.
afterEach(() => void vi.unstubAllGlobals());

const deed = { id: "D1", title: "Title deed", doc_type: "title_deed" };
const PLACES = "POST /workspace/places/search";
const school = { id: "P1", name: "Creek School", lat: 25.2, lng: 55.3 };

/**
 * The view draws fixed words whatever it is given, so their presence tells just one thing: whether
 * the panel let the view be drawn.
 */
const customViews = { listings: () => <p>Forty homes</p> };
const Panel = ({ command, open = true }: { command: PanelCommand; open?: boolean }) => (
  <SplitView open={open} command={command} customViews={customViews} />
);
/**
 * An empty query asks for the whole vault, which goes out as `q=` with nothing after it.
 */
const vault = (seq: number, query = ""): PanelCommand => ({ type: "doc-search", seq, query });
/**
 * `exact` matters for names given as text: "SEARCH" must not match "SEARCH, one moment". With a
 * pattern it has no effect, so a pattern may match part of a longer name.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });

// Two askings with different queries leave two lists to go back through. The first answer is a
// bare list and the second wraps its list in `results`; both have to be read.
test("the vault is searched for every asking, and BACK from a document returns to its line", async () => {
  standInHouse({
    "GET /documents/search?q=": [{ id: "D2", title: "Tenancy contract" }],
    "GET /documents/search?q=deed": { results: [deed] },
  });
  const view = await render(<Panel command={vault(1)} />);
  await expect.element(button(/Tenancy contract/)).toBeVisible();
  await view.rerender(<Panel command={vault(2, "deed")} />);
  await expect.element(button(/Tenancy contract/)).not.toBeInTheDocument();

  // The line is opened from the keyboard, so it holds the focus when the document covers it. That
  // gives the later check of the focus a definite line to return to.
  (button(/Title deed/).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("article", { name: "Document" })).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(button(/Title deed/)).toHaveFocus();

  // Escape has left only the document. This second step back leaves the search for "deed" and
  // needs the list of the empty query again.
  await button("BACK").click();
  await expect.element(button(/Tenancy contract/)).toBeVisible();
});

/**
 * Numbers start at 0, so 25 papers end with "Paper 24", and "Paper 25" would be the twenty-sixth.
 */
const papers = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `D${index}`, title: `Paper ${index}` }));

// `told` is how many papers come without a limit, `all` how many come when 26 are asked for. With
// 25 told, a full list alone doesn't show whether older papers exist: 26 on the second route
// proves one more, 25 proves none. The last row has a query, and the sentence, which advises a
// search, stays away from a search's own list.
test.each([
  ["more than the list shows", "", 30, 30, true],
  ["as many, and has more", "", 25, 26, true],
  ["as many, and has no more", "", 25, 25, false],
  ["more that fit a search", "paper", 30, 30, false],
])("the Vault's list says how to find older papers where the House tells %s", async (_what, query, told, all, says) => {
  standInHouse({
    [`GET /documents/search?q=${query}`]: papers(told),
    [`GET /documents/search?q=${query}&limit=26`]: papers(all),
  });
  await render(<Panel command={vault(1, query)} />);
  await expect.element(button(/Paper 24/)).toBeVisible();
  // This looks once without waiting, which works because Paper 24 is already visible and the list
  // has therefore been drawn.
  expect(button(/Paper 25/).elements()).toEqual([]);
  const sentence = page.getByText("These are the newest 25. A search finds the older ones.");
  await expect.poll(() => sentence.elements()).toHaveLength(says ? 1 : 0);
});

test("an open Vault shows what was filed a moment ago", async () => {
  // The route below is a function that reads this variable at each request, so a later assignment
  // changes the next answer.
  let found = [deed];
  standInHouse({
    "GET /documents/search?q=": () => found,
    "POST /workspace/upload-doc": { id: "D3", name: "passport.jpg" },
  });
  await render(<Panel command={vault(1)} />);
  await expect.element(button(/Title deed/)).toBeVisible();
  // The new answer has to be in place before the upload, since the upload is what makes the open
  // list ask again. The command keeps its `seq` throughout and gives no reason to reload.
  found = [{ id: "D3", title: "Passport", doc_type: "passport" }, deed];
  await sendToVault(new File(["x"], "passport.jpg"));
  await expect.element(button(/Passport/)).toBeVisible();
});

test("a web address opens also after a blank, and what is none is said to be none", async () => {
  standInHouse({ "GET /documents/search?q=": [] });
  await render(<Panel command={vault(1)} />);
  const address = page.getByRole("textbox", { name: "https://…" });
  // The first lacks a scheme and the second a host, so both halves of a full address are required.
  for (const partial of ["example.com", "https://"]) {
    await address.fill(partial);
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByRole("alert")).toHaveTextContent("This isn't a full web address.");
  }
  await address.fill(" https://example.com ");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByTitle("https://example.com", { exact: true })).toBeVisible();
});

// The search starts in the vault's own field and ends on the map, where the empty result is told.
// The second half checks the opposite move: a reply must not pull the panel back to a map that has
// been left.
test("a search for places tells on the map that it found nothing, and never takes the member back to it", async () => {
  const late = heldAnswer();
  standInHouse({ [PLACES]: { results: [] } });
  const view = await render(<Panel command={vault(1)} />);
  const field = page.getByRole("textbox", { name: /hospitals within/ });
  await field.fill("unicorns");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toHaveTextContent("No places matched.");

  standInHouse({ [PLACES]: late.answer });
  await page.getByRole("textbox", { name: "Search places" }).fill("schools");
  await userEvent.keyboard("{Enter}");
  // The vault command moves the panel on while the search is still out. usePlaceSearch compares
  // `past` and `placeHits` with those it began with and drops the reply when either has been
  // replaced.
  await view.rerender(<Panel command={vault(2)} />);
  await expect.element(field).toBeVisible();
  late.give({ results: [school] });
  // The field is visible before the reply too, so a check made at once would prove nothing. The
  // pause gives a wrong return to the map time to show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(field).toBeVisible();
});

// A hidden Activity keeps its component's state but takes down its effects. The mark of a search
// under way must be removed even then, or the button would come back still waiting.
test("a search for places ends also while new terms cover it", async () => {
  const late = heldAnswer();
  standInHouse({ [PLACES]: late.answer });
  // The command is the same with `seq` 1 in both modes, so hiding and showing brings no new
  // instruction that could reset the map.
  const map = (mode: "visible" | "hidden") => (
    <Activity mode={mode}>
      <Panel command={{ type: "open-mode", mode: "map", seq: 1 }} />
    </Activity>
  );
  const view = await render(map("visible"));
  await page.getByRole("textbox", { name: "Search places" }).fill("schools");
  await userEvent.keyboard("{Enter}");
  await expect.element(button("SEARCH, one moment")).toBeVisible();
  await view.rerender(map("hidden"));
  late.give({ results: [school] });
  await view.rerender(map("visible"));
  await expect.element(button("SEARCH")).toBeEnabled();
});

// A `match_count` of 0 puts the notice in place of the connected view, and dropping the filters
// brings the view back without a new command.
test("listings that nothing passes say so, until the member drops the filters", async () => {
  const command: PanelCommand = { type: "custom", key: "listings", seq: 1, filters: { match_count: 0 } };
  await render(<SplitView open command={command} customViews={customViews} panelFilters={{ match_count: 0 }} />);
  await expect.element(page.getByText("NO MATCHING INVENTORY")).toBeVisible();
  await button("CLEAR FILTERS").click();
  await expect.element(page.getByText("Forty homes")).toBeVisible();
});

// The host's count is still 0 here, but `entity_id` names one home, so the empty result of an
// earlier search must not hide it.
test("a home that is asked for by its reference opens also after a search that found nothing", async () => {
  const command: PanelCommand = { type: "custom", key: "listings", seq: 1, entity_id: "ZQ-2178" };
  await render(<SplitView open command={command} customViews={customViews} panelFilters={{ match_count: 0 }} />);
  await expect.element(page.getByText("Forty homes")).toBeVisible();
});

// A framed page of the host's own origin that kept it could reach into the host's document, so
// `allow-same-origin` has to be absent for it.
test("a live page keeps its origin only when that isn't ours, and stays while the panel is closed", async () => {
  const show = (url: string, seq: number, open = true) => <Panel open={open} command={{ type: "url", url, seq }} />;
  // The address is encoded as a query value, since the route's key has to equal the request's
  // text.
  const preview = (url: string) => `GET /workspace/web-preview?url=${encodeURIComponent(url)}`;
  const own = window.location.origin;
  standInHouse({ [preview(own)]: { embeddable: true }, [preview("https://[")]: { status: 415 } });
  const view = await render(show(own, 1));
  const frame = page.getByTitle("Split view page");
  await expect.element(frame).toHaveAttribute("sandbox", expect.not.stringContaining("allow-same-origin"));
  // The element itself is kept, not just its address: a frame that was removed and built again
  // would load its page anew and lose what the member did there.
  const shown = frame.element();
  await view.rerender(show(own, 1, false));
  await view.rerender(show(own, 1));
  expect(frame.element()).toBe(shown);

  // This address passes the command's check, which looks only at how it begins, yet it can't be
  // parsed as a URL. The frame must still receive it unchanged.
  await view.rerender(show("https://[", 2));
  await expect.element(frame).toHaveAttribute("src", "https://[");
});

test("a conversation of the House's mailbox is read and left again, and one that comes late isn't opened", async () => {
  const late = heldAnswer();
  // A thread's id differs from its hit's, so the thread routes below answer only if `thread_id` is
  // used.
  const hit = (id: string, subject: string) => ({
    id,
    thread_id: `T${id}`,
    subject,
    from: "Nadia",
    ts: "2025-03-04T09:15:00Z",
  });
  const message = { ts: "2025-03-04T09:15:00Z", from: "Nadia", to: "Layla", body: "See you\non Thursday" };
  standInHouse({
    "GET /workspace/mail-search?q=handover": { results: [hit("1", "Keys"), hit("2", "Snagging")] },
    "GET /workspace/mail-search?q=lift": { status: 503 },
    "GET /workspace/mail-thread/T1": { subject: "Keys", messages: [message] },
    "GET /workspace/mail-thread/T2": late.answer,
  });
  await render(<Panel command={{ type: "mail-search", seq: 1, query: "handover" }} />);
  await button(/Keys Nadia · 2025-03-04/).click();
  // The time is shown four hours ahead of UTC: 09:15Z reads as 13:15.
  await expect.element(page.getByText("2025-03-04 · 13:15 — Nadia → Layla")).toBeVisible();
  await button("BACK").click();
  await button(/Snagging/).click();
  // The second thread is still awaited when this search begins. The search fails with 503, and
  // even so it must outdate the opening before it.
  await page.getByRole("textbox", { name: "Search the House mailbox" }).fill("lift");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toHaveTextContent("503");
  late.give({ subject: "Snagging", messages: [message] });
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText("Nadia → Layla")).not.toBeInTheDocument();
});
