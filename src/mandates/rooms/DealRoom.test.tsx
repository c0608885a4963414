import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { clientRooms, clientSignatures } from "../records/clientLists";
import { DealRoom } from "./DealRoom";

/**
 * The exact match minds case and length: "REPLY" under a message and "Reply" in the form are two
 * buttons here, and "Send" must not be found in "Sending…".
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const tab = (name: RegExp) => page.getByRole("tab", { name });
/**
 * A function, as a response's body can be read only once: each reading gets a fresh one.
 */
const nothing = () => Response.json([]);

/** A House with this room, which its answers may change. */
function openHouse(room: object, answers: Parameters<typeof standInHouse>[0] = {}) {
  // The given fields come last, so a test may set another status. Each reading gets this very
  // object as it is by then, so a field that is set later is in the next answer.
  const record: Record<string, unknown> = { id: "R", status: "pending_house_acceptance", ...room };
  // A test's own answers come last and take the place of these for the same route.
  const sent = standInHouse({
    "GET /client/room/R": () => record,
    "GET /client/rooms/C": nothing,
    "GET /esign/requests?signer_kind=client&signer_ref=C": nothing,
    ...answers,
  });
  // Filters when it is called, so it has what was sent up to then. "/offers" finds "POST
  // /client/room/R/offers", but not the acceptance of one, which ends in "/accept".
  const written = (end: string) => sent.filter(({ route }) => route.startsWith("POST") && route.endsWith(end));
  return { record, written };
}
/**
 * No `row` of the list is given: what the room shows here comes from its own readings.
 */
const showRoom = () => render(<DealRoom id="R" client={{ id: "C" }} onBack={() => {}} />);
/** The member returns to the page. */
const lookAgain = () => document.dispatchEvent(new Event("visibilitychange"));

// What is typed outlives a room that is unmounted, and all rooms here have the id "R": without
// clearing, one test's words would stand in the next one's form. The two lists belong to a module,
// not to the room, so they are dealt with apart, and awaited before the next test begins.
afterEach(async () => {
  vi.unstubAllGlobals();
  clearAllClientSessionCaches();
  sessionStorage.clear();
  await Promise.all([clientRooms.refresh("C"), clientSignatures.refresh("C")]);
});

// The counter-offer is written as a reply to O2, left unsent, and found again in a new rendering.
// Then O2 lapses: the words must still go out, but as an offer of their own.
test("a counter-offer waits for its room, and answers nothing once the desk's version has lapsed", async () => {
  const desks = { id: "O2", v: 2, side: "house", status: "proposed", price_minor: 900 };
  const { record, written } = openHouse({ offers: [desks] });
  const { unmount } = await showRoom();
  await tab(/^Offer/).click();
  await button("Counter offer").click();
  await page.getByLabelText("Your price").fill("8 million");
  await page.getByLabelText("Conditions").fill("Vacant in March");
  await unmount();

  await showRoom();
  await tab(/^Offer/).click();
  await expect.element(page.getByText("REPLYING TO VERSION 2")).toBeVisible();
  // Only the House changes here; the form stays open with its words, and has to notice at sending
  // that what it replied to is over.
  record.offers = [{ ...desks, status: "expired" }];
  lookAgain();
  await expect.element(page.getByText("EXPIRED")).toBeVisible();
  await button("Submit offer to the desk").click();
  await expect.element(page.getByText("Your offer is with the desk.")).toBeVisible();
  const [offer] = written("/offers");
  // "8 million" is read as 8,000,000 and sent in hundredths: 800,000,000.
  expect(offer?.body).toMatchObject({ price_minor: 800_000_000, conditions: "Vacant in March" });
  // Needs its own check, since `toMatchObject` passes over fields that it isn't given.
  expect(offer?.body).not.toHaveProperty("reply_to_offer");
});

