import type { Page } from "@playwright/test";
import { desk, enterWithCode, expect, expectTerminal, test } from "./house";

// A worker would fetch past the answers that are exchanged here.
test.use({ serviceWorkers: "block" });

const PROPOSALS = "/ai/capabilities/proposals";

async function openConversation(page: Page): Promise<void> {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
}

async function write(page: Page, text: string): Promise<void> {
  // What is sent before the conversation is there, or under a reply, stays in the composer.
  await expect(page.getByRole("log")).toBeVisible();
  await expect(page.getByRole("button", { name: "Send", exact: true })).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill(text);
  await page.keyboard.press("Enter");
}

/** The panel shows the member's mandates, and this many of them. */
async function expectMandates(page: Page, count: number): Promise<void> {
  await write(page, "show my mandates");
  const panel = page.getByRole("complementary", { name: "Panel" });
  await expect(panel.getByText("MY MANDATES")).toBeVisible();
  await expect(panel.getByText(`${count} ${count === 1 ? "row" : "rows"}`)).toBeVisible();
  await expect(panel.getByRole("button", { name: /^CM-/ })).toHaveCount(count);
}

test("a member asks for a villa in one sentence, and has one mandate although the answer to Confirm was lost", async ({
  page,
}) => {
  await openConversation(page);
  await expectMandates(page, 0);
  await write(page, "open my vault");
  await expect(page.getByText("OPEN A VAULT DOCUMENT")).toBeVisible();

  await write(page, "Find me a villa on Palm Jumeirah under AED 40 million");
  const receipt = page.getByRole("region", { name: "Chat action" });
  await expect(receipt).toContainText("No business record has been created.");
  await desk("/refuse-next", { path: PROPOSALS, after_work: true, break_off: true });
  await receipt.getByRole("button", { name: "Confirm" }).click();
  await expect(receipt.getByRole("alert")).toContainText("Retry this same action");
  await receipt.getByRole("button", { name: "Confirm" }).click();
  await expect(receipt).toContainText("Recorded as CM-1001. Status: submitted.");
  await expect(page.getByRole("log")).toContainText("Recorded client mandate CM-1001. Status: submitted.");

  await expectMandates(page, 1);
  await page.reload();
  await expectMandates(page, 1);
});

test("a message that is sent while Confirm is under way doesn't take it back", async ({ page }) => {
  await openConversation(page);
  await write(page, "Find me a villa on Palm Jumeirah under AED 40 million");
  const receipt = page.getByRole("region", { name: "Chat action" });
  await expect(receipt).toBeVisible();
  await desk("/refuse-next", { path: PROPOSALS, delay_ms: 1500 });
  await receipt.getByRole("button", { name: "Confirm" }).click();
  await expect(receipt.getByRole("button", { name: "Checking…" })).toBeDisabled();
  await write(page, "open my vault");
  await expect(page.getByText("Opening Vault.")).toBeVisible();
  await expect(page.getByRole("log")).toContainText("Recorded client mandate CM-1001. Status: submitted.");
  await expectMandates(page, 1);
});

test("a wish that nothing fits ends with a card, which the member completes, confirms, and finds again", async ({
  page,
}) => {
  await openConversation(page);
  await write(page, "Show me villas in JVC for 400k");
  const card = page.getByRole("article", { name: "Property mandate" });
  await card.getByRole("textbox", { name: /^timeline/ }).fill("By spring");
  await desk("/operations/next", { status: "refused" });
  await card.getByRole("button", { name: "CONFIRM" }).click();
  await expect(card.getByRole("alert")).toContainText("Nothing was recorded.");
  await card.getByRole("button", { name: "CONFIRM" }).click();
  await expect(card.getByText("CONFIRMED · CM-1001")).toBeVisible();
  await expectMandates(page, 1);

  // What is said about homes leaves the list of mandates alone.
  await write(page, "Show me offices in Emirates Hills under 300k");
  await card.last().getByRole("button", { name: "CONFIRM" }).click();
  await expect(card.last().getByText("CONFIRMED · CM-1002")).toBeVisible();
  await expect(page.getByRole("button", { name: /^CM-/ })).toHaveCount(1);
  await expectMandates(page, 2);

  await page.reload();
  await card.first().getByRole("button", { name: "CONFIRM" }).click();
  await expect(card.first().getByText("CONFIRMED · CM-1001")).toBeVisible();
  await expectMandates(page, 2);
});

test("a catalog, a receipt or a card that can't be read costs neither the conversation nor the member's words", async ({
  page,
}) => {
  await openConversation(page);
  const field = page.getByRole("textbox", { name: "Message" });
  await page.route("**/api/ai/capabilities", (route) => route.fulfill({ json: { version: 2 } }));
  await page.reload();
  await write(page, "open my vault");
  await expect(page.getByText(/capability catalog could not be verified/)).toBeVisible();
  await expect(field).toHaveValue("open my vault");
  await page.unroute("**/api/ai/capabilities");

  await page.route("**/api/ai/capabilities/proposals", (route) => route.fulfill({ json: { status: "succeeded" } }));
  await write(page, "Find me a villa on the Palm");
  await expect(page.getByText("The server operation receipt did not match this action.")).toBeVisible();
  await expect(field).toHaveValue("Find me a villa on the Palm");

  const broken = { card_type: 7, data: [1], actions: [null, {}, 3], missing_fields: "all", title: { a: 1 } };
  const events = [{ ui_directive: { type: "inline_card", inline_card: broken } }, { ui_directive: 5 }];
  await desk("/concierge/next", { text: "The conversation goes on.", events });
  await write(page, "Good morning");
  await expect(page.getByText("The conversation goes on.")).toBeVisible();
  await page.reload();
  await expect(page.getByText("The conversation goes on.")).toBeVisible();
});
