/*
 * Drives the concierge conversation in a browser and checks what is left of it after a stop, a
 * reload, a closed tab, a sign-out, an ended session or a failed request. Most tests take the same
 * path: open the conversation, prepare the next reply or a refusal through desk, send a message,
 * disturb the exchange, then look at the log again. The preparation has to come before the message
 * that it is meant for. Long replies that stall part of the way hold an exchange open for as long
 * as a test needs. Waiters for requests are set up before the action that causes them.
 */
import type { Page } from "@playwright/test";
import { acceptTerms, choose, desk, enterWithCode, expect, expectTerminal, signOut, TERMINAL, test } from "./house";

/** Daniel's House starts without any past conversation. */
async function openConversation(page: Page): Promise<void> {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  // Waits for the concierge to finish being busy, so that what a test does next doesn't race with
  // the page's loading.
  await expect(page.getByRole("main", { name: "Concierge" })).toHaveAttribute("aria-busy", "false");
}

/**
 * Builds the files in memory: "Plan.txt" holds the text "Plan.txt: Villa 12". All names go in with
 * one call, because setting the input again replaces its earlier selection. Nothing is sent yet;
 * that takes a later write or a press of "Instruct".
 */
async function attach(page: Page, ...names: string[]): Promise<void> {
  const files = names.map((name) => ({ name, mimeType: "text/plain", buffer: Buffer.from(`${name}: Villa 12`) }));
  await page.locator('input[type="file"]').first().setInputFiles(files);
}

/**
 * Sends at once, without waiting for a running reply. A test that needs the last reply to be over
 * waits for the "Stop" button to go first.
 */
async function write(page: Page, text: string): Promise<void> {
  await page.getByRole("textbox", { name: "Message" }).fill(text);
  await page.keyboard.press("Enter");
}

/**
 * A reply in two parts: a sentence to read, and a question card as JSON between two marks. The
 * page has to turn the second part into a card, so tests look for the mark's "§" to find mark-up
 * that has leaked into the thread.
 */
const question = `Before I shortlist, one thing.

§ASK§{"rid":"q-move","introduction":"One thing would narrow it well.","questions":[{"id":"when","prompt":"When do you want to move in?","options":["Within three months","No hurry"],"mode":"single","free_text_placeholder":"Another date"}]}§/ASK§`;

test("a member asks, answers a question card, and finds all of it after a reload", async ({ page }) => {
  await openConversation(page);
  await desk("/concierge/next", { text: question });
  await write(page, "A villa on the Palm");
  const thread = page.getByRole("log");
  await expect(thread.getByText("Before I shortlist, one thing.")).toBeVisible();
  await thread.getByText("Within three months").click();
  // Prepared before "Continue" is pressed, since that press sends the answer and draws this reply.
  await desk("/concierge/next", { text: 'Then three homes remain.\n§NEXT§{"questions":["Which one is vacant?"]}' });
  await thread.getByRole("button", { name: "Continue" }).click();
  await expect(thread.getByText("Then three homes remain.")).toBeVisible();
  await expect(thread.getByRole("button", { name: "Which one is vacant?" })).toBeVisible();
  await expect(page.getByRole("textbox", { name: "Message" })).toBeFocused();
  // Neither the card nor the suggested question may leave its mark-up in the text. The same is
  // checked after the reload, when the thread is built from what was stored.
  await expect(thread).not.toContainText("§");

  await page.reload();
  await expect(thread.getByText("Then three homes remain.")).toBeVisible();
  await expect(thread.getByRole("group", { name: "Answered clarification" })).toBeVisible();
  // The card comes back as a record of the answer, with the question and the chosen option joined
  // by an arrow.
  await expect(thread.getByText(/When do you want to move in\? → Within three months/)).toBeVisible();
  await expect(thread).not.toContainText("§");
});

