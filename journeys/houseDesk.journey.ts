/*
 * Plays an officer at the House's own desk: group messages, business mail, plots of land, members'
 * projects and an item that is brought to settlement. Most of the work goes through the keyboard,
 * so the tests also depend on where the focus lands. Where a member has to see or answer the
 * result, a second browser context opens the terminal while the officer's page stays as it is.
 * Changes made there are then expected on the other side.
 */
import type { Page } from "@playwright/test";
import { strToU8, zipSync } from "fflate";
import { choose, enterWithCode, expect, expectTerminal, expireSession, test } from "./house";

/**
 * Signs in as the officer, whose code leads to another address than a member's. `view` serves
 * twice, as the menu entry and as the name of the main region, so both must read the same.
 */
async function openDesk(page: Page, view: string): Promise<void> {
  await enterWithCode(page, "ZQ-NADIA-DESK");
  await expect(page).toHaveURL("http://localhost:5173/");
  await choose(page, view);
  await expect(page.getByRole("main", { name: view })).toBeVisible();
}

/**
 * The chat, the project's amendment and the item's message share this name. Filling it needs
 * exactly one such field on the page, so a view that shows two at once would make the locator
 * fail.
 */
const fieldOf = (page: Page) => page.getByRole("textbox", { name: "Message" });

test("the House's desk brings members together in a group, which one of them leaves", async ({ page, browser }) => {
  await openDesk(page, "Member Messages");
  await page.getByTestId("new-group-chat").click();
  await page.getByTestId("group-create-title").fill("Creek handover");
  const people = page.getByTestId("group-create-modal").getByRole("button");
  // The name and the office together pick out one button; a click on a locator with several
  // matches would fail.
  await people.filter({ hasText: /Layla Haddad.*Haddad Family Office/ }).click();
  await people.filter({ hasText: "Daniel Okafor" }).first().click();
  await page.getByTestId("group-create-submit").click();
  await expect(page.getByRole("heading", { name: "Creek handover" })).toBeVisible();
  await fieldOf(page).fill("The keys are here.");
  await page.keyboard.press("Enter");

  const layla = await (await browser.newContext()).newPage();
  await enterWithCode(layla, "ZQ-LAYLA-FAMILY");
  await expectTerminal(layla, "Layla Haddad");
  await choose(layla, "Messages & Email");
  const conversations = layla.getByRole("navigation", { name: "Conversations" });
  await conversations.getByText("Creek handover").click();
  await expect(layla.getByRole("log")).toContainText("The keys are here.");
  await layla.getByRole("button", { name: "Details — media, files, links" }).click();
  await layla.getByTestId("group-leave-btn").click();
  await expect(conversations.getByText("Creek handover")).toHaveCount(0);
  // The officer's page has not been touched since the message was sent, so the notice must arrive
  // by itself. With Layla gone, Daniel is the one left to write to, and the placeholder names him
  // alone.
  await expect(page.getByRole("log")).toContainText("Layla Haddad left the group.");
  await expect(fieldOf(page)).toHaveAttribute("placeholder", "Message Daniel Okafor…");
});

test("business mail is found, passed on with its file, and filed by keyboard", async ({ page }) => {
  await openDesk(page, "Business inbox");
  await page.getByLabel("Search this mailbox").fill("weekend");
  await page.keyboard.press("Enter");
  // The locator is resolved at each use, so the same `rows` stand for the search result, then the
  // Archive, then the Sent folder.
  const rows = page.getByTestId("business-inbox-list").getByRole("listitem");
  // Given a list, the check wants exactly as many rows as it has patterns: one here.
  await expect(rows).toHaveText([/Viewings this weekend/]);
  await rows.getByRole("button").press("Enter");

  await page.getByRole("button", { name: "FORWARD" }).press("Enter");
  // These keys go to whatever has the focus. The address arrives only if the forward form has put
  // the cursor into its recipient field.
  await page.keyboard.type("ana@x.example");
  const chosen = { name: "plan.txt", mimeType: "text/plain", buffer: Buffer.from("ground floor") };
  await page.getByLabel("ATTACH FILES").first().setInputFiles(chosen);
  await page.getByRole("button", { name: "SEND", exact: true }).press("Enter");
  await expect(page.getByTestId("business-compose-status")).toHaveText("Sent.");
  await page.getByRole("button", { name: "CLOSE" }).press("Enter");

  await page.getByRole("button", { name: "MOVE TO…" }).press("Enter");
  // The arrow key counts from the focused entry, so the menu must have the focus first. One step
  // down chooses the second entry, which the look into the Archive below confirms.
  await expect(page.getByRole("menuitem").first()).toBeFocused();
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Moved.")).toBeVisible();
  // The search for "weekend" still stands, and the moved mail was its one result.
  await expect(page.getByText("NOTHING MATCHES")).toBeVisible();

  const folders = page.getByRole("navigation", { name: "Folders" });
  await folders.getByRole("button", { name: "Archive" }).click();
  await expect(rows).toHaveText([/Viewings this weekend/]);
  await folders.getByRole("button", { name: "Sent" }).click();
  await rows.filter({ hasText: "Fwd: Viewings this weekend" }).click();
  // The forwarded mail keeps the file it came with and adds the chosen one, in that order.
  await expect(page.getByTestId("business-inbox-attachments")).toContainText(/viewings\.csv.*plan\.txt/);
});

