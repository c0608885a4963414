/*
 * Drives the action centre of one home in the browser and checks what it tells the member against
 * what it sends. The tests set up answers by route with standInHouse, render Centre, which keeps
 * the state that a page would keep, and act through buttons and fields; the recorded requests then
 * show what went out and how often. Many answers are functions over variables of the test, so the
 * House can change its mind between two presses. Most of the cases turn on that gap: an answer
 * that is lost, a price that changes, an offer or a viewing that moves on, and typed words that
 * have to survive it.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { pause } from "../../shell/pause";
import type { ListingActionKey } from "../listingCommands";
import { readListing } from "../listingRecord";
import { tomorrowInDubai } from "../viewings/viewingTimes";
import { ListingActionCenter } from "./ListingActionCenter";
import { readInterests } from "./listingInterest";

const base = "/client/zorv-listings";
/**
 * The slash in the ref is encoded, so that ZQ/1 stays one segment of the path.
 */
const AT = `${base}/ZQ%2F1`;
/**
 * The third decimal makes rounding visible: 1001.005 is offered as 1,001.01 and goes out as
 * 100,101 minor units.
 */
const home = { ref: "ZQ/1", title: "Frond K 14", price: 1001.005 };
/**
 * The match is exact because some names are part of others: Cancel must not find Confirm Cancel,
 * nor Add Notes the counted Add Notes (1).
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });

interface CentreProps {
  role?: string;
  given?: object;
  /** How the member stands towards the home. */
  interests?: object[];
}

/**
 * The open action and the closed buyer paths live here, so a rerender with another given or other
 * interests changes the home under an open form and leaves both as they were. Once closed, the
 * paths stay closed until an unmount. Only the first interest reaches the centre, and nothing is
 * rendered when readListing gives no listing.
 */
function Centre({ role = "client", given = {}, interests = [] }: CentreProps) {
  const [action, setAction] = useState<ListingActionKey>("");
  const [closed, setClosed] = useState(false);
  const listing = readListing({ ...home, ...given });
  return listing ? (
    <ListingActionCenter
      base={base}
      role={role}
      listing={listing}
      interest={readInterests(interests)[0] ?? null}
      activeAction={action}
      onAction={setAction}
      onSelectSection={() => {}}
      saved={false}
      onToggleSave={() => {}}
      compareRefs={[]}
      onToggleCompare={() => {}}
      onInterestChange={async () => {}}
      buyerPathsClosed={closed}
      onBuyerPathsClosed={() => setClosed(true)}
    />
  ) : null;
}

// What one test leaves in either storage must not turn up as typed words or notes in the next.
beforeEach(() => {
  storeToken("a.b.c");
  sessionStorage.clear();
  localStorage.clear();
});
afterEach(() => vi.unstubAllGlobals());

test("an offer goes out as it reads, and once", async () => {
  // The first offer that reaches the House is answered with an empty object. That names neither a
  // room nor a note, and the form has to treat it like no answer at all; later offers get a room.
  const answers: object[] = [{}];
  const sent = standInHouse({ [`POST ${AT}/offers`]: () => answers.shift() ?? { room_id: "DR-7" } });
  await render(<Centre />);
  await button("Make an Offer").click();
  const amount = page.getByRole("textbox", { name: "Proposed offer amount in AED" });
  const submit = button("Submit Offer to The Qent");
  // Zero is turned down in the form itself: it is missing from the bodies compared at the end.
  await amount.fill("0");
  await submit.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Error: Enter a valid offer amount in AED.");
  await amount.fill("8.1 million");
  await submit.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  await submit.click();
  await expect.element(page.getByText("Formal offer recorded in Deal Room DR-7")).toBeVisible();
  await expect.element(page.getByText("AED 8,100,000", { exact: true })).toBeVisible();
  await expect.element(submit).not.toBeInTheDocument();

  // Another offer starts from the price of the home again, not from the 8.1 million sent before.
  await button("Make Another Offer").click();
  await expect.element(amount).toHaveValue("1,001.01");
  await submit.click();
  await expect.element(page.getByText("Formal offer recorded in Deal Room DR-7")).toBeVisible();
  await expect.element(page.getByText("AED 1,001.01", { exact: true })).toBeVisible();
  const bodies = sent.filter(({ route }) => route.endsWith("/offers")).map(({ body }) => body);
  const rest = {
    currency: "AED",
    financing_type: "cash",
    deposit_pct: null,
    target_closing_date: null,
    conditions: null,
  };
  // Three requests for four presses. 8.1 million is 8,100,000 dirhams, times 100 in minor units;
  // it stands here twice because the empty answer made the member send it again.
  expect(bodies).toEqual([
    { price_minor: 810_000_000, ...rest },
    { price_minor: 810_000_000, ...rest },
    { price_minor: 100_101, ...rest },
  ]);
});

