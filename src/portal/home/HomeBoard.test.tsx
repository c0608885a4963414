/*
 * Renders the home board in a browser against `standInHouse`, which answers requests by route and
 * returns the list of those sent. The fixtures at the top describe three units, their totals and a
 * set of reminders, and the first test reads nearly all of them off the board. Later tests replace
 * single answers to try failures, a day that ends, dismissals and half-done workflows. Caches,
 * local storage and page views are shared between tests and are reset before each.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { storeMember } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { pause } from "../../shell/pause";
import { resolveCapabilityActor } from "../../workspace/capabilities/capabilityActor";
import { keepResumableTask, tieResumableTask } from "../../workspace/capabilities/resumableTask";
import { setPageViews } from "../../workspace/panels/pageViews";
import { HomeBoard } from "./HomeBoard";
import type { HomeBoardProps } from "./homeBoardProps";
import { homeFacts, homeFeatures, homePresets } from "./homePresets";
import { tomorrowAtTen } from "./reminderNotes";
import { resumableTaskKey } from "./useResumableTask";

/**
 * Builds three parts joined by dots, with the claims as base64 JSON in the middle and the padding
 * cut off, as tokens of this shape have it. The outer parts are fixed letters.
 */
const claims = (payload: object) => `h.${btoa(JSON.stringify(payload)).replace(/=+$/, "")}.s`;
/**
 * The `sub` comes back in the storage key that the table near the end expects,
 * "zq_resumable_task_client_seat-7".
 */
const TOKEN = claims({ sub: "seat-7", role: "client" });

const quay = {
  id: "1",
  project_name: "Saffron Quay",
  unit_number: "1804",
  community: "Dubai Creek Harbour",
  developer_name: "Ostara Developments",
  purchase_price_aed: 2_400_000,
  valuation_state: "available",
  current_valuation_aed: 2_950_000,
  capital_gain_pct: 22.9,
  last_valuation_date: "2026-09-30",
  construction_progress_pct: 64,
  next_milestone: { milestone_name: "Tower topped out", due_date: "2027-01-15", amount_aed: 240_000 },
  escrow_bank: "Gulf Crescent Bank",
  escrow_account: "0142-7781",
};
/**
 * Inherits the valuation of 2,950,000 from `quay`, so the "Valuation unavailable" expected of it
 * follows from its pending state and not from an absent figure. Its milestone has no due date.
 */
const lagoon = {
  ...quay,
  id: "2",
  project_name: "Lagoon Terraces",
  unit_number: "0907",
  valuation_state: "pending",
  construction_progress_pct: null,
  next_milestone: { milestone_name: "Foundations certified", amount_aed: 186_000 },
};
/**
 * Still has its escrow bank and account, but no milestone; the first test expects no escrow line
 * in that case.
 */
const harbour = { ...quay, id: "3", project_name: "Harbour Row", unit_number: "12", next_milestone: null };
/**
 * Adds up the two valued units alone, `quay` and `harbour`: 2 × 2,950,000 is 5,900,000, and 2 ×
 * 550,000 over the purchase price is 1,100,000, or 22.9% of 4,800,000.
 */
const totals = { total_valuation_aed: 5_900_000, total_capital_gain_aed: 1_100_000, total_capital_gain_pct: 22.9 };

/**
 * The title serves as the id too, which is why the PATCH route further down contains the encoded
 * title.
 */
const note = (title: string, more: object = {}) => ({ id: title, title, ...more });
const notes = (name: string, count: number) => Array.from({ length: count }, (_, at) => note(`${name} ${at + 1}`));

/**
 * Keyed by method and path, the query included. Where an answer has to change between requests, a
 * test puts a function in its place.
 */