// Two offers could fill the form: the desk's O2, with "Vacant", and the client's earlier O1. O1
// has to win, with its deposit, financing and incentives, while the reply still names O2.
test("a counter-offer begins with what the client offered last, and goes on from what they write since", async () => {
  const desks = { id: "O2", v: 2, side: "house", status: "proposed", price_minor: 900_000_000, conditions: "Vacant" };
  const own = { id: "O1", v: 1, side: "client", status: "countered", price_minor: 800_000_000 };
  const asked = {
    conditions: "Subject to a survey",
    deposit_pct: 20,
    financing_type: "mortgage_required",
    incentives: [{ label: "Service charges waived", value_minor: 4_100_000 }, { label: "Furniture stays" }],
  };
  const { written } = openHouse({ offers: [desks, { ...own, ...asked }] });
  await showRoom();
  await tab(/^Offer/).click();
  await button("Counter offer").click();
  await expect.element(page.getByLabelText("Conditions")).toHaveValue("Subject to a survey");
  const price = page.getByLabelText("Your price");
  // Typed without a click into a field: the keys reach the price only if opening the form has put
  // the focus there. The 8,000,000 of O1 must give way as well, or the digits would join it.
  await userEvent.keyboard("8500000");
  await button("Cancel").click();
  await button("Counter offer").click();
  // After "Cancel" the form has the price that was typed, not O1's again. What the client wrote
  // last comes before what they offered last.
  await expect.element(price).toHaveValue("8,500,000");
  await button("Submit offer to the desk").click();
  await expect.element(page.getByText("Your offer is with the desk.")).toBeVisible();
  // 8,500,000 becomes 850,000,000 in hundredths. The fields of O1 that nobody touched go out
  // unchanged, also the incentive that has no value.
  expect(written("/offers")[0]?.body).toMatchObject({ ...asked, price_minor: 850_000_000, reply_to_offer: "O2" });
});

// The form is filled twice from different places: at first from O1, and after "Cancel" from the
// words written since. Were it filled from O1 each time, the lamps would be lost.
test("a revised offer asks for what the first one did, and for what is being written since", async () => {
  const own = { id: "O1", v: 1, side: "client", status: "clarification_requested", price_minor: 800_000_000 };
  openHouse({ offers: [{ ...own, incentives: [{ label: "Furniture stays" }] }] });
  await showRoom();
  await tab(/^Offer/).click();
  await button("Submit revised offer").click();
  const incentive = page.getByLabelText("Incentive 1", { exact: true });
  await expect.element(incentive).toHaveValue("Furniture stays");
  await incentive.fill("Furniture and lamps stay");
  await button("Cancel").click();
  await button("Submit revised offer").click();
  await expect.element(incentive).toHaveValue("Furniture and lamps stay");
});

test("nobody is asked to acknowledge a contract that they have signed", async () => {
  const contract = { id: "T", v: 2, status: "issued", execution_policy: "execution" };
  const { record } = openHouse({ terms: [{ ...contract, sign_status: { buyer_status: "pending" } }] });
  await showRoom();
  await tab(/^Offer/).click();
  // Begins to acknowledge before the signature is known, so that the step already under way must
  // go, too, not just the button that leads to it.
  await button("Acknowledge").click();
  record.terms = [{ ...contract, sign_status: { buyer_status: "signed" } }];
  lookAgain();
  await expect.element(page.getByText(/^You have signed\./)).toBeVisible();
  // The pattern ignores case and takes any button with the word in its name, so a question that
  // was left open would be found as well.
  expect(page.getByRole("button", { name: /acknowledge/i }).elements()).toEqual([]);
});

// The middle case expects neither heading: with the evidence sent, the payment is no longer asked
// for, and not yet confirmed either.
test.each([
  ["issued", "PAYMENT REQUIRED"],
  ["evidence_submitted", ""],
  ["confirmed", "DEPOSIT CONFIRMED"],
])("a deposit that is %s is headed “%s”", async (status, chip) => {
  openHouse({ status: "deposit_pending", escrow_instructions: [{ id: "E", status }] });
  await showRoom();
  await tab(/^Payments/).click();
  await expect.element(page.getByRole("article", { name: /^Payment/ })).toBeVisible();
  // Joined into one text, so that a heading shown twice fails, as "PAYMENT REQUIRED,PAYMENT
  // REQUIRED", and none at all gives "".
  expect(
    page
      .getByText(/^(PAYMENT REQUIRED|DEPOSIT CONFIRMED)$/)
      .elements()
      .map(({ textContent }) => textContent)
      .join(),
  ).toBe(chip);
});

// Each room has one thing that waits for its client, and the button for it must select the tab
// where it is answered. Terms have no tab of their own: they lead to "Offer".
test.each([
  [{ escrow_instructions: [{ id: "E", status: "issued", amount_minor: 25_000_000 }] }, "Open Payments", "Payments"],
  [{ terms: [{ id: "T", v: 1, status: "issued" }] }, "Review the terms", "Offer"],
  [{ offers: [{ id: "O", v: 1, side: "client", status: "clarification_requested" }] }, "Open Offer", "Offer"],
])("a room opens with the way to what waits for its client: %j", async (waiting, way, place) => {
  openHouse(waiting);
  await showRoom();
  await button(way).click();
  await expect.element(page.getByRole("tab", { selected: true })).toHaveTextContent(place);
});

