/*
 * Follows purchase and sale mandates between the conversation, its cards and the workspace, and
 * checks that each is recorded once and found again after a reload. Messages go through write,
 * cards are found by mandateCard or by test id, and references such as CM-1007 or DP numbers tell
 * one record from another. The desk helper prepares replies and failures for requests still to
 * come, so it is called before the step that it disturbs. Several tests expect CM-1007 as the
 * first new reference and thus rely on the House starting from the same state.
 */
import type { Locator, Page } from "@playwright/test";
import { PDFDocument } from "pdf-lib";
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

// A worker would fetch past the answers that are exchanged here.
test.use({ serviceWorkers: "block" });

/**
 * The path that the desk is told to disturb when a chat action is confirmed.
 */
const PROPOSALS = "/ai/capabilities/proposals";

async function openConversation(page: Page): Promise<void> {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
}

async function write(page: Page, text: string): Promise<void> {
  // What is sent before the conversation is there, or under a reply, stays in the composer.
  const board = page.getByRole("navigation", { name: "Begin" });
  // A conversation with messages has a log, while a new one offers the Begin board, so either of
  // them shows that the composer is ready.
  await expect(page.getByRole("log").or(board)).toBeVisible();
  // The Instruct button is the sign that no reply is running. Without this wait Enter could leave
  // the text unsent.
  await expect(page.getByRole("button", { name: "Instruct", exact: true })).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill(text);
  await page.keyboard.press("Enter");
}

/** The panel shows the member's mandates, and this many of them. */
async function expectMandates(page: Page, count: number): Promise<void> {
  await write(page, "show my mandates");
  const book = page.getByRole("region", { name: "Mandates on the House book" });
  // The count must match exactly, so a mandate that was recorded twice fails as surely as one that
  // was lost.
  await expect(book.getByText(/^CM-\d+/)).toHaveCount(count);
}

test("a member asks for a villa in one sentence, and has one mandate although the answer to Confirm was lost", async ({
  page,
}) => {
  await openConversation(page);
  await write(page, "show my mandates");
  // Establishes that the book starts empty, which gives the later count of one its meaning.
  await expect(page.getByText("Nothing on the book yet")).toBeVisible();
  await write(page, "open my vault");
  await expect(page.getByText("OPEN A VAULT DOCUMENT")).toBeVisible();

  await write(page, "Find me a villa on Palm Jumeirah under AED 40 million");
  const receipt = page.getByRole("group", { name: "Chat action" });
  await expect(receipt).toContainText("No business record has been created.");
  // The House does the work and then breaks off, so the record exists while the page sees a
  // failure. The retry has to find that record instead of making a second one.
  await desk("/refuse-next", { path: PROPOSALS, after_work: true, break_off: true });
  await receipt.getByRole("button", { name: "Confirm" }).click();
  await expect(receipt.getByRole("alert")).toContainText("Retry this same action");
  await receipt.getByRole("button", { name: "Confirm" }).click();
  // The second Confirm must lead to CM-1007, the number after it would mean that the first attempt
  // had been repeated.
  await expect(receipt).toContainText("Recorded as CM-1007. Status: submitted.");
  await expect(page.getByRole("log")).toContainText("Recorded client mandate CM-1007. Status: submitted.");

  await expectMandates(page, 1);
  await page.reload();
  await expect(page.getByRole("log")).toContainText("Recorded client mandate CM-1007. Status: submitted.");
  // Counted again after the reload, in case restoring the conversation sends the action once more.
  await expectMandates(page, 1);
});

