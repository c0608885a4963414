/*
 * Drives the console's question line in a browser: a member asks from several views and confirms a
 * change, and one of the House's people changes a listing by a sentence. The helpers look at the
 * whole page, so a test with the panel open searches for the field and the log inside the panel.
 * Replies that need set words are prepared through desk before the message that draws them. A
 * change is checked in the view as well as in the thread.
 */
import type { Page } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, signInElsewhere, test } from "./house";

const line = (page: Page) => page.getByRole("textbox", { name: "Ask the House, or instruct a change" });
const thread = (page: Page) => page.getByRole("region", { name: /^House console, / }).getByRole("log");

async function ask(page: Page, words: string): Promise<void> {
  // A running reply shows this button, so the next message waits for the last reply to end. Enter
  // goes to whatever has the focus, which fill has just given to the line.
  await expect(page.getByRole("button", { name: "Stop response" })).toHaveCount(0);
  await line(page).fill(words);
  await page.keyboard.press("Enter");
}

test("a member asks about each view that they go to, stops a reply, answers a card and confirms another", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Calendar");
  await ask(page, "I am looking for a home");
  for (const option of ["Dubai Marina", "Two-bedroom apartment", "AED 3 million"]) {
    await thread(page).getByText(option, { exact: true }).click();
  }
  await page.getByRole("button", { name: "Continue" }).click();
  await expect(thread(page)).toContainText("homes of ours in Dubai Marina fit");

  await choose(page, "Signatures");
  await ask(page, "What waits for me here?");
  await expect(thread(page)).toContainText(/waits? for your signature/);
  await choose(page, "Account");
  await ask(page, "What waits for me here?");
  await expect(thread(page)).toContainText(/for your signature.*The House still needs your passport/);

  await choose(page, "Deal Rooms");
  await page
    .getByRole("main")
    .getByRole("button", { name: /Harbour Steps/ })
    .click();
  await expect(page.getByRole("article", { name: /^Transaction room/ })).toContainText("Passport");
  // The waiter is set up before the message goes out and awaited afterwards; set up later, it
  // could miss the request.
  const told = page.waitForRequest((request) => request.url().endsWith("/ai/stream"));
  await ask(page, "What waits for me here?");
  // What is on screen travels with the question, so the body must name the open room and its
  // missing passport. The s flag lets the dot cross line breaks between them.
  expect((await told).postDataJSON().context.shown).toMatch(/Harbour Steps.*Passport — not yet uploaded/s);

  // The first 20 characters are exactly "Half of this is said". The reply halts before its comma,
  // which is why STOPPED is expected directly after "said".
  await desk("/concierge/next", { text: "Half of this is said, and the rest is not", stall_after: 20 });
  await ask(page, "Tell me more");
  await expect(thread(page)).toContainText("Half of this is said");
  await page.getByRole("button", { name: "Stop response" }).click();
  await expect(thread(page)).toContainText(/Half of this is saidSTOPPED/i);
  await expect(line(page)).toHaveValue("");

  await choose(page, "Real Estate Intelligence & Management");
  await page.getByRole("button", { name: "FULL WORKSPACE" }).click();
  const due = page.getByRole("main").getByText("Structure complete, Creek Lanterns 1804");
  // Seen first, so that its absence after the confirmation shows an effect of the payment and not
  // an entry that was missing all along.
  await expect(due).toBeVisible();
  await ask(page, "I have paid the instalment for Creek Lanterns");
  await page.getByRole("button", { name: "CONFIRM", exact: true }).click();
  await expect(thread(page).getByRole("article", { name: /as paid/ })).toContainText("CONFIRMED");
  await expect(due).toHaveCount(0);

  // The view keeps its conversation, but not its words.
  const conversation = () => page.evaluate(() => sessionStorage.getItem("zorv_console_cid_CALENDAR"));
  // Session storage outlives a reload of the same tab. The id read here must be sent with the next
  // question and still be stored after it.
  const before = await conversation();
  await page.reload();
  await choose(page, "Calendar");
  const asked = page.waitForRequest((request) => request.url().endsWith("/ai/stream"));
  await ask(page, "What waits for me here?");
  expect((await asked).postDataJSON().conversation_id).toBe(before);
  expect(await conversation()).toBe(before);
});

