/*
 * Checks the panel that opens beside the conversation, or over it on a small screen: what opens
 * it, what closes it, and where the focus is afterwards. beforeEach signs Layla in and waits for
 * the conversation, so the tests can start with a sentence or a button. The phone tests use the
 * browser's history as the way back and look at what is covered as well as what is shown. The last
 * two work in the default window and follow the focus from key to key.
 */
import type { Locator } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

// A worker would ask past the page, which is listened to here.
test.use({ serviceWorkers: "block" });

test.beforeEach(async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // Several tests write to the composer at once, and a sentence sent before the conversation is
  // there would not be carried out.
  await expect(page.getByRole("log")).toBeVisible();
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 360, height: 740 } });

  test("the way back leads from a home to the list, and from there to the conversation", async ({ page }) => {
    // Narrowed to the main region, because the panel can show a message field of the same name.
    const composer = page.getByRole("main").getByRole("textbox", { name: "Message" });
    await composer.fill("show all listings");
    await page.keyboard.press("Enter");
    const panel = page.getByRole("complementary", { name: "Panel" });
    const home = panel.getByRole("button", { name: /View Details/ }).first();
    await home.click();
    await expect(panel.getByRole("button", { name: "BOOK A VIEWING" })).toBeVisible();
    // The list and the home are separate steps in the history: the first step back uncovers the
    // list, the second closes the panel. Were they one step, the list would be gone already.
    await page.goBack();
    await expect(home).toBeVisible();
    await page.goBack();
    await expect(panel).toBeHidden();
    await expect(composer).toBeVisible();
  });

  for (const size of [
    { width: 360, height: 740 },
    { width: 844, height: 390 },
  ]) {
    test(`at ${size.width} by ${size.height} the way back closes the menu, the bell's drawer and the console one by one, then leaves the view`, async ({
      page,
    }) => {
      // The sign-in took place at the size set for this group, so the second round changes the
      // window of a page that is already open.
      await page.setViewportSize(size);
      await choose(page, "Account");
      await page.getByRole("button", { name: "Expand console" }).click();
      await page.getByRole("button", { name: "Notifications" }).click();
      await page.getByRole("button", { name: "Workspace tools and export options" }).click();
      // Topmost first, the reverse of the order in which they were opened; the last entry is a
      // text of the Account view itself.
      const layers = [
        page.getByRole("menu", { name: "Workspace tools" }),
        page.getByRole("complementary", { name: "Notifications" }),
        page.getByRole("region", { name: /^House console, / }),
        page.getByText("How you would like the Desk to work with you"),
      ];
      while (layers.length > 0) {
        // Before each step back, whatever remains must still be visible, so a step that closes two
        // layers fails in the next round. With four layers there are four rounds: the first looks
        // at four and closes the menu, the last looks at the view alone and leaves it.
        for (const layer of layers) await expect(layer).toBeVisible();
        await page.goBack();
        await expect(layers.shift() as Locator).toBeHidden();
      }
    });
  }

  test("the briefing's way to the concierge leads there also where it covers the conversation", async ({ page }) => {
    const composer = page.getByRole("main").getByRole("textbox", { name: "Message" });
    await composer.fill("open my briefing");
    await page.keyboard.press("Enter");
    const panel = page.getByRole("complementary", { name: "Panel" });
    await panel.getByRole("button", { name: /Ask the House AI/ }).click();
    // At this size the panel lies over the composer, so leading to the concierge has to include
    // closing the panel.
    await expect(panel).toBeHidden();
    await expect(composer).toBeVisible();
  });

  test("the conversation goes on below a document that covers it, and nothing written is lost", async ({ page }) => {
    const composer = page.getByRole("main").getByRole("textbox", { name: "Message" });
    await composer.fill("open my vault");
    await page.keyboard.press("Enter");
    const panel = page.getByRole("complementary", { name: "Panel" });
    await panel.getByRole("button", { name: /^Title deed, Heron Tower/ }).click();
    await expect(panel.getByRole("article", { name: "Title deed, Heron Tower 1204" })).toBeVisible();

    const line = panel.getByRole("textbox", { name: "Message" });
    // Has to be set before the question is sent, as it applies to the next request to this path.
    await desk("/refuse-next", { path: "/ai/stream", status: 503 });
    await line.fill("Whose home is this?");
    await page.keyboard.press("Enter");
    await expect(panel.getByText(/Your message is back in the composer/)).toBeVisible();
    await expect(line).toHaveValue("Whose home is this?");

    // Waiting begins before the key is pressed and is awaited afterwards; begun later, it could
    // miss the request.
    const asked = page.waitForRequest("**/ai/stream");
    await line.press("Enter");
    // The House reads the deed too.
    expect((await asked).postData()).toContain("14-2231/2024");
    await expect(panel.getByRole("button", { name: "Send" })).toBeVisible();

    await line.fill("And since when?");
    // The sentence was written in the panel's field and not sent, so it has to move to the main
    // composer, together with the focus.
    await panel.getByRole("button", { name: "BACK TO CHAT" }).click();
    await expect(composer).toBeFocused();
    await expect(composer).toHaveValue("And since when?");
  });
});