test("a message that is sent while Confirm is under way doesn't take it back", async ({ page }) => {
  await openConversation(page);
  await write(page, "Find me a villa on Palm Jumeirah under AED 40 million");
  const receipt = page.getByRole("group", { name: "Chat action" });
  await expect(receipt).toBeVisible();
  // The delay of 1.5 seconds keeps Confirm open long enough to send another message under it.
  await desk("/refuse-next", { path: PROPOSALS, delay_ms: 1500 });
  await receipt.getByRole("button", { name: "Confirm" }).click();
  // Makes sure that the request is under way before the next message goes out. Otherwise the test
  // could pass without the two ever overlapping.
  await expect(receipt.getByRole("button", { name: "Checking…" })).toBeDisabled();
  await write(page, "open my vault");
  // The vault's answer has to arrive while or after the mandate is confirmed, without replacing
  // its outcome.
  await expect(page.getByRole("log").getByText("Opening Vault.")).toBeVisible();
  await expect(page.getByRole("log")).toContainText("Recorded client mandate CM-1007. Status: submitted.");
  await expectMandates(page, 1);
});

/** The newest mandate card of the conversation. */
const mandateCard = (page: Page) => page.getByTestId("client-interactive-mandate-card").last();

test("a wish that nothing fits ends with a card, which the member completes, confirms, and finds again", async ({
  page,
}) => {
  await openConversation(page);
  await write(page, "Show me villas in JVC for 400k");
  // The card has turned "400k" into 400,000 and shows it grouped.
  await expect(mandateCard(page).getByLabel("Budget Max (AED) *")).toHaveValue("400,000");
  await mandateCard(page).getByLabel("Handover Timeline").fill("By spring");
  const refusal = { status: 503, detail: "The Desk is closed." };
  // Limited to POST, so that reading requirements from the same path isn't refused by mistake.
  await desk("/refuse-next", { path: "/client/requirements", method: "POST", ...refusal });
  const submit = mandateCard(page).getByRole("button", { name: "Confirm & Submit Purchase Mandate" });
  await submit.click();
  // The alert must carry the House's own words, here the detail that was sent with the 503.
  await expect(mandateCard(page).getByRole("alert")).toContainText(refusal.detail);
  // Only the next request was to be refused, so the same card can be submitted again as it stands.
  await submit.click();
  await expect(mandateCard(page)).toContainText("CONFIRMED · CM-1007");
  await expectMandates(page, 1);
  await page.reload();
  await expect(mandateCard(page)).toContainText("CONFIRMED · CM-1007");
  const form = page.getByTestId("client-mandate-workspace");
  // Asks for a requirement without giving details and expects a blank form: values of a mandate
  // that has been filed must not return as the start of another.
  const expectEmptyForm = async () => {
    await write(page, "Add a requirement");
    await expect(form.getByLabel("Budget · Maximum *")).toHaveValue("");
  };
  await expectEmptyForm();
  await form.getByLabel(/plain-language brief/).fill("A townhouse for the family");
  await form.getByRole("button", { name: "Confirm & Submit Purchase Mandate" }).click();
  await expect(form).toContainText("Purchase Mandate Active · CM-1008");
  // The townhouse has just been filed as CM-1008 from this very form, and the next request has to
  // start blank again.
  await expectEmptyForm();
});

test("a form begins with the sentence that opens it, and no other one takes away what was typed there", async ({
  page,
}) => {
  const form = page.getByTestId("client-mandate-workspace");
  // Compares three fields at once. An empty plan shows that nothing was carried over from an
  // earlier form.
  const expectForm = async (type: string, budget: string, plan: string) => {
    await expect(form.getByLabel("Budget · Maximum *")).toHaveValue(budget);
    await expect(form.getByLabel("Asset Type")).toHaveValue(type);
    await expect(form.getByLabel("Payment Plan Preference")).toHaveValue(plan);
  };
  await openConversation(page);
  await write(page, "Add a requirement: 2 bedroom flat in JVC under 1.5 million");
  await expectForm("apartment", "1,500,000", "");
  // Nothing has been typed into the form yet, so a new sentence may replace what the former one
  // filled in: the flat at 1,500,000 becomes the villa at 9,000,000.
  await write(page, "Add a requirement: villa in Meydan up to 9 million");
  await expectForm("villa", "9,000,000", "");
  // From here on the form holds the member's own words.
  await form.getByLabel("Payment Plan Preference").fill("60/40");
  await page.reload();
  await write(page, "Add a requirement: 2 bedroom flat in JVC under 1.5 million");
  // The sentence about the flat is sent again, but villa, 9,000,000 and 60/40 stay. The reload in
  // between shows that the typed plan is stored, too.
  await expectForm("villa", "9,000,000", "60/40");

  await choose(page, "Calendar");
  await page
    .getByRole("textbox", { name: "Ask the House, or instruct a change" })
    .fill("Add a requirement: townhouse in Mudon up to 4 million");
  await page.keyboard.press("Enter");
  // Sent from the calendar's own field, the sentence does begin a form of its own, and the plan is
  // empty again.
  await expectForm("townhouse", "4,000,000", "");
});