test("a plot is registered with the papers of an archive, and its assessment read", async ({ page }) => {
  await openDesk(page, "Development land");
  await page.getByRole("button", { name: "Register a plot" }).press("Enter");
  for (const [label, text] of [
    ["Community / Master Plan *", "Business Bay"],
    ["Plot Number *", "BB-A-042"],
    ["Plot Area (SQFT) *", "45000"],
    ["Permitted Buildable GFA (SQFT) *", "180000"],
    ["Land Asking Price (AED) *", "85000000"],
  ] as const) {
    await page.getByLabel(label).fill(text);
  }
  // The archive is built in memory, so the test needs no file on disk. Its file names matter: the
  // page is expected to unpack it and to propose the kind of paper, "affection plan.txt" becoming
  // `affection_plan`.
  const archive = zipSync({ "title deed.txt": strToU8("Deed"), "affection plan.txt": strToU8("Plan") });
  const chosen = { name: "plot.zip", mimeType: "application/zip", buffer: Buffer.from(archive) };
  await page.getByLabel(/^Drag & Drop/).setInputFiles(chosen);
  await expect(page.getByLabel("What affection plan.txt is")).toHaveValue("affection_plan");
  await page.getByRole("button", { name: "RUN GROUNDED FEASIBILITY PREVIEW" }).press("Enter");
  await expect(page.getByText("VERIFIED PLANNING ENTITLEMENT")).toBeVisible();
  await page.getByRole("tab", { name: "EPISTEMIC AUDIT" }).click();
  await expect(page.getByText("VERIFIED FACTS (2)")).toBeVisible();
  await page.getByRole("button", { name: "SUBMIT TO ZORV QENT DESK FOR APPROVAL" }).press("Enter");
  // The exact number holds because the House begins anew before each test; a plot registered
  // earlier in this test could shift it.
  await expect(page.getByText(/submitted to Zorv Qent Desk.*\(LO-1001\)/)).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toHaveCount(0);
});

test("a member's project is amended and priced, and becomes what the member accepts", async ({ page, browser }) => {
  await openDesk(page, "Private Office projects");
  const project = page.getByRole("listitem").filter({ hasText: "Holding company in Abu Dhabi" });
  await project.getByRole("button", { name: "AMEND" }).press("Enter");
  await fieldOf(page).fill("Change the timeline to ten weeks");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("button", { name: "Timeline: ten weeks" })).toBeVisible();
  // The focus must be back in the field after a change is noted, so that the officer can type the
  // next one.
  await expect(fieldOf(page)).toBeFocused();
  await page.getByRole("button", { name: "SEND AS PROPOSED CHANGES" }).press("Enter");
  await expect(page.getByText(/^The proposal for .* is with Layla Haddad\.$/)).toBeVisible();

  await project.getByRole("button", { name: "PRICE" }).press("Enter");
  await page.getByLabel("Description of line 1").fill("Founding and licence");
  await page.getByLabel("Amount of line 1").fill("150000");
  await page.getByRole("button", { name: "SEND TO CLIENT" }).press("Enter");
  await expect(page.getByText(/^The quotation for .* is with Layla Haddad\.$/)).toBeVisible();

  const layla = await (await browser.newContext()).newPage();
  await enterWithCode(layla, "ZQ-LAYLA-FAMILY");
  // `choose` waits for the menu button by itself, so no separate check of the terminal is needed
  // first.
  await choose(layla, "Private Office");
  await layla.getByRole("tab", { name: "FROM THE HOUSE" }).click();
  const proposal = layla.getByRole("listitem").filter({ hasText: "Revised project blueprint for your approval." });
  await proposal.getByRole("button", { name: "ACCEPT" }).click();
  await expect(proposal.getByText("ACCEPTED")).toBeVisible();
  await layla.getByRole("tab", { name: "QUOTES & PAYMENTS" }).click();
  const quotation = layla.getByRole("article").filter({ hasText: "Holding company in Abu Dhabi — quote" });
  await quotation.getByRole("button", { name: "ACCEPT QUOTE" }).click();
  await expect(quotation.getByRole("button", { name: "I PAID BY TRANSFER" })).toBeVisible();
  await layla.getByRole("tab", { name: "MY PROJECTS" }).click();
  await layla.getByRole("button", { name: /^Holding company in Abu Dhabi/ }).click();
  // The new timeline is looked for under her own projects after she has accepted, which shows that
  // the proposal has become part of the project.
  await expect(layla.getByText("ten weeks")).toBeVisible();
});

