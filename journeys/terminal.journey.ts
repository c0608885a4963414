/*
 * Follows signed-in members through the terminal: leaving and returning, failed reads, focus on a
 * phone, the requests of a start, moving between desks, and the cost of styling. Tests prepare the
 * House's next answer with desk or intercept requests with page.route, then act and read the
 * result from the page. Both kinds of preparation must precede the action they are meant for. The
 * last test also reads the built stylesheets from disk, so it needs the pages to have been built.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { BUILT_PAGES } from "./buildPages";
import { choose, desk, enterWithCode, expect, expectTerminal, TERMINAL, test } from "./house";

test("a member leaves for their account in the middle of a reply, and finds everything as they left it", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const field = page.getByRole("textbox", { name: "Message" });
  // The reply is set up before the question is sent. Its text has 8 + 200 × 19 = 3808 characters,
  // and it is expected to be marked STOPPED below, so it must still be unfinished when the member
  // leaves.
  await desk("/concierge/next", { text: `Gladly. ${"And there is more. ".repeat(200)}`, stall_after: 300 });
  await field.fill("Tell me about the creek");
  await field.press("Enter");
  await expect(page.getByRole("log").getByText(/Gladly\. And there/)).toBeVisible();
  await field.fill("Half a thought");
  await choose(page, "Account");
  await expect(page.getByText("How you would like the Desk to work with you")).toBeVisible();
  await page.getByTestId("return-to-chat").click();

  const thread = page.getByRole("log");
  // A count of exactly one catches both a message that was lost and one that was added twice on
  // return.
  await expect(thread.getByText(/Gladly\. And there/)).toHaveCount(1);
  await expect(thread.getByText("Tell me about the creek")).toHaveCount(1);
  await expect(thread.getByText("STOPPED")).toBeVisible();
  await expect(field).toHaveValue("Half a thought");
  await page.reload();
  await expect(thread.getByText(/Gladly\. And there/)).toHaveCount(1);
  await expect(field).toHaveValue("Half a thought");
});

test("an account that couldn't be read is there once the member returns, with what they have typed", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // The pattern has four alternatives, one for each of the four alerts expected below. A further
  // path here would need that count to change too.
  const parts = /api\/(client\/standing|client\/kyc-documents|platform-terms\/history|member-mail\/status)/;
  await page.route(parts, (route) => route.fulfill({ status: 503 }));
  await page.reload();
  await choose(page, "Account");
  const failures = page.getByRole("region", { name: "Account", exact: true }).getByRole("alert");
  await expect(failures).toHaveCount(4);
  // This is typed while the four reads have failed, so that the later recovery can be shown to
  // leave it alone.
  await page.getByLabel("Document number").fill("N 401");

  await page.unroute(parts);
  // Stands in for the member coming back to the tab. The route is lifted first, as a new attempt
  // would otherwise get 503 again.
  await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  await expect(failures).toHaveCount(0);
  await expect(page.getByRole("button", { name: "WORLDWIDE" })).toBeEnabled();
  await expect(page.getByLabel("Document number")).toHaveValue("N 401");
});

test("on a phone, where no field takes it, the focus comes back to the conversation with the member", async ({
  browser,
}) => {
  // The page fixture belongs to a desktop-sized context, so the phone gets its own. No session is
  // shared with it, which is why the member signs in again here.
  const phone = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
  const page = await phone.newPage();
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await choose(page, "Account");
  await page.getByRole("button", { name: "CONCIERGE", exact: true }).click();
  const conversation = page.getByRole("main", { name: "Concierge" });
  await expect(conversation).toBeFocused();
  // This time the panel is open from the load onwards, so no earlier focus in the conversation
  // exists to go back to.
  await page.goto(`${TERMINAL}?panel=notes`);
  await page.getByRole("button", { name: "BACK TO CHAT" }).click();
  await expect(conversation).toBeFocused();
  // The answer opens the panel over the field in which it was asked for.
  await page.getByRole("textbox", { name: "Message" }).fill("Show me villas on Palm Jumeirah");
  // Playwright presses Meta on macOS and Control elsewhere.
  await page.keyboard.press("ControlOrMeta+Enter");
  await page.getByRole("button", { name: "BACK TO CHAT" }).click();
  await expect(conversation).toBeFocused();
});

test("a start waits for the House once: who is signed in, and the conversation with its messages, are asked for together", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // A set of paths, so a repeated request for the same path counts once and can't make up for a
  // missing one.
  const asked = new Set<string>();
  // Nothing is answered until everything is asked for.
  await page.route(/\/auth\/me|\/chat-history|\/chat-threads\/current/, async (route) => {
    asked.add(new URL(route.request().url()).pathname);
    // Each request is held until three different paths have been asked for. If the messages were
    // requested only after the answer about who is signed in, the set would stop growing, the poll
    // would time out and the test would fail.
    await expect.poll(() => asked.size).toBe(3);
    await route.continue();
  });
  // The route was added after signing in, so this reload is the start being measured.
  await page.reload();
  await expect(page.getByRole("log")).toContainText("I am looking for a home by the park");
});

test("the Private Office has its own board, greeting and conversations, and shows no mark-up of a project", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const field = page.getByRole("textbox", { name: "Message" });
  await desk("/concierge/next", { text: "The creek is quiet today." });
  await field.fill("How is the creek?");
  await field.press("Enter");
  await expect(page.getByRole("log").getByText("The creek is quiet today.")).toBeVisible();

  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await expect(page.getByText("SOVEREIGN INTELLIGENCE & PRIVATE OFFICE EXECUTION")).toBeVisible();
  const project = { title: "A booking platform", workflow_stage: "blueprint", objective: "Let guests book a boat" };
  // The project follows the sentence as JSON behind a marker. The member should see the sentence,
  // but neither marker nor JSON.
  const text = `Here is where we stand.\n§BRIEF§${JSON.stringify(project)}`;
  await desk("/concierge/next", { text, pace_ms: 60 });
  await field.fill("Build a booking platform");
  await field.press("Enter");
  const thread = page.getByRole("log");
  await expect(thread.getByText("Here is where we stand.")).toBeVisible();
  // Rejects the marker's sign, a field name from the JSON and any brace, so a fragment of the
  // mark-up is noticed as well as the whole.
  await expect(thread).not.toContainText(/§|workflow_stage|[{}]/);
  await expect(thread).toContainText("Welcome to ZORV QENT Private Office, Daniel Okafor.");
  // A locator is looked up anew at each use, so the same thread constant stands for whichever
  // desk's conversation is on display.
  await expect(thread).not.toContainText("The creek is quiet today.");

  await page.getByRole("button", { name: "REAL ESTATE", exact: true }).click();
  await page.getByRole("button", { name: /RETURN TO THREAD/ }).click();
  await expect(thread.getByText("The creek is quiet today.")).toBeVisible();
  await expect(thread).not.toContainText("Here is where we stand.");
});

test("a shared home leads from the Private Office to the desk that has it", async ({ page }) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await expect(page.getByText("SOVEREIGN INTELLIGENCE & PRIVATE OFFICE EXECUTION")).toBeVisible();
  // The House takes its time to say which desks it has.
  await page.route("**/corporate/config", async (route) => {
    // Half a second during which the page can't know its desks. The home and its desk must still
    // appear once the answer arrives.
    await new Promise((resolve) => setTimeout(resolve, 500));
    await route.continue();
  });
  await page.goto(`${TERMINAL}?listing_id=ZQ-2115`);
  await expect(page.getByRole("heading", { name: "4-bedroom villa, Fairway Gardens" })).toBeVisible();
  await expect(page.getByRole("button", { name: "REAL ESTATE", exact: true })).toHaveAttribute("aria-pressed", "true");
});

