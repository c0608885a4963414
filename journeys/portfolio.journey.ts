/*
 * Drives a member's property book in the browser and reads its figures back from the page. Homes
 * come in from settled deals and from a CSV file, and leases are recorded either in a home's
 * dossier or by confirming what the concierge proposes in the conversation. Each test starts from
 * the sign-in in beforeEach. The first two look at a change in the open page and then again after
 * a reload, so a figure that was merely drawn on screen isn't enough.
 */
import type { Page } from "@playwright/test";
import { choose, enterWithCode, expect, expectTerminal, test } from "./house";

/**
 * The quoted title holds a comma, so an import that splits on bare commas would shift that row's
 * columns. The two valuations add up to 2,000,000 + 3,000,000 = 5,000,000, by which the total must
 * grow. The second home has debt but no rent, which the LTV and the later lease build on.
 */
const NEW_HOMES = `title,project_name,area,unit_number,category,size_sqft,bedrooms,acquisition_price_aed,current_valuation_aed,annual_rent_aed,debt_outstanding_aed,spv_entity
"Harbour, north",Harbour Gate,Dubai Creek Harbour,701,completed,1100,2,2000000,2000000,120000,0,
Harbour south,Harbour Gate,Dubai Creek Harbour,702,completed,1100,2,3000000,3000000,0,500000,`;

test.beforeEach(async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
});

test("a member takes settled homes into their book and a file of others, lets one, and every figure follows, also after a reload", async ({
  page,
}) => {
  await choose(page, "Real Estate Intelligence & Management");
  const book = page.getByRole("region", { name: "Real Estate Intelligence & Management" });
  // Takes the first text that is nothing but an amount, so the portfolio's total has to come
  // before other bare amounts in the book. Stripping the non-digits turns "AED 5,000,000" into
  // 5000000.
  const total = async () => {
    const text = await book
      .getByText(/^AED [\d,]+$/)
      .first()
      .textContent();
    return Number(text?.replace(/\D/g, ""));
  };
  await expect(book.getByText("TOTAL PORTFOLIO VALUATION")).toBeVisible();
  await expect.poll(total).toBeGreaterThan(0);

  const promote = book.getByRole("button", { name: "Promote to Managed Portfolio →" });
  const dossier = page.getByRole("dialog");
  // The numbers are the deals left after each promotion. At 0 the sentence isn't looked for; the
  // button's absence after the loop is the check instead.
  for (const left of [1, 0]) {
    await promote.click();
    await dossier.getByRole("tab", { name: "Tenancy & RERA 43" }).waitFor();
    await dossier.getByRole("button", { name: "Close" }).click();
    if (left) await expect(book).toContainText(`You have ${left} settled Deal Room(s).`);
  }
  await expect(promote).toHaveCount(0);

  // Read after both promotions, so that the difference later on is the import's alone.
  const before = await total();
  await book.getByRole("button", { name: "Import CSV" }).click();
  // A byte order mark and CRLF line ends are what spreadsheet programs often write. A reader that
  // kept the mark would not recognise the first column as "title".
  const file = {
    name: "homes.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(`\uFEFF${NEW_HOMES.replaceAll("\n", "\r\n")}`),
  };
  await dossier.locator('input[type="file"]').setInputFiles(file);
  await dossier.getByRole("button", { name: "Execute CSV Import" }).click();
  await expect(dossier).toContainText("Successfully processed CSV import!");
  await dossier.getByRole("button", { name: "Close & View Asset Book" }).click();
  await expect.poll(total).toBe(before + 5_000_000);

  // Written in lower case on purpose of the check: the title has a capital, so the search must
  // ignore case.
  await book.getByLabel("Search assets").fill("harbour south");
  const home = book.getByRole("article", { name: "Harbour south" });
  // Debt over valuation: 500,000 / 3,000,000 = 16.7%.
  await expect(home).toContainText("LTV 16.7%");
  await home.getByRole("button", { name: "Open Dossier →" }).click();
  await dossier.getByRole("tab", { name: "Tenancy & RERA 43" }).click();
  await dossier.getByRole("button", { name: "+ Record / Renew Lease" }).click();
  await dossier.getByLabel("Tenant Full Name / Entity").fill("Quayside Design Studio");
  await dossier.getByLabel("Annual Rent (AED)").fill("150000");
  await dossier.getByRole("button", { name: "Save Lease" }).click();
  await expect(dossier).toContainText("Ejari Tenancy lease recorded successfully.");
  await dossier.getByRole("button", { name: "Close" }).click();
  // The new rent over the valuation: 150,000 / 3,000,000 = 5.0%. The card has to follow without a
  // reload.
  await expect(home).toContainText("5.0%");

  // The browser is on its way back over the closed dossier, which would end the reload.
  await expect.poll(() => page.evaluate(() => history.state.terminalSteps)).toBe(0);
  await page.reload();
  await choose(page, "Real Estate Intelligence & Management");
  await book.getByRole("tab", { name: "Tenancy & Cashflows" }).click();
  await expect(book.getByRole("row", { name: /Harbour south/ })).toContainText("AED 150,000");
  // A lease changes the rent and not the valuation, so the total stays where the import left it.
  await expect.poll(total).toBe(before + 5_000_000);
});