const answers = {
  "GET /workspace/briefing": { state: "ok", new_docs: 2, activity: 14, saves: 1 },
  "GET /notes/reminders": {
    overdue: [note("Renew the insurance", { asset_id: "Villa 12", reminder_at: "2026-12-20T10:00:00Z" })],
    today: [note("Choose a date for the viewing", { reminder_at: "2026-12-23T16:00" })],
    upcoming: notes("Instalment", 7),
    suggested: [note("Ask for the statement")],
    completed: notes("Deed filed", 5),
  },
  "GET /offplan/portfolio": { contracts: [quay, lagoon, harbour], totals },
  "GET /offplan/watchlist": [{ id: "l", project_name: "The Lantern", community: "Dubai Marina", notes: "Sea side" }],
  "GET /documents/search?q=": [{ id: "d", title: "Title deed", name: "deed.pdf" }],
};

/**
 * Refuses each of the four calendar sources, for the test that compares the complete list of
 * headings.
 */
const noCalendar = Object.fromEntries(
  ["events", "appointments", "personal", "appointments/personal"].map((source) => [
    `GET /calendar/${source}?days=14`,
    refused(404, "No such thing."),
  ]),
);

/**
 * `more` is spread last, so a test can override any of the defaults.
 */
const board = (more: Partial<HomeBoardProps> = {}): HomeBoardProps => ({
  apiBase: "https://house.example",
  token: TOKEN,
  actorRole: "client",
  roleLabel: "PRIVATE CLIENT",
  ...more,
});
const button = (name: string | RegExp) => page.getByRole("button", { name });
const text = (words: string | RegExp) => page.getByText(words);

// Runs before each test, so the first one starts from the same state as the rest. The page views
// set here decide which features and presets are offered, and the last test counts on them.
beforeEach(() => {
  clearAllClientSessionCaches();
  localStorage.clear();
  setPageViews(["notes", "legal"], ["concierge"]);
});
afterEach(() => vi.unstubAllGlobals());

const ways = { ask: () => {}, openPanel: () => {}, goto: () => {}, openVault: () => {} };

test("the board tells the member's situation and asks the House about it", async () => {
  standInHouse(answers);
  const onAsk = vi.fn();
  const onOpenDoc = vi.fn();
  const onOpenNotes = vi.fn();
  await render(
    <HomeBoard
      {...board({ onAsk, onOpenDoc, onOpenNotes })}
      presets={homePresets("real_estate")}
      facts={homeFacts([{ id: "M-1041", state: "shortlist_ready" }])}
      features={homeFeatures("real_estate", ways)}
    />,
  );
  await expect.element(button(/PRIVATE CLIENT · TAP TO BEGIN →/)).toBeVisible();
  await expect.element(text("2 documents updated since your last visit")).toBeVisible();
  await expect.element(text("1 saved item in your workspace")).toBeVisible();
  // `lagoon` is the unit that is still pending.
  await expect
    .element(text("2 of 3 units valued. Registered comparables are required for the remaining units."))
    .toBeVisible();
  // The totals do carry figures, yet the first two entries must read "Unavailable" as long as one
  // unit of the three has no valuation.
  expect(
    page
      .getByRole("definition")
      .elements()
      .map((each) => each.textContent),
  ).toEqual(["Unavailable", "Unavailable", "3 property units"]);
  await expect
    .element(page.getByRole("article", { name: "Lagoon Terraces" }))
    .toHaveTextContent(
      /Valuation unavailable.*Quarterly estimate: Unavailable.*Construction Progress Not verified.*Construction Notice/,
    );
  await expect.element(page.getByRole("article", { name: "Harbour Row" })).not.toHaveTextContent("escrow:");
  // Seven upcoming reminders were answered; the board lists four.
  expect(text(/^Instalment/).elements()).toHaveLength(4);
  // Of five completed ones it lists two.
  expect(text(/^Deed filed/).elements()).toHaveLength(2);

  await button("M-1041").click();
  await button("ESCROW AUDIT").first().click();
  await button("ANALYSE").click();
  await button("ASK ABOUT IT").click();
  // `flat` merges the arguments of the four calls into one list. The fifth entry is therefore the
  // second argument of the last call: the document itself, sent along with the question about it.
  expect(onAsk.mock.calls.flat()).toEqual([
    "Where does mandate M-1041 stand and what happens next?",
    "Review DLD escrow status and milestone schedule for Saffron Quay 1804.",
    "Give me a registered comps valuation and secondary market trajectory analysis for The Lantern in Dubai Marina.",
    'Open "Title deed" and tell me what matters in it — obligations, dates, and anything appreciating or depreciating.',
    { id: "d", title: "Title deed", name: "deed.pdf" },
  ]);
  // The expected hour is 10:00, as it is written in the reminder, and not the 14:00 that a shift
  // to +04:00 would give.
  await button(/^Renew the insurance.*Due: 2026-12-20 10:00/).click();
  expect(onOpenNotes).toHaveBeenCalledWith(expect.objectContaining({ id: "Renew the insurance" }));
  await button("Title deed").first().click();
  expect(onOpenDoc).toHaveBeenCalledWith({ id: "d", title: "Title deed", name: "deed.pdf" });
});

