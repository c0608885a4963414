/*
 * Plays a property sale through the pages of both sides, with Layla as seller and Daniel as buyer,
 * while `desk` requests do the House's part in between. The helpers carry the stretches that the
 * tests share: a member's terminal is opened, the mandate is signed and listed, and then the offer
 * opens a room for the buyer. That order matters, since the offer is made on the listing that the
 * signed mandate puts up. An open page learns of the Desk's work through `lookAgain` in Daniel's
 * case, before his room is checked.
 */
import { writeFile } from "node:fs/promises";
import type { Browser, Locator, Page } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

/**
 * The access code comes first and the name second, since `terminalOf` takes them by position. `as
 * const` keeps the keys and pairs literal, so a misspelt member fails to compile.
 */
const members = { layla: ["ZQ-LAYLA-FAMILY", "Layla Haddad"], daniel: ["ZQ-DANIEL-CREEK", "Daniel Okafor"] } as const;

/** The terminal of a member, in a browser profile of their own. */
async function terminalOf(browser: Browser, member: keyof typeof members): Promise<Page> {
  // A context has cookies and storage of its own, so Layla and Daniel can be signed in at the same
  // time. Two pages of one context would share a session.
  const page = await (await browser.newContext()).newPage();
  const [code, name] = members[member];
  await enterWithCode(page, code);
  // Waits until the terminal stands open under the right name, so a caller may act on the page at
  // once.
  await expectTerminal(page, name);
  return page;
}

/** Back to the page, where the member sees what the Desk did meanwhile. */
const lookAgain = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));

/**
 * Fills and sends the signature dialog, with a typed signature unless `draws` is set. It ends on
 * the success message and leaves the dialog open: a caller that needs the page behind it presses
 * "Return to Signatures" next.
 */
async function sign(page: Page, name: string, draws = false): Promise<void> {
  const dialog = page.getByRole("dialog", { name: /^SIGNATURE/ });
  await dialog.getByLabel("Full legal name").fill(name);
  if (draws) {
    await dialog.getByRole("button", { name: "Drawn" }).click();
    await dialog.getByRole("checkbox").check();
    // Name and declaration are in place here, so the empty pad is what still holds the button
    // back. Without this check, a drawn signature with no stroke could pass unnoticed.
    await expect(dialog.getByRole("button", { name: "Sign the document" })).toBeDisabled();
    const pad = dialog.getByRole("img", { name: "Draw your signature here" });
    // `mouse.down` takes no position and presses where the pointer is, so the hover must come
    // first. Positions count from the pad's top left corner: the stroke runs from (40, 70) to
    // (180, 40), 140 pixels to the right and 30 up.
    await pad.hover({ position: { x: 40, y: 70 } });
    await page.mouse.down();
    await pad.hover({ position: { x: 180, y: 40 } });
    await page.mouse.up();
  } else await dialog.getByRole("checkbox").check();
  await dialog.getByRole("button", { name: "Sign the document" }).click();
  await expect(dialog.getByText("Document signed successfully.")).toBeVisible();
}

/** The office that Layla sells goes on the market, once she has signed its mandate. */
async function putOnMarket(layla: Page): Promise<void> {
  // The Desk values the property and sends the mandate before Layla can find it under Signatures.
  // Listing comes last, and `sign` returns only after the page has confirmed her signature, so the
  // listing request can't overtake it.
  await desk("/disposals/DP-1001/value", {});
  await desk("/disposals/DP-1001/send_mandate", {});
  await choose(layla, "Signatures");
  await layla.getByRole("button", { name: /Disposal mandate, Ironwood Court/ }).click();
  await sign(layla, "Layla Haddad");
  await desk("/disposals/DP-1001/list", {});
}

/** Daniel offers on it, and his room opens. */
async function offer(daniel: Page): Promise<Locator> {
  // The address opens the listing directly, without a search. What comes back is a locator, not a
  // found element: it looks for the room anew at each use, so it still works after Daniel has left
  // the room and returned.
  await daniel.goto("http://localhost:5190/?panel=zqlistings&listing_id=ZQ-8001");
  await daniel.getByRole("button", { name: "Buy Property", exact: true }).first().click();
  await daniel.getByRole("button", { name: "Submit Purchase Request" }).click();
  await daniel.getByRole("button", { name: "Open Deal Room →" }).first().click();
  return daniel.getByRole("article", { name: /^Transaction room/ });
}