test("what the House can't answer goes to its Desk with one press, once, though its answer was stopped", async ({
  page,
}) => {
  // Counts the enquiries whose note speaks of hours or the desk, so that unrelated ones don't
  // disturb the result.
  const onDesk = async () => {
    const { enquiries } = await desk<{ enquiries: { note: string }[] }>("/enquiries");
    return enquiries.filter(({ note }) => /hours|desk/i.test(note));
  };
  await openConversation(page);
  await write(page, "What are your opening hours?");
  const askDesk = page.getByRole("log").getByRole("button", { name: "Ask the Desk" });
  await expect(askDesk).toBeVisible();
  // The reply stalls, which leaves time to press "Stop" while the request to the Desk is under
  // way.
  await desk("/concierge/next", { stall_after: 8 });
  await askDesk.press("Enter");
  await page.getByRole("button", { name: "Stop" }).click();
  // Polled, because the enquiry may be recorded a little after the stop. Stopping the answer must
  // not take the enquiry back.
  await expect.poll(onDesk).toHaveLength(1);
  await page.getByRole("button", { name: "Ask again" }).click();
  await expect(page.getByRole("button", { name: "Stop" })).toBeHidden();
  await write(page, "ask the desk");
  await expect(page.getByRole("button", { name: "Stop" })).toBeHidden();
  // "Ask again" and the typed request have both run by now, and there must still be one enquiry
  // and not three.
  expect(await onDesk()).toHaveLength(1);
});

test("what is said after an archiving is there after a reload, also where another window has archived", async ({
  page,
  context,
}) => {
  // Resolves once the server has answered the DELETE, so the next message is written after the
  // archiving and not during it. The waiter comes before the press that causes the request.
  const archive = async (window: Page) => {
    await window.getByRole("button", { name: "THREADS" }).click();
    const archived = window.waitForResponse((reply) => reply.request().method() === "DELETE");
    await window.getByRole("button", { name: "ARCHIVE" }).click();
    await archived;
  };
  const isKept = async (question: string, answer: string) => {
    await desk("/concierge/next", { text: answer });
    await write(page, question);
    await expect(page.getByRole("log").getByText(answer)).toBeVisible();
    // The reply's text can be visible before the exchange is over. Waiting for "Stop" to go keeps
    // the reload from cutting it short, which would test something else.
    await expect(page.getByRole("button", { name: "Stop" })).toBeHidden();
    await page.reload();
    await expect(page.getByRole("log").getByText(answer)).toBeVisible();
  };
  await openConversation(page);
  await archive(page);
  await isKept("A villa by the creek", "Gladly, by the creek.");
  // A page of the same context shares its cookies and storage, so this second window is signed in
  // as Daniel too.
  const other = await context.newPage();
  await other.goto(TERMINAL);
  await archive(other);
  // The first window has not been reloaded since the other one archived. What is written from it
  // must still be found after the reload in isKept.
  await isKept("And with a garden", "A garden it is.");
});

test("a stopped reply keeps what was revealed, marked as cut short", async ({ page }) => {
  await openConversation(page);
  // The text is 17 + 200 × 22 = 4417 characters long, so a stall after 400 leaves it far from its
  // end and the reply is still running when "Stop" is pressed.
  await desk("/concierge/next", { text: `The first words. ${"And many more follow. ".repeat(200)}`, stall_after: 400 });
  await write(page, "Tell me everything");
  await expect(page.getByRole("log").getByText(/The first words\. And many/)).toBeVisible();
  await page.getByRole("button", { name: "Stop" }).click();
  await expect(page.getByText("STOPPED", { exact: true })).toBeVisible();
  await page.reload();
  await expect(page.getByRole("log").getByText(/The first words\. And many/)).toBeVisible();
  // The mark has to be stored with the words; otherwise the reload would show the fragment as a
  // complete reply.
  await expect(page.getByText("STOPPED", { exact: true })).toBeVisible();
});