const offered = { ref: "ZQ/1", offer_status: "proposed", room_id: "DR-8" };
const RECORDED = "Formal offer recorded in Deal Room";
const ASKED = "This may have gone out already.";
/**
 * fetch rejects with a TypeError when no response comes, which leaves open whether the House took
 * the request.
 */
const lost = () => Promise.reject(new TypeError("Failed to fetch"));

// Before is the list of interests at the first press, then the list at the second; the number
// counts the offers posted after both. An offer that is new in the second list and not rejected is
// taken for the lost one, so nothing is sent again. With none there, or a rejected one, it goes
// out a second time. When the lists can't settle it, the member is asked, and when the second
// can't be read, its error is told and nothing is sent.
test.each<[what: string, before: object, then: object, told: string, sent: number]>([
  ["has it", [], [offered], `${RECORDED} DR-8`, 1],
  ["hasn't got it", [], [], `${RECORDED} DR-7`, 2],
  ["has declined it", [], [{ ...offered, offer_status: "rejected" }], `${RECORDED} DR-7`, 2],
  ["had declined another before it", [{ ...offered, offer_status: "rejected" }], [offered], `${RECORDED} DR-8`, 1],
  ["has an older one, too", [offered], [offered], ASKED, 1],
  ["didn't say what it had before", refused(500, "Away."), [offered], ASKED, 1],
  ["doesn't say what it has", [], refused(500, "Away."), "Away.", 1],
])("the answer to an offer is lost, and the House %s", async (_what, before, then, told, count) => {
  const answers = [before, then];
  // The rooms tell the two ways apart: DR-7 can come only from a second post, DR-8 only from the
  // list.
  const replies = [lost, () => ({ room_id: "DR-7" })];
  const sent = standInHouse({
    [`GET ${base}/interests/mine`]: () => answers.shift() ?? then,
    [`POST ${AT}/offers`]: () => replies.shift()?.() ?? {},
  });
  await render(<Centre />);
  await button("Make an Offer").click();
  const submit = button("Submit Offer to The Qent");
  await submit.click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\. It may have taken this/);
  await submit.click();
  await expect.element(page.getByText(told)).toBeVisible();
  const posts = () => sent.filter(({ route }) => route.endsWith("/offers"));
  expect(posts()).toHaveLength(count);
  // Only the cases that end in the question go on. Pressing once more is the member's answer to
  // it, and then the offer does go out a second time.
  if (told !== ASKED) return;
  await submit.click();
  await expect.element(page.getByText(`${RECORDED} DR-7`)).toBeVisible();
  expect(posts()).toHaveLength(2);
});

