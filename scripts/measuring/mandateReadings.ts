/*
 * Measures how fast the client's mandates, invitations and deal rooms answer keys and clicks when
 * they hold far more records than usual. The records are built once, when the module loads, and
 * each reading gives its share to the visit as answers by request path. A reading first waits
 * until its list is filled, then passes a chain of presses and typing to slowestAnswer, which
 * returns the longest delay. Labels and counts in the waits and presses come from the made-up
 * records, so the two must change together.
 */
import type { Page } from "@playwright/test";
import { pressFirst, typeText } from "./hands";
import { slowestAnswer } from "./pageTimings";
import { type Reading, readyToWrite, say, terminal } from "./reading";
import { TERMINAL } from "./visits";

/**
 * One in five is saved (at = 0, 5, … 195), which makes 40 of 200. The invitations reading presses
 * a button labelled with that 40, so another length or another remainder needs another label
 * there.
 */
const invitations = Array.from({ length: 200 }, (_, at) => ({
  id: `INV-${at + 1}`,
  status: ["sent", "viewed", "information_requested", "passed"][at % 4],
  saved: at % 5 === 0,
  expiry: "2030-01-01T00:00:00Z",
  presentation: {
    project: `Villa ${at + 1} by the park`,
    community: "Dubai Hills Estate",
    unit_type: "Villa",
    beds: at % 7,
    approx_size_sqft: 4000 + at,
    indicative_figure: 9_000_000 + at,
    completion: "Q3 2028",
    match_reasons: ["Close to the school", "Quiet at night"],
    key_risks: ["Paid for while it is built"],
  },
}));

/**
 * Date.UTC carries days past the end of January into later months, so each mandate has a day of
 * its own: at = 299 asks for 300 January and gets 27 October 2026. The three lifecycle states take
 * turns, 100 mandates each, so the "paused" filter leaves a third.
 */
const mandates = Array.from({ length: 300 }, (_, at) => ({
  id: `CM-${at + 1}`,
  created: new Date(Date.UTC(2026, 0, 1 + at)).toISOString(),
  dedup_key: `client.mandate.create::${at}`,
  lifecycle_state: ["active", "paused", "draft"][at % 3],
  property_type: "villa",
  areas: ["Dubai Hills Estate", "Arabian Ranches"],
  beds_min: at % 7,
  budget_max: 9_000_000 + at,
  completion_by: "Within 6 months",
}));

/**
 * Leaves the page with the invitations book open and filled, and returns the book so that later
 * searches stay inside it.
 */
async function openInvitations(page: Page) {
  await readyToWrite(page);
  await say(page, "show invitations");
  const book = page.getByTestId("client-invitations-book");
  // The last of the 200 records stands for the whole list. It need only be in the document;
  // waiting for "attached" doesn't ask that it be visible.
  await book.getByText("Villa 200 by the park").waitFor({ state: "attached" });
  return book;
}

/**
 * Stops at 28 and is read with at % 28, so longer lists go round: the record at 28 has the date of
 * the one at 0 again.
 */
const days = Array.from({ length: 28 }, (_, at) => `2026-11-${String(at + 1).padStart(2, "0")}T09:00:00Z`);
const rooms = Array.from({ length: 100 }, (_, at) => ({
  id: `DR-${at + 1}`,
  status: "pending_house_acceptance",
  status_label: "Pending House Acceptance",
  project: `Villa ${at + 1} by the park`,
  updated: days[at % 28],
}));
/**
 * Takes its id and project from the first entry of the list, so the room that opens agrees with
 * the "Villa 1" that was pressed. Message lengths go round from one to six sentences, and a reply
 * points at the message just before it, as M-3 does at M-2. Of the offers only the last, at = 49,
 * is still "proposed", and it comes from the house.
 */
const room = {
  ...rooms[0],
  messages: Array.from({ length: 1000 }, (_, at) => ({
    id: `M-${at}`,
    author_kind: at % 2 ? "client" : "desk",
    body: "We have taken your question to the owners. ".repeat(1 + (at % 6)),
    created: days[at % 28],
    reply_to: at % 3 ? undefined : `M-${at - 1}`,
  })),
  offers: Array.from({ length: 50 }, (_, at) => ({
    id: `O-${at + 1}`,
    v: at + 1,
    side: at % 2 ? "house" : "client",
    status: at === 49 ? "proposed" : "countered",
    price_minor: 900_000_000 + at,
    financing_type: "cash",
    deposit_pct: 10,
    incentives: [{ label: "Service charges waived for two years", value_minor: 4_000_000 }],
    conditions: "Vacant on transfer. The garden furniture stays.",
    created: days[at % 28],
  })),
};

