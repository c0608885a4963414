/*
 * Follows conversations through real browsers: linking a mailbox, two members talking on and off
 * the network, what a screen reader is told, and what still fits in a low window. The small
 * helpers find things by role, so write and fieldOf serve the concierge's composer as well as a
 * talk between members. talkOf gives each member a browser context, which lets two be signed in
 * side by side. listen reports what is added after it starts, so it must be called before the
 * events in question. desk stands in for those without a browser here, writing as Omar and setting
 * the concierge's next answer.
 */
import type { Browser, Locator, Page } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, TERMINAL, test } from "./house";

const TALK = "Heron Tower 1204";

/** A member's browser with the conversation open that Layla and Daniel have. */
async function talkOf(browser: Browser, code: string, name: string): Promise<Page> {
  // A context has its own cookies and storage; two pages in one context would share a session, and
  // the second sign-in would disturb the first.
  const page = await (await browser.newContext()).newPage();
  await enterWithCode(page, code);
  await expectTerminal(page, name);
  await choose(page, "Messages & Email");
  // The name can stand more than once in the list, and a click on several matches is refused,
  // hence first(). The heading awaited next shows that the conversation is open before the page is
  // handed over.
  await page.getByRole("navigation", { name: "Conversations" }).getByText(TALK).first().click();
  await expect(page.getByRole("heading", { name: TALK, exact: true })).toBeVisible();
  return page;
}

const fieldOf = (page: Page) => page.getByRole("textbox", { name: "Message" });
/**
 * hasText looks for a substring, ignoring case, so the text given must not occur in another
 * message of the same conversation.
 */
const messageOf = (page: Page, text: string) => page.getByRole("log").getByRole("article").filter({ hasText: text });

async function write(page: Page, text: string): Promise<void> {
  await fieldOf(page).fill(text);
  await page.keyboard.press("Enter");
  // The field empties once the message has been taken over, offline too, where it goes to the
  // outbox. Without this wait a second write could fill the field before the first has cleared it.
  await expect(fieldOf(page)).toHaveValue("");
}

test("a member links their mailbox on its service's page, and comes back to where it says how that went", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Messages & Email");
  await page.getByRole("tab", { name: "Email" }).click();
  await page.getByRole("button", { name: "Email settings" }).click();
  // Refusal comes first, so the second round also shows that a refused attempt leaves the mailbox
  // open to be connected.
  for (const [answer, told] of [
    ["Refuse", "Connecting failed: consent was not given."],
    ["Allow", "Connected. Your own address now carries your House correspondence."],
  ] as const) {
    await page.getByRole("button", { name: "CONNECT GOOGLE" }).click();
    await expect(page.getByRole("heading", { name: "Google" })).toBeVisible();
    await page.reload();
    await page.getByRole("link", { name: answer }).click();
    // The outcome has to be scrolled into view, not merely be somewhere in the page.
    await expect(page.getByText(told)).toBeInViewport();
    await expect(page).toHaveURL(TERMINAL);
  }
  await expect(page.getByTestId("member-mailbox-status")).toContainText("layla@haddad.example");
});

