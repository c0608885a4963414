/*
 * Takes a member through the listings panel beside the conversation: finding homes, viewing,
 * buying, shortlisting and filing a requirement for more. Messages go in through write, and the
 * panel and button helpers keep lookups inside the panel, apart from the same words in the log.
 * The desk helper plays the House, either acting on a record or preparing its next reply, so it
 * has to be called before the message that the reply answers.
 */
import type { Page } from "@playwright/test";
import { desk, enterWithCode, expect, expectTerminal, signOut, test } from "./house";

// The House's clock counts, wherever the member is.
test.use({ timezoneId: "America/New_York" });

const panel = (page: Page) => page.getByRole("complementary", { name: "Panel" });
/**
 * Exact, because a substring match for a short name could also find longer labels in the panel.
 */
const button = (page: Page, name: string) => panel(page).getByRole("button", { name, exact: true });

async function write(page: Page, text: string): Promise<void> {
  // Waits for the conversation before typing, so that the message isn't entered into a page that
  // is still loading.
  await expect(page.getByRole("log")).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill(text);
  await page.keyboard.press("Enter");
}

async function askForHomes(page: Page): Promise<void> {
  await write(page, "Show me two-bedroom flats in Dubai Marina");
  // The filter line shows that the panel has taken up the search, so callers may go straight to
  // its first home.
  await expect(panel(page)).toContainText("FILTERED BY LINE SEARCH · DUBAI MARINA");
}

async function findHomes(page: Page): Promise<void> {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await askForHomes(page);
}

test("a member finds a home, sees it and asks to buy it, filing a missing passport on the way", async ({ page }) => {
  await findHomes(page);
  await button(page, "View Details").first().click();
  await expect(panel(page)).toContainText("PRIMARY ACTIONS:");

  await button(page, "Book a Viewing").click();
  await page.getByLabel("Preferred time slot").selectOption("Private Evening Viewing");
  await button(page, "Confirm Viewing Request").click();
  const told = panel(page).getByText(/^Viewing request received \(/);
  await expect(told).toBeVisible();
  // The evening slot is told in the House's time although the browser is set to New York.
  await expect(panel(page)).toContainText("18:30–19:30 GST");

  // The reference is cut out of the sentence, such as VW-12 from "Viewing request received
  // (VW-12". Without a match id is undefined and the desk call below has no viewing to address.
  const [id] = /VW-\d+/.exec((await told.textContent()) ?? "") ?? [];
  // Ten o'clock at +04:00 is 06:00 UTC, or 01:00 in New York. The panel must still say 10:00.
  await desk(`/viewings/${id}/propose`, { proposed_start_at: "2030-01-05T10:00:00+04:00" });
  // Leaving the home and opening it again brings up the desk's proposal, which was made behind the
  // page's back.
  await button(page, "Back").click();
  await button(page, "View Details").first().click();
  await expect(panel(page)).toContainText("Sat, 05 Jan 2030, 10:00");
  await button(page, "Confirm Proposed Slot").click();
  await expect(panel(page)).toContainText("ACCEPTED — CONFIRMED IN CALENDAR");

  await button(page, "Buy Property").click();
  await page.getByRole("textbox", { name: "Conditions and notes" }).fill("With the furniture.");
  // Noted before the upload, so that the later "pending review" proves that the form has read the
  // papers anew.
  await expect(page.getByTestId("buy-kyc-readiness")).toContainText("Passport missing");
  await page.getByTestId("buy-open-account-kyc").click();
  await page
    .getByLabel("KYC document file")
    .setInputFiles({ name: "Passport.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.4 passport") });
  await page.getByTestId("kyc-upload-submit").click();
  await expect(page.getByText(/^Passport uploaded — pending House review/)).toBeVisible();
  await page.keyboard.press("Escape");

  // What was typed is still there, and what the form says of the papers is new.
  await expect(page.getByTestId("buy-kyc-readiness")).toContainText("Passport pending review");
  await expect(page.getByRole("textbox", { name: "Conditions and notes" })).toHaveValue("With the furniture.");
  await page.getByTestId("buy-request-submit").click();
  await expect(page.getByTestId("buy-request-confirmation")).toContainText("Pending House Acceptance");
});