test("an element that comes or goes leaves the others their styles, whichever views have been open", async ({
  page,
  browser,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expect(page.getByRole("log")).toContainText("I am looking for a home by the park");
  const sheets = readdirSync(join(BUILT_PAGES, "client/assets")).filter((file) => file.endsWith(".css"));
  // Styles of views that were never opened are added by hand, so the count covers the rules of all
  // built sheets in that folder together.
  for (const sheet of sheets) await page.addStyleTag({ url: `/assets/${sheet}` });

  /** Hundreds after a rule such as "* + *" or ":last-child > *" anywhere. Something else may go on in the page, too. */
  const countStyled = async (): Promise<number> => {
    await browser.startTracing(page, { categories: ["devtools.timeline"] });
    await page.getByRole("main").evaluate(async (main) => {
      // A frame's callbacks run before it is styled, so the second callback comes after the first
      // frame's styling. Without the wait, adding and removing the element could cancel out before
      // either was measured.
      const drawn = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      const guest = document.createElement("div");
      // Put before main, the guest becomes its preceding sibling, so rules that look at siblings
      // or at the first child are put to the test.
      main.before(guest);
      await drawn();
      guest.remove();
      await drawn();
    });
    const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
    // Events without an elementCount add nothing: counts of 3, none and 4 give 7.
    const counts: number[] = traceEvents.map(
      ({ args }: { args?: { elementCount?: number } }) => args?.elementCount ?? 0,
    );
    return counts.reduce((sum, count) => sum + count, 0);
  };
  // A single measurement can include other work on the page, so it is repeated until one stays
  // below 100. A costly rule would exceed that each time.
  await expect.poll(countStyled).toBeLessThan(100);
});