test("a member sends a large deed that the House asks for again, and counters an offer of somebody who never learns her name", async ({
  browser,
}) => {
  test.slow();
  const layla = await terminalOf(browser, "layla");
  await desk("/disposals/DP-1001/request_deed", { note: "Page two is missing." });
  await layla.getByRole("button", { name: "Notifications", exact: true }).click();
  await layla
    .getByRole("listitem")
    .filter({ hasText: "Page two is missing." })
    .getByTestId("notification-open-splitview")
    .click();
  await expect(layla.getByText("HOUSE DESK NOTE")).toBeInViewport();
  // The wait for the file chooser starts together with the click. Started after it, the wait could
  // miss an event that had already fired.
  const [chooser] = await Promise.all([
    layla.waitForEvent("filechooser"),
    layla.getByRole("button", { name: "Upload Requested Title Deed" }).click(),
  ]);
  const deed = test.info().outputPath("deed.pdf");
  // 25 * 1024 * 1024 makes 26,214,400 bytes, filled by repeating the PDF header, so the file also
  // begins like a PDF. `outputPath` puts it in this test's own folder, where parallel tests don't
  // overwrite it.
  await writeFile(deed, Buffer.alloc(25 * 1024 * 1024, "%PDF-1.4 "));
  await chooser.setFiles(deed);
  const sent = layla.getByText("Title deed uploaded and sent to the House Desk for verification.");
  await expect(sent).toBeVisible();
  // Layla's page gets no nudge after this second request. It has to show the new request by itself
  // and take back the message of success, which is why `sent` is checked once as visible and once
  // as hidden.
  await desk("/disposals/DP-1001/request_deed", { note: "Page three is missing." });
  await expect(layla.getByText("RE-UPLOAD REQUESTED")).toBeVisible();
  await expect(sent).toBeHidden();
  await desk("/disposals/DP-1001/verify", {});
  await putOnMarket(layla);

  const daniel = await terminalOf(browser, "daniel");
  const room = await offer(daniel);
  await expect(room).toContainText("Pending House Acceptance");
  await layla.getByRole("button", { name: "Return to Signatures" }).click();
  await choose(layla, "Briefing");
  const sale = layla.getByRole("listitem").filter({ hasText: "DP-1001" });
  await sale.getByRole("button", { name: "Open", exact: true }).click();
  // Being visible isn't enough here: a button that is rendered but scrolled out of sight would
  // fail.
  await expect(layla.getByRole("button", { name: "Instruct the Desk: Accept" })).toBeInViewport();
  await layla.getByRole("button", { name: "Counter…" }).click();
  await layla.getByLabel("Counter figure (AED)").fill("3,080,000");
  // The note carries her name, so the check of Daniel's whole page below would also fail if the
  // note were passed on to him.
  await layla.getByLabel("Note to the Desk (optional)").fill("Layla would like it done by March");
  await layla.getByRole("button", { name: "Send counter" }).click();
  await expect(layla.getByText(/^COUNTER instruction sent/)).toBeVisible();
  await lookAgain(daniel);
  await expect(room).toContainText("AED 3,080,000.00");
  // A negative check passes as soon as the text is absent. It therefore comes after the new figure
  // has appeared, when his page already holds what the counter brought.
  await expect(daniel.locator("body")).not.toContainText("Layla");
  await expect(layla.locator("body")).not.toContainText("Daniel");
});