// Registers one test for each way of opening a home, by mouse and by keyboard, with the way in its
// title.
for (const [way, open] of Object.entries({
  press: (page: Page) => button(page, "View Details").first().click(),
  key: (page: Page) => panel(page).locator("li [role=group]").first().press("Enter"),
})) {
  test(`a home that is opened by ${way} while the House still writes stays open`, async ({ page }) => {
    await findHomes(page);
    const isHomeOpen = () => expect(panel(page)).toContainText("PRIMARY ACTIONS:");
    // Holds the reply's request back until the home is open. The search must therefore fill the
    // panel without the stream, or askForHomes would never get as far as opening one.
    await page.route("**/ai/stream", (route) => isHomeOpen().then(() => route.continue()));
    const largest = "Which of them is the largest?";
    const found = '§PROPERTY_DOSSIER§{"areas":["Dubai Marina"],"beds_min":2}';
    // The reply carries both a search for homes, which could put the list back over the open one,
    // and a closing question.
    await desk("/concierge/next", { text: `Here they are.\n${found}\n§NEXT§{"questions":["${largest}"]}` });
    await askForHomes(page);
    await open(page);
    // The suggested question comes at the end of the reply, so the check after it sees the panel
    // once all of it has been handled.
    await expect(page.getByRole("button", { name: largest })).toBeVisible();
    await isHomeOpen();
  });
}

test("the nearest home opens where nothing fits, and leads back to a list that can be cleared", async ({ page }) => {
  await findHomes(page);
  // The card is there long before the reply has ended.
  await desk("/concierge/next", { pace_ms: 100 });
  await write(page, "any under 2 million?");
  await expect(page.getByRole("log")).toContainText("The nearest is the 2-bedroom apartment in Heron Tower");
  const opened = panel(page).getByText("PRIMARY ACTIONS:");
  await page.getByRole("log").getByRole("button", { name: "2-bedroom apartment, Heron Tower" }).click();
  await expect(opened).toBeVisible();
  await expect(page.getByRole("log").getByRole("heading", { name: /^PURCHASE MANDATE/ })).toBeVisible();
  // Asked a second time on purpose: the mandate heading has arrived in between, and it must not
  // have closed the home.
  await expect(opened).toBeVisible();
  await button(page, "Back").click();
  await write(page, "ok buy it");
  await expect(opened).toBeVisible();
  await button(page, "Back").click();
  await button(page, "CLEAR FILTERS").click();
  await expect(button(page, "View Details").first()).toBeVisible();
});

test("a shortlist and private notes outlast a reload, and go with the session", async ({ page }) => {
  await findHomes(page);
  await button(page, "Save property to shortlist").first().click();
  await button(page, "View Details").first().click();
  await button(page, "Add Notes").click();
  await page.getByRole("textbox", { name: "Personal property note" }).fill("My mother likes it.");
  await button(page, "Save Note").click();
  await expect(button(page, "Add Notes (1)")).toBeVisible();

  await page.reload();
  const kept = () => page.evaluate(() => Object.keys(localStorage).filter((key) => /listing/.test(key)).length);
  // Read once after the reload: two keys with "listing" in their names are to be there.
  expect(await kept()).toBe(2);
  await signOut(page);
  await expect(page.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
  // Storage belongs to the origin, and the manifest runs none of the app's scripts, so what is
  // counted next is what signing out has left behind.
  await page.goto("http://localhost:5190/site.webmanifest");
  expect(await kept()).toBe(0);
});

test("what the House looks for by itself is asked for once, and after it was withdrawn only with a press", async ({
  page,
}) => {
  /** The House opens its homes with the order to look for more of them. */
  const ask = async (how: (page: Page) => Promise<void>) => {
    const open_panel = { panel_id: "zqlistings", filters: { areas: ["Dubai Marina"], auto_submit: true } };
    await desk("/concierge/next", { text: "Here.", events: [{ ui_directive: { type: "open_panel", open_panel } }] });
    // The prepared reply waits for the next message, so how may sign in or reload first as long as
    // it ends by asking for homes.
    await how(page);
    await button(page, "View Details").first().click();
  };
  const askAfterReload = () => ask((page) => page.reload().then(() => askForHomes(page)));
  const filed = panel(page).getByText("✓ REQUIREMENT FILED WITH ZORV QENT DESK");
  const submit = button(page, "Submit Requirement to House Desk");

  await ask(findHomes);
  // Nobody has pressed Submit at this point: auto_submit alone has filed the requirement.
  await expect(filed).toBeVisible();
  await write(page, "open my requirements");
  const rows = page.getByTestId(/^mandate-row-CM-/).filter({ hasText: "Dubai Marina" });
  // An array of one pattern also demands exactly one row, so a requirement that was filed twice
  // fails here.
  await expect(rows).toHaveText([/ACTIVE/]);
  await rows.getByRole("button", { name: "Withdraw" }).click();
  await rows.getByRole("button", { name: "Confirm" }).click();
  await expect(rows).toHaveText([/WITHDRAWN/]);

  await askAfterReload();
  // After the withdrawal the same order from the House files nothing by itself, and the member has
  // to press.
  await submit.click();
  await expect(filed).toBeVisible();
  await askAfterReload();
  await expect(filed).toBeVisible();
  await write(page, "open my requirements");
  // Three further looks at the list have ended in one new row. The last visit showed the
  // requirement as filed without adding another.
  await expect(rows).toHaveText([/ACTIVE/, /WITHDRAWN/]);
});