test("a gain is told with its sign once every home is valued, and nothing of it at the Private Office", async () => {
  // Fits the price of `harbour`: 2,340,000 is 60,000 less than 2,400,000, which is 2.5% of it.
  const loss = { total_valuation_aed: 2_340_000, total_capital_gain_aed: -60_000, total_capital_gain_pct: -2.5 };
  const sent = standInHouse({ "GET /offplan/portfolio": { contracts: [harbour], totals: loss } });
  const { rerender } = await render(<HomeBoard {...board()} />);
  await expect.element(text("AED -60,000 (-2.5%)")).toBeVisible();
  await expect.element(text("1 property unit")).toBeVisible();
  // Counted before the switch of desks, so that the last assertion can prove the Private Office
  // sent no request of its own.
  const asked = sent.length;
  await rerender(<HomeBoard {...board({ houseMode: "corporate" })} />);
  await expect.element(text("AED -60,000 (-2.5%)")).not.toBeInTheDocument();
  await expect.element(button(/^Set up a Private Market/)).toBeVisible();
  expect(sent).toHaveLength(asked);
});

test("with nothing to tell the board is short, and a briefing that fails is asked for again", async () => {
  let briefings = 0;
  standInHouse({
    ...noCalendar,
    "GET /workspace/briefing": () => {
      // The first briefing fails inside an ordinary answer, by its state, while the reminders and
      // the vault are refused outright. The board has to cope with both kinds of failure, and
      // RETRY gets the second, good answer.
      briefings += 1;
      return briefings === 1 ? { state: "error" } : { state: "ok" };
    },
    "GET /notes/reminders": refused(500, "Not now."),
    "GET /documents/search?q=": refused(500, "Not now."),
  });
  await render(<HomeBoard {...board()} />);
  await expect.element(page.getByText("Your vault could not be read.")).toBeVisible();
  // A vault that could not be read mustn't be passed off as an empty one.
  await expect.element(page.getByText("Nothing filed yet")).not.toBeInTheDocument();
  const alert = page.getByRole("alert").filter({ hasText: "The house briefing could not be retrieved." });
  await alert.getByRole("button", { name: "RETRY" }).click();
  await expect.element(alert).not.toBeInTheDocument();
  const headings = page
    .getByRole("heading")
    .elements()
    .map(({ textContent }) => textContent);
  // An exact list: a heading for the reminders or the calendar, which have nothing to tell here,
  // would fail it, and so would another order.
  expect(headings).toEqual(["START A MEETING", "ASK THE HOUSE", "FROM YOUR VAULT"]);
});