test("a document is opened, read in full screen and closed by keyboard alone", async ({ page }) => {
  // Puts the focus on a button and presses Enter, without the mouse. A string must be the whole
  // name, so "PANEL" does not match a longer label containing it; a pattern may match part of one.
  const press = async (name: string | RegExp) => {
    await page
      .getByRole("button", { name, exact: typeof name === "string" })
      .first()
      .focus();
    await page.keyboard.press("Enter");
  };
  const panel = page.getByRole("complementary", { name: "Panel" });
  await press("PANEL");
  await press(/^Title deed, Heron Tower/);
  await press("Expand full screen");
  await press("Expand concierge drawer");
  await expect(panel.getByRole("region", { name: "Concierge" })).toBeVisible();
  // One Escape for the drawer, one for the document.
  await page.keyboard.press("Escape");
  // The first Escape must close the drawer and leave the document open; a key handled by both
  // would close them together.
  await expect(panel.getByRole("region", { name: "Concierge" })).toBeHidden();
  await expect(panel.getByRole("article")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(panel.getByRole("article")).toBeHidden();
  await press("CLOSE");
  // The focus returns to the button that opened the panel, so someone using the keyboard goes on
  // from where they were.
  await expect(page.getByRole("button", { name: "PANEL", exact: true }).first()).toBeFocused();
});

test("the home board's press leads into the panel that it opens, and a sentence that opens one leaves the caret in its field", async ({
  page,
}) => {
  // However late the panel's code comes.
  await page.route(/\.js$/, async (route) => {
    await new Promise((over) => setTimeout(over, 600));
    await route.continue();
  });
  const panel = page.getByRole("complementary", { name: "Panel" });
  await page.getByRole("button", { name: "HOME", exact: true }).press("Enter");
  await page.getByRole("navigation", { name: "Begin" }).getByRole("button", { name: "NOTES" }).press("Enter");
  // The focus has to be inside the panel even while its content is still on the way, and must not
  // get lost when that arrives: a single Tab then reaches NEW NOTE.
  await expect(panel.locator(":focus")).toBeVisible();
  const first = panel.getByRole("button", { name: "NEW NOTE" });
  await first.waitFor();
  await page.keyboard.press("Tab");
  await expect(first).toBeFocused();

  const composer = page.getByRole("main").getByRole("textbox", { name: "Message" });
  await composer.fill("open my vault");
  // Pressing a key on the button focuses it first, so the composer must get the focus back
  // although a panel has just opened.
  await page.getByRole("button", { name: "Instruct", exact: true }).press("Enter");
  await expect(panel.getByRole("heading", { name: "Sources" })).toBeVisible();
  await expect(composer).toBeFocused();
});