test("an item goes from supply to its settlement, while its officer answers a member and signs in again", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-NADIA-DESK");
  const sections = page.getByRole("tablist", { name: "The Desk" });
  // Section names are matched by their beginning, so a tab may carry more text behind its name.
  const show = (section: string) => sections.getByRole("tab", { name: new RegExp(`^${section}`) }).click();

  await show("INTEL");
  await page.getByLabel("Description").fill("12 units at Marsa Gate launch, 11 under list");
  await page.getByRole("button", { name: "Generate with the House" }).press("Enter");
  await expect(page.getByLabel("Asset / allocation title")).toHaveValue("12 units at Marsa Gate launch");
  await page.getByRole("button", { name: "Feed into Intel" }).press("Enter");
  const item = page.getByRole("region", { name: "12 units at Marsa Gate launch" });
  await item.getByRole("button", { name: "Push to S. Lindqvist" }).press("Enter");
  await item.getByRole("button", { name: "Record their request" }).press("Enter");
  // This text is left unsent on purpose of the check further down: it must outlast the visit to
  // another conversation, the other sections and a new sign-in.
  await fieldOf(page).fill("The figure follows today.");

  await choose(page, "Member Messages");
  await page.getByRole("navigation", { name: "Conversations" }).getByText("Layla Haddad").click();
  await fieldOf(page).fill("Thursday suits us.");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("log")).toContainText("Thursday suits us.");
  // The way back is the browser's own history, so Member Messages must have left an entry there.
  await page.goBack();

  await show("NEGOTIATION");
  await page.getByRole("button", { name: /12 units at Marsa/ }).click();
  await page.getByLabel("Offer amount · AED").fill("500000");
  await page.keyboard.press("Enter");
  // An offer of 500,000 is answered with 522,500, which is 4.5% more. Locking the terms at the
  // last position makes this the cost in the margin below.
  await expect(page.getByText("AED 522,500")).toBeVisible();
  await page.getByRole("button", { name: "Lock terms at last position" }).press("Enter");

  await show("QUOTE DESK");
  await page.getByRole("button", { name: /12 units at Marsa/ }).click();
  await page.getByLabel("Allocation (launch price)").fill("560000");
  // The session ends with the allocation typed but not yet issued. After the code is entered
  // again, the dialog must go and the figure still be there, or the quotation and the margin below
  // would come out wrong.
  await expireSession(page);
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-NADIA-DESK");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await page.getByRole("button", { name: "Confirm & issue to client" }).press("Enter");

  await show("MESSAGES");
  await page.getByRole("button", { name: /12 units at Marsa/ }).click();
  await expect(fieldOf(page)).toHaveValue("The figure follows today.");
  await page.getByRole("button", { name: "Record their instruction" }).press("Enter");
  // `keyboard.down` acts on the focused element, so the button gets the focus first. The key stays
  // down until the dialog has closed, since a normal press would let go at once and not count as
  // holding.
  await page.getByRole("button", { name: "Press & hold to instruct" }).focus();
  await page.keyboard.down("Enter");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await page.keyboard.up("Enter");

  await show("GATES");
  for (const gate of ["KYC / MLRO sign-off", "SPA reviewed", "Funds to developer escrow", "Oqood registered"]) {
    await page.getByRole("button", { name: `Clear gate: ${gate}` }).press("Enter");
  }
  await show("ANALYTICS");
  const margin = page.getByRole("region", { name: /12 units at Marsa/ });
  // 560,000 plus 37,200 gives the 597,200 charged. 560,000 less the locked 522,500 leaves 37,500,
  // and 37,500 / 597,200 is 6.3% after rounding.
  await expect(margin).toContainText(/6\.3% MARGIN.*AED 597,200.*AED 522,500.*AED 37,200.*AED 37,500/);
  await show("LEDGER");
  // Clearing the four gates must settle the item once: a second entry in the ledger fails as much
  // as none.
  await expect(page.getByRole("listitem").filter({ hasText: /deal\.settled.*12 units at Marsa/ })).toHaveCount(1);
});