test("a suggested follow-up becomes a reminder for the House's next day at ten, also where a gateway gave up", async () => {
  const suggested = note("Ask for the statement");
  // Reassigned by the PATCH below. The GET is a function so that it reads the current value at
  // each request.
  let reminders: object = { suggested: [suggested] };
  const sent = standInHouse({
    "GET /notes/reminders": () => reminders,
    "PATCH /notes/Ask%20for%20the%20statement": () => {
      // The change is made before the 504 goes out, as when a gateway gives up on a request that
      // the House still completed. "UPCOMING" can then appear only if the board reads the
      // reminders again despite the failure.
      reminders = { upcoming: [suggested] };
      return refused(504, "");
    },
  });
  await render(<HomeBoard {...board()} />);
  await button("MAKE REMINDER").click();
  await expect.element(text("UPCOMING")).toBeVisible();
  // If no PATCH was sent, the empty object leaves `body` undefined and the assertion fails,
  // instead of the destructuring throwing.
  const { body } = sent.find(({ route }) => route.startsWith("PATCH")) ?? {};
  expect(body).toEqual({ reminder_at: tomorrowAtTen() });
  // In New York it is three in the afternoon of the day before.
  expect(tomorrowAtTen(new Date("2026-12-31T00:00:00+04:00"))).toBe("2027-01-01T10:00");
});

test("what was due today is overdue once the House's day is over", async () => {
  // Just these three are faked, with the clock set one minute before midnight at +04:00; other
  // browser timing goes on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-23T23:59:00+04:00") });
  const due = note("Choose a date for the viewing", { reminder_at: "2026-12-23T16:00" });
  // Moves the note from today to overdue by the faked clock, so the board has to ask again to
  // learn of it.
  standInHouse({
    "GET /notes/reminders": () =>
      Date.now() < Date.parse("2026-12-24T00:00+04:00") ? { today: [due] } : { overdue: [due] },
  });
  await render(<HomeBoard {...board()} />);
  await vi.waitFor(() => expect(text("DUE TODAY").query()).not.toBeNull());
  // 23:59:00 and 70 seconds make 00:00:10 of the next day.
  await vi.advanceTimersByTimeAsync(70_000);
  // `afterEach` doesn't restore the timers, so it is done here, ahead of the next test.
  vi.useRealTimers();
  await expect.element(text("OVERDUE")).toBeVisible();
});

test("the way back to the conversation stays dismissed until something happens there", async () => {
  standInHouse();
  const onResumeThread = vi.fn();
  // Gives the signature "active:4:idle", and that is what the dismissal below stores.
  const open = { hasActiveThread: true, activeMessageCount: 4, onResumeThread };
  const { rerender } = await render(<HomeBoard {...board(open)} />);
  const banner = button(/^ACTIVE CONVERSATION · Resume Thread →/);
  await expect.element(banner).toHaveTextContent(/4 MESSAGES/);
  await banner.click();
  expect(onResumeThread).toHaveBeenCalledOnce();
  await button("Dismiss banner for this session").click();
  await expect.element(banner).not.toBeInTheDocument();
  // The count stays at 4, but streaming turns the signature into "active:4:live". That alone
  // brings the banner back, now with the streaming chip in place of the count.
  await rerender(<HomeBoard {...board({ ...open, isStreaming: true })} />);
  await expect.element(banner).toHaveTextContent(/LIVE STREAMING/);
});