test("two members talk: who writes and what was read is seen, and what was sent offline arrives once, in its order", async ({
  browser,
}) => {
  // Triples the time limit, as two members sign in and wait for each other in turn.
  test.slow();
  const layla = await talkOf(browser, "ZQ-LAYLA-FAMILY", "Layla Haddad");
  await write(layla, "Is Thursday still fine?");
  const ticks = messageOf(layla, "Is Thursday still fine?").getByTestId("msg-receipt-ticks");
  // Must be checked before Daniel's page opens the conversation, since opening it marks the
  // message as read. The locator is looked up afresh each time, so the same one shows "true"
  // further down.
  await expect(ticks).toHaveAttribute("data-read", "false");

  const daniel = await talkOf(browser, "ZQ-DANIEL-CREEK", "Daniel Okafor");
  await expect(messageOf(daniel, "Is Thursday still fine?")).toBeVisible();
  await expect(ticks).toHaveAttribute("data-read", "true");
  await expect(layla.getByRole("img", { name: "Online now" })).toBeVisible();
  // Typed key by key, because the typing notice must be seen while the text is still unsent; Enter
  // follows only after that.
  await fieldOf(daniel).pressSequentially("Nine suits me");
  await expect(layla.getByText("Daniel Okafor typing…")).toBeVisible();
  await daniel.keyboard.press("Enter");
  await expect(messageOf(layla, "Nine suits me")).toBeVisible();
  await expect(layla.getByText("Daniel Okafor typing…")).toBeHidden();

  await layla.context().setOffline(true);
  await write(layla, "I bring the keys");
  await write(layla, "and the plan");
  await expect(layla.getByTestId("outbox-pending-msg")).toHaveText([/^I bring the keys/, /^and the plan/]);
  // Another tab of the same member has the same queue.
  const beside = await layla.context().newPage();
  // The network returns before the second tab loads, as it could not load otherwise. From then on
  // two tabs hold the same two messages and either may send them.
  await layla.context().setOffline(false);
  await beside.goto(layla.url());
  // Where a machine has no network at all, its browser never tells that it is back.
  await layla.evaluate(() => window.dispatchEvent(new Event("online")));
  await expect(layla.getByTestId("outbox-pending-msg")).toHaveCount(0);
  await expect(messageOf(daniel, "and the plan")).toBeVisible();
  await expect(
    daniel
      .getByRole("log")
      .getByRole("article")
      .filter({ hasText: /keys|plan/ }),
  ).toHaveText([/^Layla Haddad I bring the keys/, /^Layla Haddad and the plan/]);
});

/** What a screen reader says from now on: an entry for each piece of the page that is news. */
async function listen(page: Page): Promise<() => Promise<string[]>> {
  // The array stays in the page, where the observer goes on filling it, and each call of the
  // returned function copies its present state, which makes it fit for polling. Loading another
  // document would end both observer and handle.
  const heard = await page.evaluateHandle(() => {
    const said: string[] = [];
    new MutationObserver((changes) => {
      for (const { target, addedNodes } of changes) {
        const place = target as Element;
        // Starts from the parent that received the nodes. A live region that is inserted together
        // with its text therefore counts as silent, unless it lies within another one; text added
        // to a region already there is heard.
        const region = place.closest("[aria-live], [role=log], [role=status], [role=alert]");
        const isHeard = region && region.getAttribute("aria-live") !== "off";
        if (!isHeard || place.closest("[inert], [aria-hidden=true]")) continue;
        // One entry for each added node, with runs of white space made into one space. An answer
        // that arrives in three pieces thus gives three entries, which the counts in the test
        // below would reveal.
        for (const { textContent } of addedNodes) if (textContent) said.push(textContent.replace(/\s+/g, " "));
      }
    }).observe(document.body, { subtree: true, childList: true });
    return said;
  });
  return () => heard.jsonValue();
}