/** What the House has for a member, in numbers that few ever see. */
export const mandateReadings: Reading[] = [
  {
    what: "300 mandates: slowest key or click",
    budget: "≤ 100 ms",
    from: {
      ...terminal,
      address: `${TERMINAL}?panel=requirements`,
      answers: { "/api/client/requirements/*": mandates, "/api/client/requirements/*/detail": mandates[0] },
    },
    take: async (page) => {
      const workspace = page.getByTestId("client-mandate-workspace");
      const press = (id: string) => workspace.getByTestId(id).click();
      // Holds the measuring back until the full list is there; otherwise the first presses would
      // compete with its loading.
      await workspace.getByText("All Mandates (300)").waitFor();
      return slowestAnswer(page, async () => {
        await press("mandate-mode-purchase");
        // typeText is given no field, so the focus set here decides where the letters go. Focusing
        // by script also adds no click to what is measured.
        await workspace.getByRole("textbox", { name: /^Optional plain-language brief/ }).focus();
        await typeText(page, "a villa");
        await workspace.getByRole("textbox", { name: "Budget · Maximum *" }).focus();
        await typeText(page, "9200000");
        await press("mandate-status-filter-paused");
        await press("mandate-status-filter-all");
        await pressFirst(workspace, /^Withdraw$/);
        await page.keyboard.press("Escape");
        await pressFirst(workspace, "View dossier");
        await press("mandate-detail-back-btn");
      });
    },
  },
  {
    what: "200 invitations: slowest key or click",
    budget: "≤ 100 ms",
    from: {
      ...terminal,
      answers: { "/api/client/invitations/*": invitations, "/api/client/invitation/*": invitations[0] },
    },
    take: async (page) => {
      const book = await openInvitations(page);
      const press = (words: RegExp) => pressFirst(book, words);
      return slowestAnswer(page, async () => {
        await book.getByRole("searchbox").focus();
        await typeText(page, "villa 1");
        // "villa 1" has seven letters, so seven presses empty the search again for the steps that
        // follow, and each one is measured as a key of its own.
        for (let at = 0; at < 7; at += 1) await page.keyboard.press("Backspace");
        // These patterns heed upper and lower case, so "Compare" and "COMPARE" find different
        // buttons.
        await press(/^Compare$/);
        await press(/^COMPARE$/);
        await press(/^COMPARE$/);
        await press(/^CARDS$/);
        await press(/^Leave compare$/);
        await press(/^SAVED \(40\)$/);
        await press(/^LIST$/);
        await press(/^SAVED \(40\)$/);
        await press(/^Open Invitation$/);
        await press(/Back to Invitations$/);
      });
    },
  },
  {
    what: "A room of 1,000 messages, 50 offers: the same",
    budget: "≤ 100 ms",
    from: { ...terminal, answers: { "/api/client/rooms/*": rooms, "/api/client/room/*": room } },
    take: async (page) => {
      await readyToWrite(page);
      const press = (words: string) => pressFirst(page, words);
      const write = (words: string) => page.getByPlaceholder(words).focus();
      await page.getByRole("button", { name: "Workspace tools and export options" }).click();
      await page.getByRole("menuitem", { name: /^Deal Rooms/ }).click();
      await page.getByText("Villa 100 by the park").waitFor({ state: "attached" });
      return slowestAnswer(page, async () => {
        // The word "by" is needed: "Villa 1" alone is also the beginning of Villa 10 and Villa
        // 100.
        await press("Villa 1 by");
        await press("Messages ·");
        await write("A word to the desk");
        await typeText(page, "is the lift new");
        await press("REPLY");
        await press("CANCEL");
        await press("Offer ·");
        await press("Counter offer");
        // No field is focused here, so the digits go to whatever has the focus after "Counter
        // offer" was pressed.
        await typeText(page, "8900000");
        await press("+ Add incentive");
        await write("Subject to");
        await typeText(page, "vacant in march");
        await press("Messages ·");
        await press("ALL DEAL ROOMS");
      });
    },
  },
];