test.describe(() => {
  // Requests that a service worker handles can pass by page.route, and the hold below depends on
  // catching them. The surrounding describe limits this setting to these tests.
  test.use({ serviceWorkers: "block" });
  for (const [at, part] of [
    ["real estate", "**/realEstateConciergePrompt*"],
    ["the Private Office", "**/officeReply*"],
  ] as const) {
    test(`at ${at}, a first message that waits for a part of the page can be stopped, and the next one goes out`, async ({
      page,
    }) => {
      // Gives the test a handle on the promise: calling arrive resolves it. The executor runs at
      // once, so the empty function is replaced before anything can call it.
      let arrive = () => {};
      const line = new Promise<void>((resolve) => {
        arrive = resolve;
      });
      // Holds the request for the part until arrive is called, then lets it go on unchanged.
      await page.route(part, async (route) => {
        await line;
        await route.continue();
      });
      // Set in both cases, so that neither test depends on what the other left: off for real
      // estate, on for the Private Office.
      await desk("/private-office", { on: at !== "real estate" });
      await openConversation(page);
      if (at !== "real estate") await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
      const asked = page.waitForRequest(part);
      await write(page, "Good morning");
      // Once the part has been requested, the message is known to be waiting for it, and the stop
      // falls into exactly that gap.
      await asked;
      await page.getByRole("button", { name: "Stop" }).click();
      await expect(page.getByText("STOPPED", { exact: true })).toBeVisible();
      await desk("/concierge/next", { text: "Good evening to you, too." });
      await write(page, "Good evening");
      const thread = page.getByRole("log");
      // The second message has to appear while the part is still held. The exact match keeps the
      // reply, which begins with the same words, from being taken for it.
      await expect(thread.getByText("Good evening", { exact: true })).toBeVisible();
      // Both messages may go on from here, but the prepared reply must appear for the second one,
      // as the first was stopped.
      arrive();
      await expect(thread.getByText("Good evening to you, too.")).toBeVisible();
    });
  }
});

test("a reload cuts a reply short, and leaves the message where it is: with the House", async ({ page }) => {
  await openConversation(page);
  await desk("/concierge/next", { text: `The first words. ${"And many more follow. ".repeat(200)}`, stall_after: 400 });
  await write(page, "Tell me everything");
  await expect(page.getByRole("log").getByText(/The first words\. And many/)).toBeVisible();
  const field = page.getByRole("textbox", { name: "Message" });
  // A new draft, written while the reply is still running. It tells the two messages apart after
  // the reload: the field must hold this draft, and not the message that was already sent.
  await field.fill("And the next");
  await page.reload();
  await expect(page.getByText("STOPPED", { exact: true })).toBeVisible();
  await expect(field).toHaveValue("And the next");
});

test("a reply that breaks off gives the message back and files what was seen", async ({ page }) => {
  await openConversation(page);
  // At 15 + 60 × 12 = 735 characters, the reply is well short of its end when it breaks off after
  // 200.
  await desk("/concierge/next", { text: `It began well. ${"More words. ".repeat(60)}`, break_after: 200 });
  await write(page, "What do you have by the creek?");
  await expect(page.getByRole("log").getByText(/advisory response is temporarily unavailable/)).toBeVisible();
  await expect(page.getByRole("log").getByText(/It began well\./)).toBeVisible();
  // Unlike a reload in the middle of a reply, a failure puts the message back into the field,
  // ready to be sent again. The part that was seen stays in the log.
  await expect(page.getByRole("textbox", { name: "Message" })).toHaveValue("What do you have by the creek?");
  await page.reload();
  await expect(page.getByRole("log").getByText(/It began well\./)).toBeVisible();
});