test("a listing and a conversation open above the page, and the House is written to from there", async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Calendar");
  await ask(page, "Show me villas in Palm Jumeirah");
  const panel = page.getByRole("complementary", { name: "Panel" });
  await thread(page)
    .getByRole("button", { name: /Frond House/ })
    .first()
    .click();
  await panel
    .getByRole("button", { name: /Message The Qent/i })
    .first()
    .click();
  const field = panel.getByRole("textbox", { name: "Ask the House, or instruct a change" });
  await expect(field).toHaveValue(/^Regarding .*villa/);
  // The field opens with a sentence about the villa. The question is typed at its end, since fill
  // would replace that sentence.
  await field.press("End");
  await field.pressSequentially("What is the service charge?");
  await field.press("Enter");
  // Text of neighbouring elements is joined without a space, hence the speaker's name right after
  // the question mark.
  await expect(panel.getByRole("log")).toContainText(/service charge\?ZORV QENTThe service charge is AED/);
  await panel.getByRole("button", { name: "CLOSE", exact: true }).click();
  // The page below is where it was.
  await expect(page.getByRole("heading", { name: "Your calendar" })).toBeVisible();

  await ask(page, "Show my messages");
  await panel.getByText("Omar Rahimi").first().click();
  await panel
    .getByRole("textbox", { name: /Message/ })
    .first()
    .fill("Thursday suits me.");
  await page.keyboard.press("Enter");
  await expect(panel.getByText("Thursday suits me.").last()).toBeVisible();
});

test("one of the House's people marks a home by a sentence, once they have approved it", async ({ page }) => {
  await enterWithCode(page, "ZQ-NADIA-DESK");
  await expect(page).toHaveURL("http://localhost:5173/");
  await choose(page, "Zorv Qent Listings");
  const entry = page.getByRole("listitem").filter({ hasText: "ZQ-2101" });
  await entry.getByRole("button", { name: /^View Details/ }).click();
  const home = page.getByRole("main");
  await expect(home).toContainText("ZQ-2101");
  // Homes of the list behind it may be reserved, too.
  const inSight = { useInnerText: true };
  // Inner text leaves out what is not rendered, so a hidden list does not count here.
  await expect(home).not.toContainText(/reserved/i, inSight);
  await ask(page, "mark ZQ-2101 reserved");
  await expect(thread(page)).toContainText("Nothing has changed yet.");
  // The reply has come by now, yet the listing must stay as it was until APPROVE is pressed.
  await expect(home).not.toContainText(/reserved/i, inSight);
  await page.getByRole("button", { name: "APPROVE", exact: true }).click();
  await expect(thread(page)).toContainText("COMPLETED");
  await expect(home).toContainText(/reserved/i, inSight);
});

test("what Layla shares, Daniel finds from the line under his calendar", async ({ page }) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const token = await signInElsewhere("ZQ-LAYLA-FAMILY");
  // Layla's calls run inside Daniel's page but carry her own token. The letter is saved as
  // private, and its returned id is then shared with the first account that the search for Daniel
  // gives.
  await page.evaluate(async (layla) => {
    const headers = { Authorization: `Bearer ${layla}`, "Content-Type": "application/json" };
    const ask = async (path: string, body?: object) => {
      const method = body ? "POST" : "GET";
      return (await fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })).json();
    };
    const letter = { name: "Lighthouse", format: "txt", content: "For sale", visibility: "private" };
    const { id } = await ask("/workspace/save", letter);
    const [daniel] = await ask("/documents/share-targets?q=daniel");
    await ask(`/documents/${id}/share`, { to: [daniel.account_id], note: "Look at this" });
  }, token);
  await choose(page, "Calendar");
  await ask(page, "Open my shared files");
  // No letter is lost while the panel comes up.
  await page.keyboard.type("Whose letter is it?", { delay: 30 });
  const panel = page.getByRole("complementary", { name: "Panel" });
  await expect(panel).toContainText("Lighthouse");
  const field = panel.getByRole("textbox", { name: "Ask the House, or instruct a change" });
  // The 19 characters take over half a second at 30 ms each, while the panel comes up. The whole
  // sentence must end up in the panel's field, together with the focus.
  await expect(field).toHaveValue("Whose letter is it?");
  await expect(field).toBeFocused();
});
