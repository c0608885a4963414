/*
 * Plays both sides of the private office: the member acts in the browser, and desk() takes the
 * House's steps on its server. In the first two tests the sides take turns, and a step depends on
 * the one before it, such as a quotation on an accepted project, so their order can't be changed.
 * The third test gives two projects the same title and checks by their budgets that each
 * conversation still writes to its own. The office is switched on before the member enters.
 */
import { choose, desk, enterWithCode, expect, expectTerminal, signOut, test } from "./house";

test("a first sentence becomes a blueprint, a quotation and a project in motion", async ({ page }) => {
  test.slow();
  await desk("/private-office", { on: true });
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await choose(page, "Private Office");
  // Tabs are found by pattern because a label can carry more than its name, such as a count and a
  // note that an answer is awaited.
  const tab = (name: RegExp) => page.getByRole("tab", { name });
  const say = async (words: string) => {
    await page.getByPlaceholder(/^Describe your mandate/).fill(words);
    await page.keyboard.press("Enter");
  };

  // The wheel goes on to what stands below the conversation.
  await page.getByRole("log").hover();
  await page.mouse.wheel(0, 2000);
  // Being visible isn't enough here, as an element below the fold counts as visible too. It must
  // have been scrolled into view, though the pointer was over the conversation.
  await expect(page.getByText("No opportunities are open right now.")).toBeInViewport();

  await say("We need an ERP for three clinics");
  await page.getByRole("radio", { name: "Next year" }).check();
  await page.getByRole("checkbox", { name: "Our own people" }).check();
  await page.getByRole("button", { name: "CONTINUE" }).click();
  const paper = page.getByRole("article");
  await expect(paper.getByRole("heading", { name: "ERP for three clinics" })).toBeVisible();
  await say("About AED 2 million");
  await page.getByRole("button", { name: "CONFIRM & GENERATE BLUEPRINT" }).click();
  await expect(paper).toContainText("BLUEPRINT · READY FOR REVIEW");
  await paper.getByRole("button", { name: "SUBMIT TO THE HOUSE" }).click();
  // Nobody has pressed this tab: submitting must lead there by itself.
  await expect(tab(/^IN MOTION/)).toHaveAttribute("aria-selected", "true");
  const project = page.getByRole("listitem").filter({ hasText: "ERP for three clinics" });
  await expect(project).toContainText("SUBMITTED");

  const { projects } = await desk<{ projects: { id: string }[] }>("/projects");
  // The project's id is read from the House. Taking the first entry holds as long as this test's
  // project is the first in the list.
  const id = projects[0]?.id;
  await desk(`/projects/${id}/propose`, {
    body: "We would begin with the clinic in Deira.",
    scope: "One clinic first",
  });
  // The label is matched from end to end, so exactly one open proposal has to be counted. It
  // appears without a reload after the House's step.
  await tab(/^FROM THE HOUSE 1 , awaits your answer$/).click();
  await page.getByRole("button", { name: "ACCEPT", exact: true }).click();
  await expect(page.getByRole("listitem").first()).toContainText("ACCEPTED");
  await tab(/^BUILD A PROJECT/).click();
  // The accepted scope must have found its way into the blueprint itself, not just into the list
  // of proposals.
  await expect(paper).toContainText("One clinic first");

  // The House takes the project on before it quotes a price, and the member can accept the quote
  // only after that.
  await desk(`/projects/${id}/accept`, {});
  await desk(`/projects/${id}/quote`, { price: 1_900_000 });
  await tab(/^QUOTES/).click();
  await page.getByRole("button", { name: "ACCEPT QUOTE" }).click();
  await page.getByRole("button", { name: "I PAID BY TRANSFER" }).click();
  await expect(page.getByText("AWAITING VERIFICATION")).toBeVisible();
  await desk(`/projects/${id}/complete_milestone`, {});
  // The House has completed a milestone meanwhile, and the page must show the button for a
  // transfer without being reloaded.
  await expect(page.getByRole("button", { name: "I PAID BY TRANSFER" })).toBeVisible();
  await tab(/^IN MOTION/).click();
  await expect(project).toContainText(/Agree the requirements · DONE/);
});