test("a saved blueprint is resumed, discarded after a question, or set aside for the tab", async () => {
  standInHouse();
  // Holds the discard open until `give` is called, so that the busy state can be looked at.
  const discarding = heldAnswer();
  // The completeness of 140 is out of range on purpose: the caption has to say 100%.
  const office = board({
    houseMode: "corporate",
    resumeDraft: { id: 7, title: "Crew rota", completeness: 140 },
    // Waits for the held answer and then throws, which makes this a discard that fails.
    onDiscardDraft: async () => {
      await discarding.answer();
      throw new Error("Refused");
    },
    onOpenQuotes: () => {},
  });
  const { unmount } = await render(<HomeBoard {...office} />);
  const banner = page.getByRole("region", { name: "SAVED BLUEPRINT · 100% SCOPED" });
  await expect.element(banner).toHaveTextContent("Resume Saved Blueprint: Crew rota");
  const quotes = button("PRIVATE OFFICE PROJECTS & QUOTES →");
  // The board's own way to the quotes is left out while the banner stands, and returns once it is
  // dismissed.
  await expect.element(quotes).not.toBeInTheDocument();

  await button("DISCARD DRAFT").click();
  // Escape must answer the question with no, so DISCARD DRAFT is there to be pressed again.
  await userEvent.keyboard("{Escape}");
  await button("DISCARD DRAFT").click();
  await button("CONFIRM DISCARD").click();
  await expect.element(button("DISCARDING…")).toBeDisabled();
  await expect.element(button("CANCEL")).toBeDisabled();
  // The discard now fails: the question closes and the draft remains, with its buttons back.
  discarding.give({});
  await expect.element(button("DISCARD DRAFT")).toBeVisible();

  await button(/^Dismiss banner/).click();
  await expect.element(banner).not.toBeInTheDocument();
  await expect.element(quotes).toBeVisible();
  // A fresh mount in the same tab shows that the dismissal outlives the component.
  await unmount();
  const again = await render(<HomeBoard {...office} />);
  await expect.element(quotes).toBeVisible();
  // An explicit `draftDismissed` of false from the owner overrules what the tab remembers.
  await again.rerender(<HomeBoard {...office} draftDismissed={false} />);
  await expect.element(banner).toBeVisible();
});

test("a workflow that was left half done is found at its desk under either of the member's names, and dropped from both", async () => {
  standInHouse();
  // The gate stores the member by reference, the workflows know the session's account.
  storeMember({ role: "client", ref: "CL-1001", name: "Layla" });
  const keeper = resolveCapabilityActor(TOKEN);
  // Has no total, yet the banner is expected to say "OF 3" and the progress 67, which is 2 of 3
  // rounded.
  const sale = { label: "Sell the Downtown suite", step: 2, prompt: "Go on with the sale" };
  keepResumableTask(sale, keeper);
  const onAsk = vi.fn();
  const { rerender } = await render(<HomeBoard {...board({ onAsk })} />);
  const banner = page.getByRole("region", { name: "IN-PROGRESS WORKFLOW · STEP 2 OF 3" });
  await expect.element(banner.getByRole("progressbar")).toHaveAttribute("aria-valuenow", "67");
  await button("RESUME WORKFLOW →").click();
  expect(onAsk).toHaveBeenCalledWith("Go on with the sale");

  // Hidden at the Private Office but not dropped: the next render, back at the first desk, finds
  // it again.
  await rerender(<HomeBoard {...board({ onAsk, houseMode: "corporate" })} />);
  await expect.element(banner).not.toBeInTheDocument();
  await rerender(<HomeBoard {...board({ onAsk })} />);

  // None of these three events may take the banner away: the first names another actor, the second
  // says nothing about a task, and the third comes while the task is still in storage.
  raise("zq:resumable-task", { task: null, actorSub: "somebody-else" });
  raise("zq:resumable-task", {});
  raise("zq:clear-active-context");
  await expect.element(banner).toBeVisible();
  await page.getByRole("button", { name: "DISMISS", exact: true }).click();
  await expect.element(banner).not.toBeInTheDocument();
  // Dismissing must clear the stored task under the reference as well as under the account.
  expect(Object.keys(localStorage).filter((key) => key.startsWith("zq_resumable_task"))).toEqual([]);

  // The board is still mounted, so a newly kept step has to reach it without a reload.
  keepResumableTask({ ...sale, step: 3 }, keeper);
  await expect.element(text("IN-PROGRESS WORKFLOW · STEP 3 OF 3")).toBeVisible();
  // The same event that changed nothing above removes the banner now, because storage no longer
  // holds the task.
  localStorage.clear();
  raise("zq:clear-active-context");
  await expect.element(text("IN-PROGRESS WORKFLOW · STEP 3 OF 3")).not.toBeInTheDocument();
});