test("who only hears the page hears an answer once, nothing old as a conversation opens, and each message that arrives", async ({
  page,
}) => {
  const omar = (body: string) => desk("/messaging/BR-2001/CL-1001/write", { body });
  // Each message is awaited, so they keep their order and number 50 is the newest. They are
  // written before the sign-in and are therefore history when the conversation opens.
  for (let count = 1; count <= 50; count += 1) await omar(`Old message ${count}.`);
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // Listening starts once the concierge has finished loading, so that what loading brings is not
  // counted as news.
  await expect(page.getByRole("main", { name: "Concierge" })).toHaveAttribute("aria-busy", "false");
  const heard = await listen(page);

  const rents = "| Home | Rent |\n|---|---|\n| Studio | AED 70,000 |";
  const text = `Here is the Marina.\n\n## Rents\n\n${rents}\n\n- It lies by the sea.\n- It is lively.`;
  await desk("/concierge/next", { text });
  await write(page, "Tell me all about it");
  // The Markdown above as it should be heard: one flowing text from heading to table cells to list
  // items, without hashes, bars or dashes.
  const answer = /^Here is the Marina\. Rents Home Rent Studio AED 70,000 It lies by the sea\. It is lively\.$/i;
  await expect.poll(heard).toContainEqual(expect.stringMatching(answer));
  // The poll shows that the whole answer was said; this shows that it was said once. A fragment
  // such as "Here is the Marina." on its own would make the count two.
  expect((await heard()).filter((words) => /Marina|Rent|sea/i.test(words))).toHaveLength(1);

  await page.getByRole("button", { name: "» MENU" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Signatures" }).click();
  await expect.poll(heard).toContain("Signatures is open");
  await choose(page, "Messages & Email");
  await page.getByRole("navigation", { name: "Conversations" }).getByText("Omar Rahimi").click();
  await expect(messageOf(page, "Old message 50.")).toBeVisible();
  // The history must be in place before Omar writes again, or his new message could arrive as part
  // of it and go unheard.
  await expect(page.getByRole("log")).toHaveAttribute("aria-busy", "false");
  await omar("Are you there?");
  await expect.poll(heard).toContainEqual(expect.stringMatching(/^Omar Rahimi: Are you there\?/));
  // The pattern covers old messages and new ones alike, so a count of one means that the new
  // message was announced and none of the fifty old ones.
  expect((await heard()).filter((words) => /Old message|Omar Rahimi/.test(words))).toHaveLength(1);
});

test("in a low window a conversation can be read and answered, in the page and in a panel; what is lower still scrolls as a whole", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // Works the same in the main view and in the panel, as everything is looked up within place. It
  // leaves the window 190 high, which is why it sets the size again at its start.
  const readAndAnswer = async (place: Locator, name: string) => {
    await page.setViewportSize({ width: 844, height: 390 });
    await place.getByRole("navigation", { name: "Conversations" }).getByRole("button", { name }).click();
    const talk = place.getByRole("region", { name: "Conversation" });
    const messages = talk.getByRole("log");
    const field = talk.getByRole("textbox", { name: "Message" });
    for (const [width, height] of [
      [844, 390],
      [683, 325],
      [342, 192],
    ] as const) {
      await page.setViewportSize({ width, height });
      // At least 60 pixels must remain for the messages, even in the lowest window, where that is
      // nearly a third of 192. It polls because the layout settles after the resize.
      await expect.poll(async () => (await messages.boundingBox())?.height).toBeGreaterThanOrEqual(60);
      await messages.hover();
      // The wheel goes on in what lies around only after a pause.
      await expect(async () => {
        // Each round turns the wheel by 300 and gives the field 700 ms to be wholly in view. The
        // first rounds may be spent on scrolling the messages themselves, so it is repeated until
        // the field appears.
        await page.mouse.wheel(0, 300);
        await expect(field).toBeInViewport({ ratio: 1, timeout: 700 });
      }).toPass();
    }
    await page.setViewportSize({ width: 844, height: 390 });
    await field.click();
    // A phone's keyboard takes half of it.
    await page.setViewportSize({ width: 844, height: 190 });
    await expect(field).toBeInViewport({ ratio: 1 });
  };
  await choose(page, "Messages & Email");
  // What stands above a conversation with the House leaves its messages the height, too.
  await readAndAnswer(page.getByRole("main"), "ZORV QENT");
  await readAndAnswer(page.getByRole("main"), "Omar Rahimi");

  await page.setViewportSize({ width: 844, height: 390 });
  await page.getByTestId("command-brand-lockup").click();
  await page.getByRole("navigation", { name: "Begin" }).getByRole("button", { name: "MESSAGES" }).click();
  await readAndAnswer(page.getByRole("complementary", { name: "Panel" }), "Omar Rahimi");
});