test("a card comes down to the answer that completes it, another place has its own, and neither loses what was typed", async ({
  page,
}) => {
  const cards = page.getByTestId("client-interactive-mandate-card");
  // Takes the card as an argument, because the test later looks into the older card as well as the
  // newest.
  const conditions = (card: Locator) => card.getByLabel("Sourcing Conditions & Instructions");
  await openConversation(page);
  await write(page, "villa in Al Barsha");
  await conditions(mandateCard(page)).fill("Only with a garden");
  // Sixty paragraphs push the card well out of view, so that finding it in the viewport later
  // proves that it has moved or been scrolled to.
  await desk("/concierge/next", { text: "A long answer.\n\n".repeat(60) });
  await write(page, "Good morning");
  await expect(page.getByRole("log").getByText("A long answer.").last()).toBeVisible();
  await write(page, "5m max");
  // "5m max" names no place, so it can only complete the open card for Al Barsha, whose budget
  // becomes 5,000,000.
  await expect(mandateCard(page).getByLabel("Budget Max (AED) *")).toHaveValue("5,000,000");
  // The page looks at the card once it is there.
  await expect(mandateCard(page)).toBeInViewport();
  await expect(
    page
      .getByRole("log")
      .getByText(/^The House has no homes in Al Barsha/)
      .last(),
  ).toBeInViewport();
  // The card has come down to the new answer and left no copy at its old place.
  await expect(cards).toHaveCount(1);

  await write(page, "homes in London");
  await expect(mandateCard(page).getByLabel(/^Preferred Locations/)).toHaveValue("London");
  await conditions(mandateCard(page)).fill("Near a park");
  // Run before and after the reload with the same expectations: two cards in order, each with its
  // own place and its own conditions.
  const isKept = async () => {
    await expect(cards).toHaveCount(2);
    await expect(cards.first().getByLabel(/^Preferred Locations/)).toHaveValue("Al Barsha");
    await expect(conditions(cards.first())).toHaveValue("Only with a garden");
    await expect(conditions(mandateCard(page))).toHaveValue("Near a park");
  };
  await isKept();
  await page.reload();
  await isKept();
});

/** The reference under which the House has recorded what a card gave it. */
async function saleIn(card: Locator): Promise<string> {
  // The wait has to come first, since textContent reads the card once and doesn't retry until the
  // reference is there.
  await expect(card).toContainText(/DP-\d/);
  // Returns the bare reference, for instance DP-12 from "CONFIRMED · DP-12", so that callers can
  // compare sales and look them up by name.
  return /DP-\d+/.exec((await card.textContent()) ?? "")?.[0] ?? "";
}