// Both offers are "proposed" in their turn, so the status alone can't tell who has to answer:
// `side` must decide.
test("an offer of the desk's waits for the client, and only the client's own is with the desk", async () => {
  const desks = { id: "O2", v: 2, side: "house", status: "proposed", price_minor: 900 };
  const { record } = openHouse({ offers: [desks] });
  await showRoom();
  await tab(/^Offer/).click();
  await expect.element(page.getByText("AWAITING YOUR ANSWER")).toBeVisible();
  const withDesk = page.getByText(/^An offer is already with the desk/);
  expect(withDesk.query()).toBeNull();
  // The client's counter-offer turns the same desk offer into a countered one and adds O3, which
  // now waits for the desk.
  record.offers = [
    { ...desks, status: "countered" },
    { id: "O3", v: 3, side: "client", status: "proposed", price_minor: 800 },
  ];
  lookAgain();
  await expect.element(page.getByText("COUNTERED BY YOU")).toBeVisible();
  await expect.element(withDesk).toBeVisible();
});

// The empty form brings an alert. "abc" then fails in another way, at its field, and the alert of
// the attempt before must not stay beside it.
test("what was said of an offer's last attempt goes once a field can't be read", async () => {
  openHouse({ offers: [] });
  await showRoom();
  await tab(/^Offer/).click();
  await button("Submit an offer").click();
  await button("Submit offer to the desk").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await page.getByLabelText("Your price").fill("abc");
  await button("Submit offer to the desk").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("an acceptance whose answer was lost shows the room as the House has it, without the question", async () => {
  const desks = { id: "O2", v: 2, side: "house", status: "proposed", price_minor: 900 };
  const { record, written } = openHouse(
    { offers: [desks] },
    {
      "POST /client/room/R/offers/O2/accept": () => {
        // The House records the acceptance first, and only then is the connection lost. The page
        // gets an error for something that has succeeded, and can learn so only by reading the
        // room again.
        record.offers = [{ ...desks, status: "accepted" }];
        throw new TypeError("Failed to fetch");
      },
    },
  );
  await showRoom();
  await tab(/^Offer/).click();
  await button("Accept").click();
  await button("Confirm — accept").click();
  await expect.element(page.getByText(/^COMMERCIAL HEADS ACCEPTED/)).toBeVisible();
  // The question must go with the answer that the room gives. Left open, it would invite a second
  // acceptance of an offer that is already accepted.
  expect(button("Confirm — accept").query()).toBeNull();
  // The alert in the panel has it where the room was read again before the page was next drawn.
  await expect.poll(() => document.activeElement?.role).toMatch(/^(tabpanel|alert)$/);
  expect(button("Submit an offer").query()).toBeNull();
  expect(page.getByText("Acceptance is recorded").query()).toBeNull();
  // The failure is settled by reading, not by sending again.
  expect(written("/accept")).toHaveLength(1);
});

// The first sending reaches the room, but its answer is lost. Changing the text to "Any" and back
// leaves the same message, which is found in the room and isn't sent again. Emptying the field
// ends that message, so the same words written anew are a second one and go out.
test.each([
  ["changed and changed back", "Any", 1],
  ["emptied and written anew", "", 2],
])("words whose answer was lost, %s, are sent as a member means them", async (_how, between, times) => {
  const messages: object[] = [];
  const { written } = openHouse(
    { messages },
    {
      "POST /client/room/R/messages": ({ body }) => {
        // The message is kept before the answer is chosen, so the count is 1 at the first sending,
        // which gets the 504, and 2 at the next, which succeeds.
        messages.push({ id: messages.length + 1, author_kind: "client", body });
        return messages.length > 1 ? {} : refused(504, "");
      },
    },
  );
  await showRoom();
  await tab(/^Messages/).click();
  const field = page.getByLabelText("Your message");
  await field.fill("Any news?");
  await button("Send").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  await expect.element(button("Send")).toBeEnabled();
  await field.fill(between);
  await field.fill("Any news?");
  await button("Send").click();
  // The field empties in both cases, whether the words were sent again or found in the room; only
  // the count of requests below tells the two apart.
  await expect.element(field).toHaveValue("");
  expect(written("/messages")).toHaveLength(times);
});

test("a reply whose answer was lost is still one after a reload, and goes out once", async () => {
  const messages: object[] = [{ id: 1, author_kind: "desk", body: "Which day suits you?" }];
  const { written } = openHouse(
    { messages },
    {
      "POST /client/room/R/messages": (letter) => {
        // The letter's own fields go into the message, `reply_to` among them, so the room holds
        // the reply just as it was sent.
        messages.push({ id: messages.length + 1, author_kind: "client", ...letter });
        throw new TypeError("Failed to fetch");
      },
    },
  );
  const { unmount } = await showRoom();
  await tab(/^Messages/).click();
  await button("REPLY").click();
  await page.getByLabelText("Your message").fill("Monday");
  await button("Reply").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  await unmount();

  await showRoom();
  await tab(/^Messages/).click();
  // The button still says "Reply" in the new rendering, so what it answers was kept with the
  // words. This press finds the reply in the room and clears both instead of sending.
  await button("Reply").click();
  await expect.element(page.getByLabelText("Your message")).toHaveValue("");
  await expect.element(button("Send")).toBeVisible();
  // Comparing the whole list shows that nothing else went out. The House's id is the number 1, but
  // the reply names it as the text "1".
  expect(written("/messages").map(({ body }) => body)).toEqual([{ body: "Monday", reply_to: "1" }]);
});

test("whoever sends a file without a word goes on writing", async () => {
  openHouse({ messages: [] }, { "POST /workspace/upload-doc": { id: "N1" }, "POST /client/room/R/messages": {} });
  await showRoom();
  await tab(/^Messages/).click();
  const field = page.getByLabelText("Your message");
  // The file input is looked up in the form around the message field, not by a name of its own.
  const chooser = field.element().closest("form")?.querySelector("[type=file]");
  await userEvent.upload(chooser as HTMLElement, new File(["%PDF-1.4"], "passport.pdf"));
  await button("Send").click();
  // Once "Attach" is back, the file has left the form; only then is it known where the focus has
  // gone.
  await expect.element(button("Attach")).toBeVisible();
  await expect.element(field).toHaveFocus();
});

// One sending outlives two departures from the room. Its answer is held back until the member has
// come back a second time and written more.
test("a message goes out once where its room is left and opened again meanwhile, and what is written since stays", async () => {
  const held = heldAnswer();
  const { written } = openHouse({ messages: [] }, { "POST /client/room/R/messages": held.answer });
  const field = page.getByLabelText("Your message");
  const open = async () => {
    const { unmount } = await showRoom();
    await tab(/^Messages/).click();
    return unmount;
  };
  const leave = await open();
  await field.fill("Any news?");
  await button("Send").click();
  await expect.poll(() => written("/messages")).toHaveLength(1);
  await leave();
  const leaveAgain = await open();
  // This press, in a new rendering, must join the sending that is under way: the button shows it,
  // and the count at the end stays 1.
  await button("Send").click();
  await expect.element(button("Sending…")).toBeVisible();
  await leaveAgain();
  await open();
  // Begins with the words that were sent, but is no longer the same text. The late answer may
  // clear only what it was for.
  await field.fill("Any news? Monday suits me.");
  held.give({});
  // The page is held while the message is on its way. Without this wait, the next check could pass
  // before the answer has been dealt with.
  await expect.poll(isPageHeld).toBe(false);
  await expect.element(field).toHaveValue("Any news? Monday suits me.");
  expect(written("/messages")).toHaveLength(1);
});

// The same refusal means two things, depending on what the room holds afterwards. With no
// messages, the words are shown once as not sent; with the letter among them, nothing may be said
// of it.
test.each([
  ["is told that it was not sent, and keeps its words", [], 1],
  ["is in the room, though its answer was lost", [{ id: "M", author_kind: "client", body: "Keep the lamps" }], 0],
])("a letter that is sent as its room concludes %s", async (_what, messages, told) => {
  const { record } = openHouse(
    {},
    {
      "POST /client/room/R/messages": () => {
        // The status and the messages change together before the refusal is given, so the reading
        // that follows it finds the room concluded.
        Object.assign(record, { status: "declined", messages });
        return refused(409, "room_closed");
      },
    },
  );
  await showRoom();
  await tab(/^Messages/).click();
  await page.getByLabelText("Your message").fill("Keep the lamps");
  await button("Send").click();
  await expect.element(page.getByText("This room no longer accepts new messages.")).toBeVisible();
  await expect
    .poll(() => page.getByText("What you wrote last was not sent: Keep the lamps").elements())
    .toHaveLength(told);
});

test("a double press sends an offer and leaves its form, which takes no deposit beyond its limits", async () => {
  // The answer to the offer is held back, so that the form can be looked at while it waits.
  const held = heldAnswer();
  const { written } = openHouse({ offers: [] }, { "POST /client/room/R/offers": held.answer });
  await showRoom();
  await tab(/^Offer/).click();
  await button("Submit an offer").click();
  await page.getByLabelText("Your price").fill("8 million");
  const deposit = page.getByLabelText(/^Deposit %/);
  await deposit.fill("101");
  await button("Submit offer to the desk").click();
  // A deposit of 101 % is stopped in the form: the focus goes to the field, and the empty list
  // below shows that nothing was sent.
  await expect.element(deposit).toHaveFocus();
  expect(written("/offers")).toEqual([]);

  await deposit.fill("10");
  await button("Submit offer to the desk").click();
  // While the offer is on its way, the form can't be left. The refusal below gives "Cancel" back
  // and leaves the price as it was typed, "8 million", not as a formatted number.
  await expect.element(button("Cancel")).toBeDisabled();
  held.give(refused(409, "The price is too low."));
  await expect.element(page.getByRole("alert")).toHaveTextContent("The price is too low.");
  await expect.element(page.getByLabelText("Your price")).toHaveValue("8 million");
  await expect.element(button("Cancel")).toBeEnabled();
});

// The same failure comes twice. At first the House has recorded nothing, so the proof must stay
// for another try; the second time it has, so the form must go although no answer came.
test("a deposit's proof stays typed until the House has it, also when its answer is lost", async () => {
  const payment = { id: "P1", status: "issued", amount_minor: 100, iban: "AE07", payment_reference: "R P1" };
  let isReached = false;
  const held: boolean[] = [];
  const { record, written } = openHouse(
    { status: "deposit_pending", escrow_instructions: [payment] },
    {
      "POST /workspace/upload-doc": { id: "N1" },
      "POST /client/room/R/escrow-instructions/P1/evidence": () => {
        // Noted while the request is being answered, as the page may be left freely again by the
        // time the test goes on.
        held.push(isPageHeld());
        if (isReached) record.escrow_instructions = [{ ...payment, status: "evidence_submitted" }];
        throw new TypeError("Failed to fetch");
      },
    },
  );
  await showRoom();
  await tab(/^Payments/).click();
  // Checks that a browser's translation leaves both alone: a client copies them into a transfer,
  // where each character counts.
  for (const copied of [payment.iban, payment.payment_reference])
    await expect.element(page.getByText(copied, { exact: true })).toHaveProperty("translate", false);
  await page.getByLabelText("Wire receipt file").upload(new File(["%PDF-1.4"], "receipt.pdf"));
  await page.getByPlaceholder("Transfer reference").fill("T-1");
  await page.getByPlaceholder("Amount sent").fill("1.50");
  // Leaves the tab and returns, to show that the file and both entries are still there to be sent.
  await tab(/^Messages/).click();
  await tab(/^Payments/).click();
  await button("Submit payment evidence").click();
  await expect.element(page.getByRole("alert").filter({ hasText: "did not answer" })).toBeVisible();
  await expect.element(page.getByPlaceholder("Transfer reference")).toHaveValue("T-1");

  isReached = true;
  await button("Submit payment evidence").click();
  await expect.element(page.getByText(/^Your receipt was received\./)).toHaveFocus();
  expect(button("Submit payment evidence").query()).toBeNull();
  const proof = { evidence_node_id: "N1", client_transfer_ref: "T-1", paid_amount_minor: 150 };
  // Both attempts carry the same proof: "1.50" is sent as 150 hundredths, and the receipt is still
  // named by N1.
  expect(written("/evidence").map(({ body }) => body)).toEqual([proof, proof]);
  // A reload would have left it in the vault alone.
  expect([...held, isPageHeld()]).toEqual([true, true, false]);
});

const KYC = "GET /client/kyc-documents";
const filed = { items: [], readiness: { ready: true } };

test.each([
  ["GET /esign/requests?signer_kind=client&signer_ref=C", "What you are asked to sign could not be read."],
  [KYC, "How your identity papers stand could not be read."],
])("a room says that nothing is required only of what it could read: not without %s", async (list, told) => {
  // The failing list comes last: where it is the identity papers themselves, the refusal takes the
  // place of `filed`.
  openHouse({}, { [KYC]: filed, [list]: refused(500, "") });
  await showRoom();
  await expect.element(page.getByText(told)).toBeVisible();
  // "Checking" is ruled out as well: a reading that has failed must not look like one that goes
  // on.
  expect(page.getByText(/nothing is required of you|^Checking/).query()).toBeNull();
  // The papers also decide what the "Documents" tab says is needed, so it mustn't call that
  // nothing either. "Retry" is pressed in the summary, hence the way back.
  if (list === KYC) {
    await tab(/^Documents/).click();
    await expect.element(page.getByText(/^Documents go to the desk/)).toBeVisible();
    expect(page.getByText("Nothing is needed from you.").query()).toBeNull();
    await tab(/^Summary/).click();
  }
  // Puts another House in place under the room that is still on screen. Both lists can be read
  // now, and "Retry" alone has to bring the room up to date.
  openHouse({}, { [KYC]: filed });
  await button("Retry").click();
  await expect.element(page.getByText(/nothing is required of you/)).toBeVisible();
  expect(button("Retry").query()).toBeNull();
});

// Nothing in the room itself waits for the client; the one thing that is missing comes from their
// identity papers. The summary and the "Documents" tab must both count it.
test("a room above a missing passport doesn't say that nothing is outstanding", async () => {
  openHouse({}, { [KYC]: { items: [], readiness: { ready: false, missing_mandatory: ["passport"] } } });
  await showRoom();
  await expect.element(page.getByText("Passport — not yet uploaded")).toBeVisible();
  await expect.element(page.getByText("IDENTITY PAPERS MISSING")).toBeVisible();
  expect(page.getByText("NOTHING OUTSTANDING").query()).toBeNull();
  await tab(/^Documents/).click();
  const needed = page.getByRole("region", { name: "What the desk needs from you" });
  await expect.element(needed).toHaveTextContent("Passport — not yet uploaded");
  expect(page.getByText("Nothing is needed from you.").query()).toBeNull();
});

// Pairs a room with words that would be untrue of it. The dates in 2099 haven't passed, so only
// the status can silence them, while the terms of 2020 are still "issued" and only their date
// rules out acknowledging them.
test.each([
  [{ status: "declined" }, /on hold|issued yet|for this room yet|line is open/],
  [
    {
      status: "cancelled",
      summary: { next_deadline: "2099-01-01", next_deadline_label: "the terms lapse" },
      documents: { checklist: [{ id: "D", label: "Letter", state: "requested" }] },
      terms: [{ id: "T", v: 1, status: "issued", expiry: "2099-01-01" }],
    },
    /Terms valid|terms lapse|Documents · 1|1 REQUESTED/,
  ],
  [{ status: "declined", terms: [{ id: "T", v: 1, status: "stale" }] }, /reissued/i],
  [
    { status: "declined", escrow_instructions: [{ id: "E", status: "cancelled", due_date: "2099-01-01" }] },
    /DUE 2099|Pay only/,
  ],
  [{ status: "terms_issued", terms: [{ id: "T", v: 1, status: "issued", expiry: "2020-01-01" }] }, /acknowledge/i],
  [{ status: "signing", terms: [{ id: "T", v: 2, status: "issued", esign_request: "S" }] }, /for you to acknowledge/],
  [{ offers: [{ id: "O", v: 1, side: "client", status: "clarification_requested" }] }, /wait for the desk's reply/],
  [
    { status: "signed", offers: [{ id: "O", v: 1, status: "accepted" }], terms: [{ id: "T", v: 1, status: "signed" }] },
    /PROCEED THROUGH/,
  ],
])("a room says and asks nothing that is over, or answered: %j", async (room, untrue) => {
  // With the identity papers complete, they give the room nothing to ask for, and what it says
  // comes from the case alone.
  openHouse(room, { [KYC]: filed });
  await showRoom();
  for (const name of [/^Offer/, /^Payments/, /^Messages/]) {
    await tab(name).click();
    await expect.element(page.getByRole("tabpanel", { name })).toBeVisible();
  }
  // `textContent` also takes in the text of elements that are in the page but hidden.
  expect(document.body.textContent).not.toMatch(untrue);
});