// A field that was typed in comes back after an unmount, and one left alone follows the listing.
// The deposit of 20 returns while the untouched price moves to 3,000,000; once 2,000,000 is typed,
// a listing at 4,000,000 no longer changes it. Sending ends the draft, so the next offer starts at
// 4,000,000.
test("a typed offer is found again as it was left, and the price that the House asks as it is now", async () => {
  const sent = standInHouse({ [`POST ${AT}/offers`]: { room_id: "DR-7" } });
  const amount = page.getByRole("textbox", { name: "Proposed offer amount in AED" });
  const deposit = page.getByLabelText("Deposit percentage");
  const first = await render(<Centre />);
  await button("Make an Offer").click();
  await deposit.fill("20");
  await first.unmount();
  const second = await render(<Centre given={{ price: 3_000_000 }} />);
  await button("Make an Offer").click();
  await expect.element(amount).toHaveValue("3,000,000");
  await amount.fill("2,000,000");
  await second.unmount();
  await render(<Centre given={{ price: 4_000_000 }} />);
  await button("Make an Offer").click();
  await expect.element(amount).toHaveValue("2,000,000");
  await expect.element(deposit).toHaveValue(20);
  await button("Submit Offer to The Qent").click();
  await expect.element(page.getByText("AED 2,000,000", { exact: true })).toBeVisible();
  expect(sent.findLast(({ route }) => route.endsWith("/offers"))?.body).toMatchObject({ deposit_pct: 20 });
  await button("Make Another Offer").click();
  await expect.element(amount).toHaveValue("4,000,000");
});

// Both forms post to the same route but name the price differently: the offer counts in minor
// units, the purchase request in whole dirhams. The last column divides that out, so 310,000,000
// and 3,100,000 read alike.
test.each([
  ["Make an Offer", "Submit Offer to The Qent", "price_minor", 100],
  ["Buy Property", "Submit Purchase Request", "price_aed", 1],
])(
  "%s: a price that changes in the open form goes out once it was read, and a typed one at once",
  async (opens, sends, name, unit) => {
    const sent = standInHouse({ [`POST ${AT}/offers`]: refused(500, "Away.") });
    const prices = () =>
      sent.flatMap(({ route, body }) => (route.endsWith("/offers") ? Number(body[name]) / unit : []));
    const told = page.getByRole("alert");
    const { rerender } = await render(<Centre given={{ price: 3_000_000 }} />);
    // This change comes before the form is opened, so the member has seen 3,100,000 and the first
    // press sends it without a warning.
    await rerender(<Centre given={{ price: 3_100_000 }} />);
    await button(opens).click();
    await button(sends).click();
    await expect.element(told).toHaveTextContent("Away.");
    await rerender(<Centre given={{ price: 3_900_000 }} />);
    // The first click of the pair brings up the warning. The second follows too soon for anyone to
    // have read it, so it must not count as consent to the new price.
    await button(sends).dblClick();
    await expect.element(told).toHaveTextContent("The price here has changed to AED 3,900,000");
    // Time for a request of the second click to show up, if it had wrongly been sent; checking at
    // once could miss it.
    await pause(600);
    expect(prices()).toEqual([3_100_000]);
    await button(sends).click();
    await expect.element(told).toHaveTextContent("Away.");
    await page.getByRole("textbox", { name: /(amount|price) in AED$/ }).fill("3,500,000");
    // A typed price is the member's own, so a change of the listing to 4,200,000 neither replaces
    // 3,500,000 nor holds it back.
    await rerender(<Centre given={{ price: 4_200_000 }} />);
    await button(sends).click();
    await expect.poll(prices).toEqual([3_100_000, 3_900_000, 3_500_000]);
  },
);