test("each property that a member sells in a conversation has a card and a reference of its own", async ({ page }) => {
  await openConversation(page);
  await write(page, "I want to sell my 3 bed villa in Dubai Hills, asking: 9,200,000");
  await mandateCard(page).getByLabel("Building / Sub-Community").fill("Maple 2");
  // A new price for the same villa must change the open card, which keeps the building typed a
  // moment before.
  await write(page, "Could you sell it for AED 9,500,000?");
  await expect(mandateCard(page).getByLabel("Asking Price (AED)")).toHaveValue("9,500,000");
  await expect(mandateCard(page).getByLabel("Building / Sub-Community")).toHaveValue("Maple 2");

  // A function rather than a stored click, so each call presses the button on whichever card is
  // newest then.
  const submit = () => mandateCard(page).getByRole("button", { name: "Confirm & Submit Disposal Mandate" }).click();
  await submit();
  // The card holds the submission back without a title deed, and names what is missing.
  await expect(mandateCard(page).getByRole("alert")).toContainText("Please provide a Title Deed reference");
  await mandateCard(page).getByLabel("Title Deed Reference *").fill("TD-1/2024");
  await submit();
  // Kept as the full status text, which is compared after the reload and again with the studio's
  // at the end.
  const villa = `CONFIRMED · ${await saleIn(mandateCard(page))}`;

  await page.reload();
  await expect(mandateCard(page)).toContainText(villa);
  await write(page, "I also want to sell my studio in JLT");
  await expect(mandateCard(page).getByLabel("Location / Community *")).toHaveValue("JLT");
  // The studio's card starts without the villa's building: "Maple 2" here would mean that two
  // properties share one draft.
  await expect(mandateCard(page).getByLabel("Building / Sub-Community")).toHaveValue("");
  await mandateCard(page).getByLabel("Title Deed Reference *").fill("TD-2/2024");
  await submit();
  const studio = `CONFIRMED · ${await saleIn(mandateCard(page))}`;
  expect(studio).not.toBe(villa);
  // The array demands exactly these two statuses in this order, so neither sale may have taken
  // over or repeated the other.
  await expect(page.getByTestId("mandate-card-status")).toHaveText([villa, studio]);
});

/**
 * Builds a real one-page PDF with text in it, so that the listing card can be filled from what the
 * paper says. Further lines follow the deed number.
 */
async function attachDeed(page: Page, deed: string, ...lines: string[]): Promise<void> {
  const paper = await PDFDocument.create();
  paper.addPage().drawText(["TITLE DEED", `Title deed no: ${deed}`, ...lines].join("\n"), { x: 50, y: 700 });
  // Only the first three characters go into the name, "Deed 109.pdf" for 109/2023, since the slash
  // would read as a folder.
  const file = {
    name: `Deed ${deed.slice(0, 3)}.pdf`,
    mimeType: "application/pdf",
    buffer: Buffer.from(await paper.save()),
  };
  await page.locator('input[type="file"]').first().setInputFiles(file);
}

test("a home is sold from its filed papers once, whatever is lost on the way and wherever it is given", async ({
  page,
}) => {
  await openConversation(page);
  const card = page.getByTestId("client-chat-listing-card");
  const marina = ["Building: Marina Gate 1", "Unit: 1807", "Community: Dubai Marina"];
  await attachDeed(page, "109/2023", ...marina);
  await write(page, "Sell this for 5m");
  // The number was never typed: it comes from the attached paper.
  await expect(card.getByLabel("Title Deed No. / Ref")).toHaveValue("109/2023");
  await attachDeed(page, "109/2023", ...marina);
  await write(page, "This page belongs to it");
  // The second attachment joins the card that is already open, even though it names the same deed.
  await expect(card).toContainText("2 document/photo(s) attached");
  await write(page, "Could you sell it for AED 5,500,000?");
  await expect(card.getByLabel("Price Expectation (AED)")).toHaveValue("5,500,000");
  // The listing is recorded but its answer is lost. Unlike the Confirm test above, no second press
  // follows, so the card has to find its reference by itself.
  await desk("/refuse-next", { path: "/client/disposals", method: "POST", after_work: true, break_off: true });
  await card.getByRole("button", { name: "Submit Property Listing to the House" }).click();
  const flat = await saleIn(card);
  // Selling from papers uses the listing card alone, and a mandate card beside it would offer the
  // same sale twice.
  await expect(mandateCard(page)).toHaveCount(0);

  await page.reload();
  await expect(card.last()).toContainText(flat);
  const sell = page.getByRole("button", { name: "Sell through the House" });
  const form = page.getByRole("dialog", { name: "SELL THROUGH THE HOUSE" });
  const back = page.getByTestId("return-to-chat");
  await sell.last().click();
  // The sale made in the conversation is known to the form outside it, which offers to open it
  // under the same reference.
  await form.getByRole("button", { name: `Open ${flat}` }).click();
  await expect(page.getByRole("button", { name: "← Back to Portfolio" })).toBeVisible();
  await back.click();

  await attachDeed(page, "555/2020", "Building: Maple 2", "Villa: 44", "Community: Dubai Hills Estate");
  await write(page, "Here is my villa");
  await card.last().getByLabel("Price Expectation (AED)").fill("9,200,000");
  await card.last().getByRole("button", { name: "Open Full Form" }).click();
  // The price typed into the chat card moves along into the full form.
  await expect(form.getByLabel("Your expectation (AED, optional)")).toHaveValue("9,200,000");
  await form.getByRole("button", { name: "Submit to the House" }).click();
  const house = await saleIn(page.getByRole("group", { name: "Dubai Hills Estate · Maple 2" }));
  expect(house).not.toBe(flat);
  await back.click();
  // The villa was submitted in the form, yet its chat card must show the reference, or the member
  // could file it again from there.
  await expect(card.last()).toContainText(house);
});