/**
 * An empty list of messages still counts as a conversation that exists; only the 404 tells that it
 * is gone.
 */
const KEPT = { messages: [] };
const GONE = refused(404, "That conversation is no longer there.");
// Each row gives the House's list of sales, its answer about the conversation, and whether the
// reminder survives. A submitted sale keeps it even when the conversation is gone, matched by its
// key "K" or by its document "d1". A withdrawn sale ends it even though the conversation is there.
// With no sale listed, the conversation decides.
test.each<[string, object[], object, boolean]>([
  ["was drafted", [], KEPT, true],
  ["was archived with its conversation", [], GONE, false],
  ["was submitted before that", [{ id: "DP-1", dedup_key: "K", status: "submitted" }], GONE, true],
  ["was submitted as a listing, by its papers", [{ id: "DP-1", doc_node_ids: ["d1"] }], GONE, true],
  ["was withdrawn", [{ id: "DP-1", dedup_key: "K", lifecycle_state: "withdrawn" }], KEPT, false],
])("the board reminds of a sale that %s: %s", async (_how, sales, history, isShown) => {
  standInHouse({
    "GET /client/disposals/CL-1": sales,
    "GET /workspace/chat-history?surface=client-concierge&conv_id=C-1&limit=1": history,
  });
  keepResumableTask({ id: "sale", label: "Sell the villa", step: 1 }, resolveCapabilityActor(TOKEN));
  // Gives the task the marks that the rows above are matched by: the card, the papers and the
  // conversation.
  tieResumableTask({ card: "K", docs: [{ id: "d1" }], conversation: "C-1" });
  await render(<HomeBoard {...board({ clientId: "CL-1" })} />);
  // It stands there until the House has answered.
  if (isShown) await pause(150);
  await expect.poll(() => text("Sell the villa").elements().length).toBe(isShown ? 1 : 0);
  const isKept = () => Object.keys(localStorage).some((key) => key.startsWith("zq_resumable_task"));
  // The stored task has to go together with the banner, or it would be back on the next mount.
  await expect.poll(isKept).toBe(isShown);
});

// The stored reference comes before the token's `sub`, and "anon" stands in where neither is to be
// had. An empty role is made up for from what is known of the member, here "client", and becomes
// "unknown" when nothing tells it.
test.each([
  [{ name: "Layla" }, TOKEN, "client", "zq_resumable_task_client_seat-7"],
  [{ ref: "CL-1001", role: "client" }, TOKEN, "", "zq_resumable_task_client_CL-1001"],
  [{}, "opaque", "client", "zq_resumable_task_client_anon"],
  [{}, "", "", "zq_resumable_task_unknown_anon"],
])("the member %j with token %j as %j keeps it at %s", (member, token, role, key) => {
  storeMember(member);
  expect(resumableTaskKey(token, role).key).toBe(key);
});

test("what leads nowhere is not offered, but mandates always are", () => {
  // Works the features out anew at each call, so it follows the page views that are changed
  // halfway through.
  const labels = (mode: "real_estate" | "corporate") => homeFeatures(mode, ways).map(({ label }) => label);
  expect(labels("real_estate")).toEqual(["PURCHASE ASSET", "SELL / DISPOSE", "VAULT", "NOTES", "LEGAL"]);
  expect(labels("corporate")).toEqual(["AI ENGINEERING", "BLUEPRINT"]);
  expect(homePresets("real_estate")).toHaveLength(9);
  expect(homePresets("corporate")).toHaveLength(8);
  // Replaces the views set in `beforeEach`: "deals" brings in DEAL ROOMS, and the presets grow
  // from 9 to 10 at one desk and from 8 to 10 at the other.
  setPageViews(["re_intelligence", "corporate_quotes", "corporate_investments"], ["deals"]);
  expect(labels("real_estate")).toContain("DEAL ROOMS");
  expect(homePresets("real_estate")).toHaveLength(10);
  expect(homePresets("corporate")).toHaveLength(10);
});