test("a reload costs the member nothing that they have written, even when the House has yet to take it", async ({
  page,
}) => {
  await openConversation(page);
  const field = page.getByRole("textbox", { name: "Message" });
  await field.fill("A long thought about the creek");
  await page.reload();
  await expect(field).toHaveValue("A long thought about the creek");
  await expect(page.getByRole("main", { name: "Concierge" })).toHaveAttribute("aria-busy", "false");
  // Both requests that a message sets off are held for ten seconds and then refused, so the reload
  // below comes before the House has accepted anything.
  for (const path of ["/workspace/chat-turn", "/ai/stream"]) {
    await desk("/refuse-next", { path, status: 503, delay_ms: 10_000 });
  }
  await field.press("Enter");
  // The emptied field shows that the message was sent. Finding it there again after the reload
  // therefore means it was restored, and not merely left standing.
  await expect(field).toHaveValue("");
  await page.reload();
  await expect(field).toHaveValue("A long thought about the creek");
});

test("another conversation ends the running reply and the first keeps its words", async ({ page }) => {
  await openConversation(page);
  await desk("/concierge/next", { text: `Long answer. ${"Still going. ".repeat(300)}`, stall_after: 400 });
  await write(page, "The creek, please");
  await expect(page.getByRole("log").getByText(/Long answer\. Still/)).toBeVisible();
  // Leaves the conversation while its reply is still running. That must end the reply as "Stop"
  // would, with its words and the STOPPED mark kept.
  await page.getByRole("button", { name: "+ New chat" }).click();
  await expect(page.getByRole("log").getByText(/Long answer/)).toBeHidden();
  await desk("/concierge/next", { text: "A fresh start." });
  await write(page, "Something else");
  await expect(page.getByRole("log").getByText("A fresh start.")).toBeVisible();
  // The list names a conversation by its first message, which is how the test finds its way back.
  const first = page.getByRole("button", { name: /^The creek, please/ });
  await first.click();
  await expect(page.getByRole("log").getByText(/Long answer\. Still/)).toBeVisible();
  await expect(page.getByText("STOPPED", { exact: true })).toBeVisible();

  await desk("/concierge/next", { text: `And so on. ${"Word by word. ".repeat(40)}That was all.` });
  await write(page, "Go on");
  await expect(page.getByRole("log").getByText(/And so on\. Word/)).toBeVisible();
  // This conversation is already open, so choosing it again must not cut the reply off. The
  // closing words "That was all." prove that it ran to its end.
  await first.click();
  await expect(page.getByRole("log").getByText(/That was all\./)).toBeVisible();
});