test("one member sells a home, another buys it: offers, terms, signatures and the deposit, up to both executed copies", async ({
  browser,
}) => {
  test.slow();
  const layla = await terminalOf(browser, "layla");
  await putOnMarket(layla);

  const daniel = await terminalOf(browser, "daniel");
  const room = await offer(daniel);
  // The id is the last word of the room's label, and the later requests to the Desk are built from
  // it.
  const id = (await room.getAttribute("aria-label"))?.split(" ").at(-1) ?? "";
  await expect(room).toContainText("Pending House Acceptance");

  // The Desk makes an offer of its own, which he counters.
  const [first] = (await desk<{ offers: { id: string }[] }>("/offers")).offers;
  // `first` may be undefined to the compiler, hence the `?.`. The price goes as a string of plain
  // digits, and the room shows 3050000 as AED 3,050,000.00.
  await desk(`/offers/${first?.id}/counter`, { price_aed: "3050000" });
  await lookAgain(daniel);
  await expect(room).toContainText("AED 3,050,000.00");
  await room.getByRole("button", { name: "Review the offer" }).click();
  await room.getByRole("button", { name: "Counter offer" }).click();
  await room.getByLabel("Your price").fill("3.02 million");
  // The answer is lost on the way: what was typed stays, and the offer isn't there twice.
  await desk("/refuse-next", { path: `/client/room/${id}/offers`, method: "POST", after_work: true, break_off: true });
  await room.getByRole("button", { name: "Submit offer to the desk" }).click();
  // His request, the Desk's counter and his own counter make three versions. "3.02 million" must
  // arrive as 3,020,000.00, and a lost answer must not leave a second entry for version 3.
  await expect(room.getByText("VERSION 3")).toHaveCount(1);
  await expect(room.getByRole("listitem").filter({ hasText: "VERSION 3" })).toContainText("AED 3,020,000.00");

  await desk(`/rooms/${id}/next`, { until: "terms_issued" });
  await lookAgain(daniel);
  await room.getByRole("button", { name: "Acknowledge", exact: true }).click();
  await room.getByRole("button", { name: "Confirm — acknowledge" }).click();
  await expect(room).toContainText("ACKNOWLEDGED");
  await desk(`/rooms/${id}/request_signature`, {});
  await lookAgain(daniel);
  await room.getByRole("button", { name: "Sign now" }).first().click();
  await sign(daniel, "Daniel Okafor", true);
  await daniel.getByRole("button", { name: "Return to Signatures" }).click();
  await expect(room).toContainText("You have signed.");

  await lookAgain(layla);
  // The dialog from `putOnMarket` is still open on Layla's page, so she has to leave the signed
  // mandate before she can reach the contract.
  await layla.getByRole("button", { name: "Return to Signatures" }).click();
  await layla.getByRole("button", { name: /Purchase contract.*Ironwood/ }).click();
  await sign(layla, "Layla Haddad");
  // Daniel signed earlier, so hers is the second signature, and the executed document is expected
  // right after it.
  await expect(layla.getByRole("button", { name: "View executed document" })).toBeVisible();

  await desk(`/rooms/${id}/next`, {});
  await lookAgain(daniel);
  await expect(room).toContainText("Deposit due");
  await choose(daniel, "Briefing");
  await expect(daniel.getByText("Your briefing", { exact: true })).toBeVisible();
  // The click needs exactly one button of that name, so it also fails if the briefing offers more
  // than one thing to open.
  await daniel.getByRole("button", { name: "Open", exact: true }).click();
  await room.getByRole("tab", { name: "Payments" }).click();
  await room
    .getByLabel("Wire receipt file")
    .setInputFiles({ name: "receipt.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.4 paid") });
  await room.getByPlaceholder("Transfer reference").fill("T-4411");
  await room.getByRole("button", { name: "Submit payment evidence" }).click();
  await expect(room).toContainText("Your receipt (ref. T-4411) was received");
  await desk(`/rooms/${id}/next`, { until: "completed" });
  await lookAgain(daniel);
  await expect(room).toContainText("Transaction Completed");
  await room.getByRole("tab", { name: /^Documents/ }).click();
  await expect(room.getByRole("button", { name: "Open executed contract" })).toBeVisible();
});

// No request to the Desk is made here: the mandate that waits for a signature must come from the
// state in which the House begins each test. The notes are typed before the mandate is opened and
// read again after BACK, so a form that is built anew without its text would fail.
test("a mandate is signed beside the form for another sale, which keeps what was typed", async ({ browser }) => {
  const layla = await terminalOf(browser, "layla");
  await layla.getByRole("textbox", { name: "Message" }).fill("Show my disposals");
  await layla.keyboard.press("Enter");
  const panel = layla.getByRole("complementary", { name: "Panel" });
  const notes = panel.getByLabel("Notes for the Desk");
  await notes.fill("A quiet sale, please.");
  await panel.getByRole("button", { name: "Sign the mandate" }).click();
  await panel.getByRole("button", { name: /^Disposal mandate/ }).click();
  await sign(layla, "Layla Haddad");
  await layla.getByRole("button", { name: "Return to Signatures" }).click();
  await panel.getByRole("button", { name: "BACK", exact: true }).click();
  await expect(notes).toHaveValue("A quiet sale, please.");
  // The signed mandate must no longer be offered on the form to which she returns.
  await expect(panel.getByRole("button", { name: "Sign the mandate" })).toHaveCount(0);
});