async function say(page: Page, words: string): Promise<void> {
  // fill() leaves the focus in the field, which is why the Enter that follows needs no target of
  // its own.
  await page.getByRole("main").getByRole("textbox", { name: "Message" }).fill(words);
  await page.keyboard.press("Enter");
}

test("what falls due leads into the book, which follows a lease that is confirmed beside it, once", async ({
  page,
}) => {
  await say(page, "What falls due in the next 90 days?");
  const intoBook = page.getByRole("button", { name: "Open Tenancy & Cashflows →" });
  await intoBook.click();
  await expect(page.getByRole("tab", { name: "Tenancy & Cashflows" })).toHaveAttribute("aria-selected", "true");
  await page.getByRole("button", { name: "DOCK WITH CONCIERGE" }).click();
  // Looked up inside the docked panel, so the row that must change is the one standing beside the
  // conversation.
  const lease = page.getByRole("complementary", { name: "Panel" }).getByRole("row", { name: /Opera Court 2406/ });
  await expect(lease).toContainText("AED 215,000");

  await say(page, "Renew the lease of Opera Court 2406 at AED 230,000");
  const card = page.getByRole("article", { name: /Record a lease of Opera Court 2406/ });
  await card.getByRole("button", { name: "Confirm Operation" }).click();
  await expect(card).toContainText("Operation executed");
  await expect(lease).toContainText("AED 230,000");
  // In full size the conversation is hidden. Docking again must bring the card back as confirmed,
  // not as a proposal that could be confirmed a second time.
  await page.getByRole("button", { name: "FULL WORKSPACE" }).click();
  await expect(card).toBeHidden();
  await page.getByRole("button", { name: "DOCK WITH CONCIERGE" }).click();
  await expect(card).toContainText("CONFIRMED");

  await say(page, "Renew the lease of Opera Court 2406 at AED 225,000");
  // The wait is set up before the press, or a quick reply would be missed. It is awaited before
  // the reload, which could otherwise cut off the request that records the confirmation.
  const isKept = page.waitForResponse((reply) => /"status":"confirmed"/.test(reply.request().postData() ?? ""));
  // Two cards match by now, and a click on a locator with two matches fails; the newer one is the
  // last.
  await card.last().getByRole("button", { name: "Confirm Operation" }).click();
  await expect(lease).toContainText("AED 225,000");
  await isKept;

  // The conversation comes back with what has become of its proposals.
  await page.reload();
  // A list of two texts asks for exactly two cards, so a proposal that is lost or doubled fails
  // here.
  await expect(card).toContainText(["Operation executed", "Operation executed"]);
  await intoBook.click();
  await expect(page.getByRole("row", { name: /Opera Court 2406/ })).toHaveText(/AED 225,000/);
});

test("a question from the book in full size goes into the conversation", async ({ page }) => {
  await choose(page, "Real Estate Intelligence & Management");
  await page.getByRole("button", { name: "FULL WORKSPACE" }).click();
  await page.getByRole("button", { name: "Ask Concierge" }).click();
  const composer = page.getByRole("main").getByRole("textbox", { name: "Message" });
  await expect(composer).toHaveValue(/^Summarize my Real Estate Intelligence portfolio/);
  // The Enter below goes to whatever has the focus, so the question must have brought the focus
  // along with its text.
  await expect(composer).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page.getByRole("log")).toContainText("Summarize my Real Estate Intelligence portfolio");
});