test("closing the tab or signing out in the middle of a reply keeps what the member had seen", async ({
  context,
  page,
}) => {
  await openConversation(page);
  const text = `Seen before closing. ${"More. ".repeat(300)}`;
  await desk("/concierge/next", { text, stall_after: 300 });
  await write(page, "And the marina?");
  await expect(page.getByRole("log").getByText(/Seen before closing\. More/)).toBeVisible();
  // The tab goes in the middle of the reply, without "Stop" being pressed. The next page shares
  // the context and so the session, and has to find the fragment among what was kept.
  await page.close();
  const later = await context.newPage();
  await later.goto(TERMINAL);
  await expect(later.getByRole("log").getByText(/Seen before closing\. More/)).toBeVisible();
  await expect(later.getByText("STOPPED", { exact: true })).toBeVisible();

  // Turns "Seen before closing." into "Seen before leaving.", so that the second fragment can't be
  // mistaken for the first, which is still in the log.
  await desk("/concierge/next", { text: text.replace("closing", "leaving"), stall_after: 300 });
  await attach(later, "Plan.txt");
  await write(later, "And the creek?");
  await expect(later.getByRole("log").getByText(/Seen before leaving\. More/)).toBeVisible();
  await signOut(later);
  await expect(later.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
  await openConversation(later);
  await expect(later.getByRole("log").getByText(/Seen before leaving\. More/)).toBeVisible();
  // The receipt for the attached file has to survive the sign-out along with the words of the
  // reply.
  await expect(later.getByRole("group", { name: "Filing receipt" })).toContainText("Plan.txt");
});

test("a member who leaves before the House's first word, or before it has stored its reply, finds all of it", async ({
  context,
  page,
}) => {
  const log = (window: Page) => window.getByRole("log");
  // Brings an exchange to a precise point: the turn is opened, the file is in the vault and the
  // reply has been asked for, but a delay of a minute holds back its first word. Each caller
  // leaves the page right after that.
  const file = async (window: Page, name: string) => {
    await desk("/refuse-next", { path: "/ai/stream", delay_ms: 60_000 });
    await attach(window, name);
    const opened = window.waitForResponse(/\/chat-turn$/);
    const asked = window.waitForRequest(/\/ai\/stream$/);
    await write(window, `Keep ${name}`);
    await opened;
    await expect(log(window).getByText(`Filed to your Vault — ${name}`)).toBeVisible();
    await asked;
  };
  // Takes the names of all files so far. Exact counts catch doubles as well as losses: after the
  // third file there must be one receipt line for each name and three notes about a stop.
  const isKept = async (window: Page, ...names: string[]) => {
    for (const name of names) await expect(log(window).getByText(`Filed to your Vault — ${name}`)).toHaveCount(1);
    await expect(log(window).getByText("Stopped before the House said anything.")).toHaveCount(names.length);
  };
  await openConversation(page);
  await file(page, "Plan.txt");
  await page.reload();
  await isKept(page, "Plan.txt");
  await file(page, "Deed.txt");
  await page.close();
  const later = await context.newPage();
  await later.goto(TERMINAL);
  await isKept(later, "Plan.txt", "Deed.txt");
  await file(later, "Lease.txt");
  const exit = async () => {
    await signOut(later);
    await expect(later.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
    await openConversation(later);
  };
  await exit();
  await isKept(later, "Plan.txt", "Deed.txt", "Lease.txt");

  await desk("/refuse-next", { path: "/workspace/chat-turn", method: "PATCH", delay_ms: 10_000 });
  await desk("/concierge/next", { text: "All three are in order." });
  // Matches an address with an id after "chat-turn", which tells the request that stores the reply
  // from the one that opened the turn.
  const storing = later.waitForRequest(/\/chat-turn\/\w+$/);
  await write(later, "Are they in order?");
  // The reply is being stored, and that request is held for ten seconds, so the sign-out falls in
  // between. Afterwards the reply must be there once: neither lost nor filed a second time.
  await storing;
  await exit();
  await expect(log(later).getByText("All three are in order.")).toHaveCount(1);
});

test("a reply under which the session ends is kept once the member has signed in again", async ({ page }) => {
  await openConversation(page);
  // Slowed down, so that the session can be ended while the reply is still arriving.
  await desk("/concierge/next", { text: `Told in time. ${"More words. ".repeat(20)}That was all.`, pace_ms: 100 });
  await write(page, "And the park?");
  await expect(page.getByRole("log").getByText(/Told in time\. More/)).toBeVisible();
  await desk("/sessions/end-all", {});
  const dialog = page.getByRole("dialog", { name: "Session expired" });
  await dialog.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await expect(dialog).toBeHidden();
  await expect(page.getByText("That exchange could not be filed")).toBeHidden();
  await page.reload();
  // These are the last words of the reply, so the whole of it was filed, including what came after
  // the session had ended.
  await expect(page.getByRole("log").getByText(/That was all\./)).toBeVisible();
});

test("an attached deed is filed, and its receipt is there again after a reload", async ({ page }) => {
  await openConversation(page);
  await desk("/concierge/next", { text: "Your deed is in order." });
  await page.getByRole("textbox", { name: "Message" }).fill("This is our current home");
  await attach(page, "Title deed.txt");
  await page.getByRole("button", { name: "Instruct" }).click();
  const receipt = page.getByRole("group", { name: "Filing receipt" });
  await expect(receipt).toContainText("Title deed.txt");
  await expect(page.getByRole("log").getByText("Your deed is in order.")).toBeVisible();
  await page.reload();
  await expect(receipt).toContainText("Title deed.txt");
});

// The first press of "Instruct" meets the new terms instead of a reply. After they are accepted,
// the words, the mention and the file must all be back, and a second press sends them.
test("new terms that meet a message on its way cost nothing of it", async ({ page }) => {
  await openConversation(page);
  const field = page.getByRole("textbox", { name: "Message" });
  await field.fill("Is this ours? @fro");
  await page.getByRole("option").first().click();
  await attach(page, "Title deed.txt");
  const carried = page.getByRole("main", { name: "Concierge" }).getByRole("button", { name: /^Remove / });
  // One button for the person picked with "@" and one for the file. The same count after the terms
  // shows that neither was dropped.
  await expect(carried).toHaveCount(2);
  await desk("/terms/publish", {});
  await page.getByRole("button", { name: "Instruct" }).click();
  await acceptTerms(page, "Daniel Okafor");
  await expect(field).toHaveValue(/^Is this ours\?/);
  await expect(carried).toHaveCount(2);
  await expect(page.getByRole("main", { name: "Concierge" })).toHaveAttribute("aria-busy", "false");
  await desk("/concierge/next", { text: "It is." });
  await page.getByRole("button", { name: "Instruct" }).click();
  await expect(page.getByRole("log").getByText("It is.")).toBeVisible();
  await expect(page.getByRole("group", { name: "Filing receipt" }).last()).toContainText(
    "Filed to your Vault — Title deed.txt",
  );
});

test("files go on into the vault while the member reads elsewhere, and the browser asks before the page goes", async ({
  page,
}) => {
  await openConversation(page);
  // A first, finished exchange gives the conversation an entry in the list, by which the test
  // returns to it later.
  await desk("/concierge/next", { text: "Gladly." });
  await write(page, "Please keep our papers");
  await expect(page.getByRole("log").getByText("Gladly.")).toBeVisible();
  await attach(page, "Title deed.txt", "Plan.txt");
  await desk("/refuse-next", { path: "/workspace/upload-doc", status: 507, detail: "Your vault is full." });
  let goOn = () => {};
  const isHeld = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Holds one upload and lets later ones pass. While it is held, the filing stays unfinished for
  // as long as the test needs.
  await page.route("**/workspace/upload-doc", (route) => isHeld.then(() => route.continue()), { times: 1 });
  await page.getByRole("button", { name: "Instruct" }).click();
  const filing = page.getByText("FILING", { exact: true });
  await expect(filing).toBeVisible();
  const question = page.waitForEvent("dialog");
  // The reload is put off to a timer, so that evaluate returns first. Called directly, it could
  // leave evaluate waiting on the very dialog that the test has yet to answer.
  await page.evaluate(() => void setTimeout(() => location.reload()));
  expect((await question).type()).toBe("beforeunload");
  // Dismissing the question keeps the member on the page, and the filing goes on.
  await (await question).dismiss();

  await page.getByRole("button", { name: "+ New chat" }).click();
  await expect(filing).toBeHidden();
  await page.getByRole("button", { name: /^Please keep our papers/ }).click();
  await expect(filing).toBeVisible();
  // Released after a visit to another conversation: the filing must have gone on without its
  // thread in view, and its notice must have come back with it.
  goOn();
  const receipt = page.getByRole("group", { name: "Filing receipt" });
  const told = "Not filed — Title deed.txt: Your vault is full.";
  await expect(receipt).toContainText(told);
  await expect(page.getByRole("log").getByText("Stopped before the House said anything.")).toBeVisible();
  await page.reload();
  await expect(receipt).toContainText(told);
  // One refused file doesn't hold up the next. Both outcomes stand in the same receipt, the
  // refusal with the reason that the server gave.
  await expect(receipt).toContainText("Filed to your Vault — Plan.txt");
});

test("mark-up that arrives in pieces never shows", async ({ page }) => {
  await openConversation(page);
  // Looks at the log after each batch of changes, since a check at the end would miss mark-up that
  // showed for a moment. The page's title serves as a flag that the test can read later.
  await page.evaluate(() => {
    const seen = new MutationObserver(() => {
      if (document.querySelector('[role="log"]')?.textContent?.includes("§")) document.title = "mark-up was seen";
    });
    seen.observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  // The mark "§ASK§" has five characters, so no piece of three can carry it whole. The page has to
  // hold back a beginning that may turn out to be mark-up.
  await desk("/concierge/next", { text: `Three homes fit.\n\n${question}`, pieces: [3], pace_ms: 5 });
  await write(page, "Show me");
  await expect(page.getByRole("log").getByText("When do you want to move in?")).toBeVisible();
  expect(await page.title()).not.toBe("mark-up was seen");
  await signOut(page);
});

test("a member takes the conversation along as a file, as text, and in part for a mail", async ({ context, page }) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await openConversation(page);
  await desk("/concierge/next", { text: "Two, **both** vacant." });
  await write(page, "And by the creek?");
  await expect(page.getByRole("log").getByText("Two, both vacant.")).toBeVisible();
  // Waiting and clicking start together, so the download can't begin before something is listening
  // for it.
  const [file] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "PDF", exact: true }).click(),
  ]);
  expect(file.suggestedFilename()).toBe("concierge.pdf");
  await page.getByRole("button", { name: "COPY", exact: true }).click();
  // Polled, because writing to the clipboard takes a moment. The pattern allows for the asterisks
  // around "both" but doesn't require them.
  await expect
    .poll(() => page.evaluate(() => navigator.clipboard.readText()))
    .toMatch(/DANIEL OKAFOR:\s+And by the creek\?\s+ZORV QENT:\s+Two, \W*both\W* vacant\./);

  // Three clicks select the paragraph. Copying that selection has to give formatted HTML, where
  // "COPY" above was checked as plain text.
  await page.getByRole("log").getByText("Two, both vacant.").click({ clickCount: 3 });
  await page.keyboard.press("ControlOrMeta+c");
  // Runs inside the page. A clipboard without HTML gives nothing that could match, so the poll
  // simply asks again.
  const readHtml = async () => {
    const [copied] = await navigator.clipboard.read();
    return copied?.types.includes("text/html") ? (await copied.getType("text/html")).text() : "";
  };
  await expect.poll(() => page.evaluate(readHtml)).toContain("<p>Two, <strong>both</strong> vacant.</p>");
});