test("an investment's papers can be read once the House has opened its data room", async ({ page }) => {
  await desk("/private-office", { on: true });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await page.getByRole("button", { name: "OPPORTUNITIES", exact: true }).click();
  // Buttons and fields below are looked up inside this one entry, so another opportunity with the
  // same buttons can't be pressed by mistake.
  const stores = page.getByRole("listitem").filter({ hasText: "Cold stores at the port" });
  await stores.getByRole("button", { name: "REQUEST DOSSIER ACCESS" }).click();
  await expect(stores).toContainText("REQUESTED");
  const { opportunities } = await desk<{ opportunities: { id: string; title: string }[] }>("/opportunities");
  // The data room is opened by id, which is found by the title the member sees.
  const asked = opportunities.find(({ title }) => title === "Cold stores at the port");
  await desk(`/opportunities/${asked?.id}/open_data_room`, {});
  await stores.getByRole("button", { name: "Information memorandum · OPEN" }).click();
  const viewer = page.getByRole("dialog", { name: "Document" });
  await expect(viewer).toContainText("Data room · Cold stores at the port");
  // The viewer can hold more than one button of this name, and a click needs a single match.
  await viewer.getByRole("button", { name: "Close", exact: true }).last().click();
  await stores.getByRole("textbox").fill("AED 2 million");
  await stores.getByRole("button", { name: "SUBMIT EOI" }).click();
  await expect(stores).toContainText("The House has your expression of interest.");
});

test("each conversation goes on with its own project the next day, whatever either is called by then", async ({
  page,
}) => {
  test.slow();
  await desk("/private-office", { on: true });
  const box = page.getByRole("textbox", { name: "Message" });
  // The exact flag counts for plain strings; Playwright ignores it where a pattern is given.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  // Returns once the answer is in the log and the Stop button is gone, so that the next message or
  // click doesn't fall into a running reply.
  const say = async (words: string, answer: string) => {
    await box.fill(words);
    await page.keyboard.press("Enter");
    await expect(page.getByRole("log")).toContainText(answer);
    await expect(button("Stop")).toBeHidden();
  };
  // A plain string matches any part of a text. The beginning of a title is therefore enough, also
  // where the tab shows it shortened.
  const tab = (title: string) => page.getByLabel("Open Chats & Blueprints").getByText(title).first();
  const enter = async () => {
    await enterWithCode(page, "ZQ-DANIEL-CREEK");
    await expectTerminal(page, "Daniel Okafor");
    await button("PRIVATE OFFICE").click();
  };
  const budget = button(/^Target Budget Envelope:/);

  await enter();
  // Both projects end up with the same title, so only the budget can tell them apart: 100,000 for
  // the flats and 200,000 for the clinic.
  for (const [wish, cost] of [
    ["Set up a holding for my flats", "AED 100,000"],
    ["Set up a holding for my clinic", "AED 200,000"],
  ] as const) {
    await button("+ NEW CHAT").first().click();
    await say(wish, wish);
    await say("Next year", "What may it cost?");
    await say(cost, cost);
    await button(/^RESUME SAVED BLUEPRINT/).click();
    await button(/^Title: /).click();
    // Selects the old title, so that typing replaces it instead of adding to it.
    await page.keyboard.press("ControlOrMeta+A");
    await page.keyboard.type("DIFC holding");
    await page.keyboard.press("Enter");
    // Leaving before the new title is saved could lose it, and then the two would no longer share
    // a name.
    await expect(page.getByText("Saved ✓")).toBeVisible();
  }
  await signOut(page);
  await expect(button("Enter")).toBeVisible();

  await enter();
  await tab("Set up a holding for my clin").click();
  await say("Make the budget AED 250,000", "AED 250,000");
  await page.getByRole("button", { name: /HISTORY/ }).click();
  await page.getByRole("complementary").getByRole("button", { name: "Set up a holding for my flats" }).click();
  await button(/^RESUME SAVED BLUEPRINT/).click();
  // The clinic has just gone from 200,000 to 250,000. The flats still standing at 100,000 shows
  // that the change didn't reach the project of the same name.
  await expect(budget).toHaveText("AED 100,000");
  await say("Make the budget AED 150,000", "AED 150,000");
  await expect(budget).toHaveText("AED 150,000");
  await tab("Set up a holding for my clin").click();
  // The other way round: the flats are at 150,000 now, and the clinic keeps its 250,000.
  await expect(budget).toHaveText("AED 250,000");
  await choose(page, "Private Office");
  await page.getByRole("tab", { name: /^MY PROJECTS/ }).click();
  // Two and no more: resuming and changing the budgets has neither merged the projects nor made a
  // third.
  await expect(page.getByRole("listitem").filter({ hasText: "DIFC holding" })).toHaveCount(2);
});