test("a catalog, a receipt or a card that can't be read costs neither the conversation nor the member's words", async ({
  page,
}) => {
  await openConversation(page);
  const field = page.getByRole("textbox", { name: "Message" });
  await page.route("**/api/ai/capabilities", (route) => route.fulfill({ json: { version: 2 } }));
  // The catalog's answer was exchanged just before, and the reload makes the page ask for it
  // again.
  await page.reload();
  await write(page, "open my vault");
  await expect(page.getByRole("log").getByText(/capability catalog could not be verified/)).toBeVisible();
  // The message was not carried out, so its words have to be back in the composer for another try.
  await expect(field).toHaveValue("open my vault");
  // Restores the real catalog, so that the next failure can only come from the receipt.
  await page.unroute("**/api/ai/capabilities");

  // Claims success but names no operation, so the page can't match it to the action and must not
  // report a mandate.
  await page.route("**/api/ai/capabilities/proposals", (route) => route.fulfill({ json: { status: "succeeded" } }));
  await write(page, "Find me a villa on the Palm");
  await expect(
    page.getByRole("log").getByText("The server operation receipt did not match this action."),
  ).toBeVisible();
  await expect(field).toHaveValue("Find me a villa on the Palm");

  // Each field has a type that a card wouldn't have: a number as its type, a list as its data,
  // null among its actions. Reading it carelessly would throw.
  const broken = { card_type: 7, data: [1], actions: [null, {}, 3], missing_fields: "all", title: { a: 1 } };
  // The second event is broken one level higher, with a number in place of the whole directive.
  const events = [{ ui_directive: { type: "inline_card", inline_card: broken } }, { ui_directive: 5 }];
  await desk("/concierge/next", { text: "The conversation goes on.", events });
  await write(page, "Good morning");
  await expect(page.getByRole("log").getByText("The conversation goes on.")).toBeVisible();
  // Restoring the conversation is a second chance to stumble over the same broken events.
  await page.reload();
  await expect(page.getByRole("log").getByText("The conversation goes on.")).toBeVisible();
});