test("on a phone, a member of a firm shares a conversation, keeps it to herself again and starts a new one", async ({
  page,
}) => {
  // At this width the history opens as a dialog; the wide layout in the next test has it as a
  // complementary region.
  await page.setViewportSize({ width: 360, height: 740 });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Conversation Threads");
  const history = page.getByRole("dialog", { name: "Conversation history" });
  const current = history.getByRole("listitem").filter({ hasText: "I am looking for a home by the park" });
  await current.getByRole("button", { name: "SHARE WITH FIRM" }).click();
  await current.getByRole("button", { name: "ONLY ME" }).click();
  // The button to share is back, so the conversation belongs to her alone again before she starts
  // a new one.
  await expect(current.getByRole("button", { name: "SHARE WITH FIRM" })).toBeVisible();
  await history.getByRole("button", { name: "+ NEW CHAT" }).click();
  await expect(history).toBeHidden();
  await expect(page.getByRole("log").getByText(/^The House is listening\./)).toBeVisible();
});

test("what a colleague's page has put into a shared conversation can be read, and only the member's own can be pressed", async ({
  browser,
  page,
}) => {
  // A context of its own keeps Yusuf's session apart from Layla's, so both are signed in at the
  // same time.
  const yusuf = await (await browser.newContext()).newPage();
  await enterWithCode(yusuf, "ZQ-YUSUF-FAMILY");
  await expectTerminal(yusuf, "Yusuf Haddad");
  await yusuf.evaluate(async () => {
    const ask = async (path: string, method: string, body: object) => {
      const options = { method, headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) };
      return (await fetch(`${location.origin}/api${path}`, options)).json();
    };
    const surface = "client-concierge";
    const { id } = await ask("/workspace/chat-threads", "POST", { surface });
    // Files a finished exchange together with its cards, straight through the API. That lets the
    // test store cards which no reply of the House has to produce first.
    const log = (user_text: string, assistant_text: string, ...inline_cards: object[]) =>
      ask("/workspace/chat-log", "POST", {
        ...{ surface, conv_id: id, user_text, assistant_text, partial: false },
        context: { inline_cards },
      });
    const lease = { operation_id: "client.re.lease.record", args: { unit: "1204", annual_rent_aed: 1 } };
    const mandate = { operation_id: "client.mandate.create", args: { areas: ["Marina"] } };
    const intake = { type: "client_listing_intake", prefill: { community: "Palm Jumeirah" }, docs: [] };
    await log(
      "Remind us of the viewing",
      "I can remind you.",
      { ...lease, card_type: "operation_confirmation", title: "Set reminder" },
      { ...lease, card_type: "confirmation", title: "Set another", status: "confirmed" },
      { ...mandate, card_type: "operation_confirmation", title: "Buy" },
    );
    await log("", "And these.", { card_type: "re_portfolio_brief" }, { ...intake, title: "Sell" });
    // Shared with the firm once both exchanges are in it, which is what puts it into Layla's list.
    await ask(`/workspace/chat-threads/${id}`, "PATCH", { visibility: "firm" });
  });

  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await page.getByRole("button", { name: "THREADS", exact: true }).click();
  const history = page.getByRole("complementary", { name: "Conversation history" });
  await history.getByRole("button", { name: /Remind us of the viewing.* by Yusuf/ }).click();
  const thread = page.getByRole("log");
  const reminder = thread.getByRole("article", { name: "Set reminder" });
  await expect(reminder).toContainText("AED 1");
  await expect(reminder).toContainText("This is for Yusuf Haddad to decide.");
  await expect(thread.getByRole("article", { name: "Set another" })).toContainText("CONFIRMED");
  await expect(thread.getByRole("article", { name: "Sell" })).toContainText("Palm Jumeirah");
  // Three cards came with the first exchange and two with the second. All five can be read, and
  // none of them has a button for Layla.
  await expect(thread.getByRole("article")).toHaveCount(5);
  await expect(thread.getByRole("article").getByRole("button")).toHaveCount(0);

  // The same operation as Yusuf's "Buy" card, but drawn by Layla's own message. Its button shows
  // that what counts is whose card it is, and not what kind.
  const own = {
    card_type: "confirmation",
    operation_id: "client.mandate.create",
    title: "Buy",
    args: { areas: ["JVC"] },
  };
  await desk("/concierge/next", {
    text: "Here it is.",
    events: [{ ui_directive: { type: "inline_card", inline_card: own } }],
  });
  await write(page, "Thank you, and mine?");
  const confirm = thread.getByRole("button", { name: "Confirm & Submit Purchase Mandate" });
  await expect(confirm).toBeVisible();
  await expect(thread.getByText("Here it is.")).toBeVisible();
  // The exchange has to be over before the reload, which would otherwise cut it short.
  await expect(page.getByRole("button", { name: "Stop" })).toBeHidden();
  await page.reload();
  await expect(reminder).toBeVisible();
  // The card is rebuilt from what was stored, with its area still filled in, and it can be
  // confirmed after the reload too.
  await expect(thread.getByLabel(/Preferred Locations/)).toHaveValue("JVC");
  await confirm.click();
  await expect(thread.getByText(/^CONFIRMED · /)).toBeVisible();
});