test("a purchase form and its receipt stay when others reserve the home, until they are closed or the buyer paths are", async () => {
  // The handler reads this variable at every request, so assigning it changes the next answer
  // without setting up the House again.
  let answer: object = refused(422, "This home is reserved.");
  standInHouse({ [`POST ${AT}/offers`]: () => answer });
  const reserved = <Centre given={{ availability: "Reserved" }} />;
  const { rerender } = await render(<Centre />);
  await button("Buy Property").click();
  const words = page.getByRole("textbox", { name: "Conditions and notes" });
  await words.fill("With the fur");
  // The button that opens the form goes with the reservation, but the form in use stays with its
  // words, so the member can still read why the House refuses.
  await rerender(reserved);
  await expect.element(button("Buy Property")).not.toBeInTheDocument();
  await button("Submit Purchase Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("This home is reserved.");
  await expect.element(words).toHaveValue("With the fur");

  answer = { room_id: "DR-7" };
  await button("Submit Purchase Request").click();
  await expect.element(page.getByTestId("buy-request-confirmation")).toBeVisible();
  // Closing is final while the home is reserved, as there is no button left to open the form
  // again.
  await button("Close").click();
  const form = page.getByTestId("drawer-buy-property");
  await expect.element(form).not.toBeInTheDocument();

  // The home is free again, which brings back the button and lets the form be opened for the
  // second half of the test.
  await rerender(<Centre />);
  await button("Buy Property").click();
  await expect.element(form).toBeVisible();
  await rerender(reserved);
  // This code, unlike the refusal before, makes the centre report closed buyer paths to Centre,
  // and the form goes at once with no press of Close.
  answer = refused(403, "partner_buyer_paths_closed");
  await button("Submit Purchase Request").click();
  await expect.element(form).not.toBeInTheDocument();
});

test("once an offer has moved on, how it stands takes the place of what was told", async () => {
  standInHouse({ [`POST ${AT}/offers`]: { note: "Your offer is with the House." } });
  const { rerender } = await render(<Centre interests={[offered]} />);
  await button("Make an Offer").click();
  await button("Submit Offer to The Qent").click();
  await expect.element(page.getByText("Your offer is with the House.")).toBeVisible();
  // The new state arrives as a prop, as it would after the interests were read again. Both the
  // note of the House and the amount of the receipt have to give way, or the member would read two
  // accounts of one offer.
  await rerender(<Centre interests={[{ ...offered, offer_status: "countered" }]} />);
  await expect.element(page.getByText("Countered by Zorv Qent")).toBeVisible();
  expect(page.getByText(/Your offer is with|AED 1,001.01/).elements()).toEqual([]);
  expect(button("Submit Offer to The Qent").elements()).toEqual([]);
  // An accepted offer leaves no way to make another; a rejected one, below, opens it again.
  await rerender(<Centre interests={[{ ...offered, offer_status: "accepted" }]} />);
  await expect.element(page.getByText("Accepted (Subject to Contract)")).toBeVisible();
  expect(button("Make Another Offer").elements()).toEqual([]);
  await rerender(<Centre interests={[{ ...offered, offer_status: "rejected" }]} />);
  await button("Make Another Offer").click();
  await expect.element(button("Submit Offer to The Qent")).toBeVisible();
});

test("a question of the House about an offer leads to the enquiry, also after another one; in a deal room it has its own field", async () => {
  const sent = standInHouse({ [`POST ${AT}/offers`]: { note: "Your offer is with the House." } });
  const { rerender } = await render(<Centre />);
  // An enquiry is sent first on purpose: its form then shows the receipt with Ask Another
  // Question, and the answer to the House must still find an open field there.
  await button("Enquire").click();
  await button("Send Enquiry").click();
  await expect.element(button("Ask Another Question")).toBeVisible();
  await button("Make an Offer").click();
  await button("Submit Offer to The Qent").click();
  await expect.element(page.getByText("Your offer is with the House.")).toBeVisible();
  // With the room DR-8 the question is answered in the deal room, so no button leads to the
  // enquiry. The same question with an empty room_id, further down, does bring the button.
  const asked = { ...offered, offer_status: "clarification_requested", house_reply: "Can you close in March?" };
  await rerender(<Centre interests={[asked]} />);
  await expect.element(page.getByText("Qent Reply: Can you close in March?").first()).toBeVisible();
  expect(button("Answer the House").elements()).toEqual([]);
  await rerender(<Centre interests={[{ ...asked, room_id: "" }]} />);
  await button("Answer the House").click();
  await page.getByRole("textbox", { name: "Property enquiry" }).fill("Yes, on the 9th.");
  await button("Send Enquiry").click();
  await expect.element(button("Ask Another Question")).toBeVisible();
  // The enquiry goes out with a mark in front of the member's words; an answer to the House takes
  // the same way as any other question.
  expect(sent.findLast(({ route }) => route.endsWith("/interest"))?.body).toEqual({
    note: "[PROPERTY ENQUIRY] Yes, on the 9th.",
  });
});

test("an enquiry whose answer was lost counts as sent by a new entry for the home, unless that may be there for an offer", async () => {
  // The handler returns this very array, so pushing to it or emptying it changes what the House
  // has on record at the next press.
  const mine: object[] = [];
  const sent = standInHouse({ [`GET ${base}/interests/mine`]: () => mine, [`POST ${AT}/interest`]: lost });
  await render(<Centre />);
  await button("Enquire").click();
  await button("Send Enquiry").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  // The entry is new, but it carries an offer and may have come from that. It doesn't prove that
  // the enquiry arrived, so the member is asked and nothing is posted.
  mine.push(offered);
  await button("Send Enquiry").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(ASKED);

  // With the list empty again the enquiry is posted a second time, and that answer is lost as
  // well.
  mine.length = 0;
  await button("Send Enquiry").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  // An entry without an offer can be put down to the enquiry. It counts as sent, and the number of
  // posts stays at two.
  mine.push({ ref: "ZQ/1", status: "open" });
  await button("Send Enquiry").click();
  await expect.element(button("Ask Another Question")).toBeVisible();
  expect(sent.filter(({ route }) => route.endsWith("/interest"))).toHaveLength(2);
});

test("an enquiry that has gone out can't go out again without words of its own", async () => {
  const sent = standInHouse({ [`POST ${AT}/interest`]: {} });
  await render(<Centre />);
  await button("Enquire").click();
  await page.getByRole("textbox", { name: "Property enquiry" }).fill("Is it furnished?");
  await button("Send Enquiry").click();
  await expect.element(button("Ask Another Question")).toBeVisible();
  // The button has to be gone, not just idle, so that a further press can't repeat the question.
  expect(button("Send Enquiry").elements()).toEqual([]);
  expect(sent.filter(({ route }) => route.endsWith("/interest"))).toHaveLength(1);
});

test("a refused enquiry keeps its words; closed buyer paths close every other way too", async () => {
  let answer: object = refused(500, "The Desk is away.");
  const sent = standInHouse({ [`POST ${AT}/interest`]: () => answer });
  // The role is shown in capitals with its underscore as a space: sales_brochure reads SALES
  // BROCHURE.
  const media_summary = { attachments: [{ title: "Brochure.pdf", role: "sales_brochure" }] };
  await render(<Centre given={{ institutional_intel: { media_summary } }} />);
  await button("Enquire").click();
  const question = page.getByRole("textbox", { name: "Property enquiry" });
  await question.fill("Is it furnished?");
  await button("Send Enquiry").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Error: The Desk is away.");
  await expect.element(question).toHaveValue("Is it furnished?");

  // The same request now fails with the code for closed buyer paths. One refusal is enough to take
  // away the purchase and to put the banner in the other forms.
  answer = refused(403, "partner_buyer_paths_closed");
  await button("Send Enquiry").click();
  await expect.element(page.getByText(/Direct buyer enquiries .* are currently closed/).first()).toBeVisible();
  expect(button("Buy Property").elements()).toEqual([]);
  await button("Request Documents").click();
  await expect.element(page.getByText("Brochure.pdf (SALES BROCHURE)")).toBeVisible();
  await button("Request Brochure, Floor Plans & SPA Pack").click();
  // The two are the enquiries, the one refused with 500 and the one with 403. Pressing for the
  // documents added no third.
  expect(sent.filter(({ route }) => route.endsWith("/interest"))).toHaveLength(2);
});

test("a note stays in its field until the House has it, and then on the home", async () => {
  let answer: object = refused(500, "Full.");
  const sent = standInHouse({ "POST /notes": () => answer });
  const view = await render(<Centre />);
  await button("Add Notes").click();
  const field = page.getByRole("textbox", { name: "Personal property note" });
  await field.fill("  My mother likes it. ");
  await button("Save Note").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Full.");
  // The field keeps the text as typed, with its outer spaces; they are cut only in the body that
  // goes out.
  await expect.element(field).toHaveValue("  My mother likes it. ");
  // The exact name without a number shows that the refused note wasn't counted.
  await expect.element(button("Add Notes")).toBeVisible();

  answer = { id: "N1" };
  await button("Save Note").click();
  await expect.element(page.getByText("Note saved to property dossier.")).toBeVisible();
  await expect.element(field).toHaveValue("");
  // The title and ref stand in front of the text as well as in the link, so the note names its
  // home even where only the body is shown.
  expect(sent.findLast(({ route }) => route === "POST /notes")?.body).toEqual({
    body: "[Frond K 14 · ZQ/1] My mother likes it.",
    link: { type: "listing", id: "ZQ/1", label: "Frond K 14" },
  });
  // The count has to come from what was kept, since the unmount has thrown away the state of the
  // component.
  await view.unmount();
  await render(<Centre />);
  await expect.element(button("Add Notes (1)")).toBeVisible();
});

// Unreserved contains the word reserved and must still count as free. A sale is told by status
// here, in capitals, and not by availability. A broker gets no purchase even for a free home.
test.each([
  ["client", {}, 1],
  ["investor", { availability: "Unreserved" }, 1],
  ["client", { availability: "Under Offer" }, 0],
  ["client", { status: "SOLD" }, 0],
  ["broker", {}, 0],
])("a %s may ask to buy %j: %i", async (role, given, count) => {
  standInHouse();
  await render(<Centre role={role} given={given} />);
  // An offer can be made in every one of these cases, so waiting for its button proves that the
  // centre has rendered before a count of zero is believed.
  await expect.element(button("Make an Offer")).toBeVisible();
  expect(button("Buy Property").elements()).toHaveLength(count);
});

test("instructions for a viewing that was asked for before stay typed, and the member reads that it lacks them", async () => {
  // List and answer share this one object. The request comes back as VW-1, which was listed
  // before, and with empty notes: the House has kept the old request and not the new instructions.
  const viewing = { id: "VW-1", status: "received", notes: "" };
  standInHouse({ "GET /client/viewings?ref=ZQ%2F1": { viewings: [viewing] }, [`POST ${AT}/viewings`]: { viewing } });
  await render(<Centre />);
  await button("Book a Viewing").click();
  const notes = page.getByLabelText("Viewing instructions");
  await notes.fill("We need a ramp");
  await button("Confirm Viewing Request").click();
  await expect.element(page.getByText(/already \(VW-1\), without these instructions/)).toBeVisible();
  await expect.element(notes).toHaveValue("We need a ramp");
  // Now the House's record holds the same words as the field, so the second press can be told as
  // received.
  viewing.notes = "We need a ramp";
  await button("Confirm Viewing Request").click();
  await expect.element(page.getByText(/^Viewing request received \(VW-1\)/)).toBeVisible();
});

test("a viewing that the House has moved, asked for again at its first time, isn't told as received", async () => {
  const viewing = { id: "VW-1", status: "received" };
  const viewings: object[] = [];
  // The list gives out copies, so a later change of the viewing doesn't alter one that was handed
  // over before.
  standInHouse({
    "GET /client/viewings?ref=ZQ%2F1": () => ({ viewings: viewings.map((each) => ({ ...each })) }),
    [`POST ${AT}/viewings`]: () => {
      viewings[0] = viewing;
      return { viewing };
    },
  });
  await render(<Centre />);
  await button("Book a Viewing").click();
  const ask = button("Confirm Viewing Request");
  await ask.click();
  await expect.element(page.getByText(/^Viewing request received \(VW-1\)/)).toBeVisible();
  viewing.status = "rescheduled";
  // The event makes the centre read the viewings again; the new status appears without any press
  // of the member.
  raise("zorv:house-news");
  await expect.element(page.getByText("RESCHEDULED — UPDATED IN CALENDAR")).toBeVisible();
  // The date and slot are still those of the first request, and the House answers with the same
  // viewing, by now rescheduled. Telling it as received would contradict the list below it.
  await ask.click();
  await expect.element(page.getByText("The House has this request (VW-1): see below how it stands.")).toBeVisible();
  expect(page.getByText(/Viewing request received|Error/).elements()).toEqual([]);
});

test("a viewing is asked for in House time, and the slot that the House proposes can be taken", async () => {
  const viewings: { id: string; ref?: string; proposed_start_at?: string }[] = [];
  const sent = standInHouse({
    "GET /client/viewings?ref=ZQ%2F1": () => ({ viewings: viewings.map((viewing) => ({ ...viewing })) }),
    [`POST ${AT}/viewings`]: () => {
      const viewing = {
        id: "VW-1",
        status: "pending_confirmation",
        proposed_by_role: "house",
        proposed_start_at: "2027-01-05T06:00:00Z",
        proposed_end_at: "2027-01-05T07:00:00Z",
      };
      // VW-2 belongs to another home and must be left out, although the House sends it along: the
      // heading counts 1. VW-1 names no ref and is kept.
      viewings.push(viewing, { id: "VW-2", ref: "ZQ-9" });
      return { viewing };
    },
  });
  await render(<Centre />);
  await button("Book a Viewing").click();
  await page.getByLabelText("Preferred viewing date").fill("2027-01-04");
  await page.getByLabelText("Preferred time slot").selectOptions("Private Evening Viewing");
  await button("Confirm Viewing Request").click();
  await expect
    .element(page.getByText("Viewing request received (VW-1) — pending House review and slot confirmation."))
    .toBeVisible();
  // The evening slot starts at 18:30 and lasts an hour, written with the +04:00 of Dubai whatever
  // the zone of the browser. The key is built from ref, start and format, so the same request made
  // twice carries the same key.
  expect(sent.find(({ route }) => route === `POST ${AT}/viewings`)?.body).toEqual({
    requested_start_at: "2027-01-04T18:30:00+04:00",
    requested_end_at: "2027-01-04T19:30:00+04:00",
    viewing_format: "in_person",
    idempotency_key: "vw-ZQ/1-2027-01-04T18:30:00+04:00-in_person",
  });
  // The House answers in UTC: 06:00 to 07:00 is shown four hours later, as 10:00 to 11:00.
  await expect.element(page.getByText("Tue, 05 Jan 2027, 10:00–11:00 GST")).toBeVisible();
  await expect.element(page.getByText("VIEWING REQUESTS & APPOINTMENTS (1)")).toBeVisible();
  const confirmed = () => sent.some(({ route }) => route === "POST /client/viewings/VW-1/confirm-slot");
  // The House has proposed another time since, which the member hasn't read.
  if (viewings[0]) viewings[0].proposed_start_at = "2027-01-05T05:30:00Z";
  // The press reads the viewings again before it confirms. The start has moved to 05:30 UTC, so
  // the new time is shown as 09:30 and no confirmation is sent for a slot the member hasn't seen.
  await button("Confirm Proposed Slot").click();
  await expect.element(page.getByText(/Another time has been named since/)).toBeVisible();
  await expect.element(page.getByText("Tue, 05 Jan 2027, 09:30–11:00 GST")).toBeVisible();
  expect(confirmed()).toBe(false);
  // Nobody reads a time sooner: a press before that was meant for the former one.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await button("Confirm Proposed Slot").click();
  await expect.element(page.getByText("Proposed slot confirmed — appointment added to your Calendar.")).toBeVisible();
  expect(confirmed()).toBe(true);
});

test("a viewing is asked for on the day that stands in its field, and what was told of it goes once it is cancelled", async () => {
  const viewing = { id: "VW-1", status: "received" };
  const viewings: (typeof viewing)[] = [];
  const sent = standInHouse({
    "GET /client/viewings?ref=ZQ%2F1": () => ({ viewings }),
    // push returns the new length, so one less is the index of the copy just added, and the answer
    // is the viewing that is now in the list.
    [`POST ${AT}/viewings`]: () => ({ viewing: viewings[viewings.push({ ...viewing }) - 1] }),
    "POST /client/viewings/VW-1/cancel": () => {
      viewings[0] = { ...viewing, status: "cancelled" };
      return {};
    },
  });
  await render(<Centre />);
  await button("Book a Viewing").click();
  const day = page.getByLabelText("Preferred viewing date");
  // The date that the form proposes by itself is kept, to be typed back after the empty field was
  // refused.
  const shown = (day.element() as HTMLInputElement).value;
  await day.fill("");
  await button("Confirm Viewing Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Choose a date for the viewing.");
  await day.fill(shown);
  await button("Confirm Viewing Request").click();
  const pending = page.getByText(/pending House review and slot confirmation/);
  await expect.element(pending).toBeVisible();
  // The proposed day is tomorrow by the calendar of Dubai, and the untouched slot starts at 10:00.
  expect(sent.find(({ route }) => route === `POST ${AT}/viewings`)?.body).toMatchObject({
    requested_start_at: `${tomorrowInDubai()}T10:00:00+04:00`,
  });

  await button("Cancel").click();
  await button("Confirm Cancel").click();
  await expect.element(page.getByText("Viewing cancelled.")).toBeVisible();
  // The earlier message still said that a review was pending, which is untrue of a cancelled
  // viewing.
  expect(pending.elements()).toEqual([]);
});

test("a viewing whose request or cancellation got no answer is listed as the House has it", async () => {
  const viewings: object[] = [];
  standInHouse({
    "GET /client/viewings?ref=ZQ%2F1": () => ({ viewings }),
    // The viewing is recorded first and the answer lost after, so only reading the list again can
    // show the member that the request arrived. The cancellation below works the same way.
    [`POST ${AT}/viewings`]: () => {
      viewings.push({ id: "VW-1", status: "received" });
      return lost();
    },
    "POST /client/viewings/VW-1/cancel": () => {
      viewings[0] = { id: "VW-1", status: "cancelled" };
      return lost();
    },
  });
  await render(<Centre />);
  await button("Book a Viewing").click();
  await button("Confirm Viewing Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  await expect.element(page.getByText("VIEWING REQUESTS & APPOINTMENTS (1)")).toBeVisible();
  await button("Cancel").click();
  await button("Confirm Cancel").click();
  await expect.element(page.getByText("CANCELLED", { exact: true })).toBeVisible();
});

test.each(["Book a Viewing", "Buy Property", "Make an Offer", "Enquire", "Add Notes", "Request Documents"])(
  "%s, pressed by key: the next Tab is in what has opened",
  async (name) => {
    standInHouse({});
    await render(<Centre />);
    // Focus and Enter stand for a member without a pointer; a click could set the focus by itself.
    (button(name).element() as HTMLElement).focus();
    await userEvent.keyboard("{Enter}");
    // The focus moves only after the drawer has been shown, hence the poll. It goes to the form,
    // which takes focus by its tabIndex of -1 but is no Tab stop, so the next Tab lands on the
    // first control inside.
    await expect.poll(() => document.activeElement?.tagName).toBe("FORM");
    await userEvent.tab();
    expect(document.activeElement?.closest("form")).not.toBeNull();
  },
);