test("a mandate goes on between the conversation and the workspace, lives its life there, and every reload shows the same", async ({
  page,
}) => {
  const workspace = page.getByTestId("client-mandate-workspace");
  const row = (id: string) => workspace.getByTestId(`mandate-row-${id}`);
  const press = (name: string) => workspace.getByRole("button", { name, exact: true }).click();
  // Goes through the newest card's own button, so the workspace opens on the draft of that card.
  const openWorkspace = async () => {
    await mandateCard(page)
      .getByRole("button", { name: /^Open Mandate Panel/ })
      .click();
    await expect(workspace.getByText("Purchase Mandate Workspace")).toBeVisible();
  };

  await openConversation(page);
  await write(page, "Show me villas in JVC for 400k");
  await openWorkspace();
  await expect(workspace.getByLabel("Budget · Maximum *")).toHaveValue("400,000");
  await workspace.getByLabel("Budget · Maximum *").fill("4500000");
  // Card and workspace show one draft: 4500000 typed in the panel appears as 4,500,000 in the
  // conversation, and the timeline below travels the other way.
  await expect(mandateCard(page).getByLabel("Budget Max (AED) *")).toHaveValue("4,500,000");
  await mandateCard(page).getByLabel("Handover Timeline").fill("By spring");
  await expect(workspace.getByLabel("Handover / Completion Timeline")).toHaveValue("By spring");
  await press("Save as Draft");
  await expect(workspace.getByText("Draft saved as CM-1007")).toBeVisible();
  // Typed after the draft was saved, so the reload has to keep a change that the House hasn't been
  // given.
  await workspace.getByLabel("Payment Plan Preference").fill("60/40");

  await page.reload();
  await expect(mandateCard(page).getByLabel("Budget Max (AED) *")).toHaveValue("4,500,000");
  await openWorkspace();
  await expect(workspace.getByText("Draft saved as CM-1007")).toBeVisible();
  await expect(workspace.getByLabel("Payment Plan Preference")).toHaveValue("60/40");

  // The second one, begun after a reload, doesn't touch the first.
  await press("+ New Mandate");
  await expect(workspace.getByLabel("Budget · Maximum *")).toHaveValue("");
  await workspace.getByLabel("Budget · Maximum *").fill("9 million");
  // The answer to the submission is lost, but one press must still end with CM-1008 and no further
  // record.
  await desk("/refuse-next", { path: "/client/requirements", method: "POST", after_work: true, break_off: true });
  await press("Confirm & Submit Purchase Mandate");
  await expect(workspace.getByText("Purchase Mandate Active · CM-1008")).toBeVisible();
  await expect(row("CM-1008")).toContainText("up to AED 9,000,000");
  // The first mandate keeps its own 4,500,000 beside the second one's 9,000,000.
  await expect(row("CM-1007")).toContainText("Jumeirah Village Circle · up to AED 4,500,000 · completion By spring");

  await row("CM-1007").getByRole("button", { name: "Activate" }).click();
  await expect(row("CM-1007")).toContainText("ACTIVE");
  await row("CM-1007")
    .getByRole("button", { name: /View.dossier/ })
    .click();
  await press("Edit Criteria & Terms");
  // Looked up inside the detail view, because the workspace has a budget field of its own.
  await page.getByTestId("client-mandate-detail-view").getByLabel("Budget · Maximum").fill("5000000");
  await press("Save Mandate Updates");
  await expect(workspace.getByText("Up to AED 5,000,000", { exact: true })).toBeVisible();
  await press("Pause Mandate");
  // Pausing and withdrawing take two presses each, and nothing changes before the second.
  await press("Confirm Pause");
  await expect(workspace.getByRole("button", { name: "Resume / Activate" })).toBeVisible();
  await press("Withdraw Mandate");
  await press("Confirm Withdraw");
  // A withdrawn mandate can no longer be edited, so the button has to disappear.
  await expect(workspace.getByRole("button", { name: "Edit Criteria & Terms" })).toBeHidden();
  await press("Back to My Requirements");
  await expect(row("CM-1007")).toContainText("WITHDRAWN");

  // The way back to the list is a step in the browser's history, too, and may end a reload that comes with it.
  await expect(() => page.reload({ timeout: 20_000 })).toPass();
  await write(page, "show my mandates");
  await page.getByRole("button", { name: "File a requirement →" }).click();
  await expect(row("CM-1007")).toContainText("WITHDRAWN");
  // The last edit outlives both the withdrawal and the reload: 5,000,000 and not the 4,500,000 it
  // was first saved with.
  await expect(row("CM-1007")).toContainText("up to AED 5,000,000");
  await expect(row("CM-1008")).toContainText("ACTIVE");
});
