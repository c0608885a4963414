/*
 * Loses the House's answer after the work is done and checks that the work is there once, whether
 * the member presses again, the page is reloaded or the browser repeats the request itself. The
 * refusal is set up through desk() before the press that is to meet it, and results are counted at
 * the House or after a reload. The last two tests deal with what hasn't been sent yet: texts,
 * files and voice notes that must outlast an expired session, an attempt to leave or an
 * interruption, until the member sends or gives them up.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { TOTP } from "otpauth";
import {
  acceptTerms,
  askSomething,
  choose,
  desk,
  enterWithCode,
  expect,
  expectTerminal,
  expireSession,
  GATE,
  signOut,
  TERMINAL,
  test,
} from "./house";

/** The House does what it is asked, and its answer is lost: on the way, or by a gateway that has given up. */
const loseAnswer = (path: string, how: { break_off: true } | { cut_line: true } | { status: 504 }) =>
  desk("/refuse-next", { path, method: "POST", after_work: true, ...how });

/** The browser then sends the request again by itself. */
async function cutLine(page: Page, path: string): Promise<void> {
  // The refusal waits for a POST to this path, so the GET below doesn't use it up. That GET goes
  // past the cache and is read to its end, which leaves an open connection for the next request to
  // reuse.
  await loseAnswer(path, { cut_line: true });
  // It does so on a connection that was used before, and a busy machine may have let them all end.
  await page.evaluate(async () => (await fetch("/", { cache: "no-store" })).text());
}

/**
 * Leaves the conversation open with its message field at hand. The name may stand in the list more
 * than once, hence the first match.
 */
async function openTalk(page: Page): Promise<void> {
  await choose(page, "Messages & Email");
  await page.getByRole("navigation", { name: "Conversations" }).getByText("Heron Tower 1204").first().click();
}

/** Writes an offer, which goes out with a press on the button that is answered. */
async function writeOffer(page: Page) {
  // The button is handed back unpressed, so that the caller can set up the lost answer after the
  // page has loaded and the form is filled.
  await page.goto(`${TERMINAL}?panel=zqlistings&listing_id=ZQ-2101`);
  await page.getByRole("button", { name: "Make an Offer", exact: true }).first().click();
  await page.getByRole("textbox", { name: "Proposed offer amount in AED" }).fill("3 million");
  return page.getByRole("button", { name: "Submit Offer to The Qent" });
}
const OFFERS = "/client/zorv-listings/ZQ-2101/offers";
/**
 * Asks the House and not the page, which could report one offer while two are stored.
 */
const countOffers = async () => (await desk<{ offers: unknown[] }>("/offers")).offers.length;

/** Answers the button that is there until the House has the file. */
async function attach(page: Page, name: string) {
  // The wait for the chooser has to start before the click that opens it, or the event could pass
  // unnoticed.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.getByRole("button", { name: "Attach a file" }).click(),
  ]);
  await chooser.setFiles({ name, mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.4 plan") });
  // This button stands for a file that is waiting. The caller gets it to press, or to watch until
  // it disappears.
  const remove = page.getByRole("button", { name: `Don't send ${name}` });
  await expect(remove).toBeVisible();
  return remove;
}

async function openNotes(page: Page): Promise<void> {
  await expect(page.getByRole("log")).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill("show my notes");
  await page.keyboard.press("Enter");
}

test("an offer, a note, a message and a file whose answers are lost are at the House once, also after a reload", async ({
  page,
}) => {
  test.slow();
  // Accepts the questions a page may raise on leaving, so that the navigations and reloads below
  // go through. Once there is a listener, it has to answer each dialog, or the page stands still.
  page.on("dialog", (question) => question.accept());
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");

  const offers = await countOffers();
  const submit = await writeOffer(page);
  await loseAnswer(OFFERS, { status: 504 });
  await submit.click();
  await expect(page.getByRole("alert")).toBeVisible();
  // The offer was stored at the first press, although the page showed an alert. The second press
  // must be taken for the same offer: the count goes from n to n + 1, not to n + 2.
  await submit.click();
  await expect(page.getByText(/^Formal offer recorded/)).toBeVisible();
  expect(await countOffers()).toBe(offers + 1);

  await page.goto(TERMINAL);
  await openNotes(page);
  const notes = page.getByRole("region", { name: "Notes" });
  await notes.getByRole("button", { name: "NEW NOTE" }).click();
  await page.keyboard.type("Move to the villa");
  await loseAnswer("/notes", { break_off: true });
  // Listening starts before the press. The reload has to wait for this failure, or it could cut
  // the request off itself, before the House had done its work.
  const lost = page.waitForEvent("requestfailed", (request) => request.url().endsWith("/notes"));
  await notes.getByRole("button", { name: "SAVE" }).click();
  await lost;
  await page.reload();
  await openNotes(page);
  // Nothing is typed again after the reload: the note must have been kept in the browser. Saving
  // it a second time may not make a second note.
  await notes.getByRole("button", { name: "SAVE" }).click();
  await expect(notes.getByText("SAVED")).toBeVisible();
  await expect(notes.getByRole("button", { name: /Move to the villa/ })).toHaveCount(1);

  await openTalk(page);
  // Runs inside the page, so the request goes out from the page's own origin. The id is needed
  // because the paths to be refused belong to this one conversation.
  const cid = await page.evaluate(async () => {
    const rows: { id: string; title?: string }[] = await (
      await fetch(`${location.origin}/api/messaging/conversations`)
    ).json();
    return rows.find(({ title }) => title === "Heron Tower 1204")?.id;
  });
  const said = page.getByRole("log").getByRole("article");
  const field = page.getByRole("textbox", { name: "Message" });
  const path = `/messaging/conversations/${cid}`;
  await loseAnswer(`${path}/messages`, { status: 504 });
  await field.fill("I bring the keys");
  await page.keyboard.press("Enter");
  // One or more will do for now, while the message is still being sent. The exact number is
  // checked after the reload, when the conversation has been fetched afresh.
  await expect(said.filter({ hasText: "I bring the keys" })).not.toHaveCount(0);
  await page.reload();
  await openTalk(page);
  await expect(said.filter({ hasText: "I bring the keys" })).toHaveCount(1);

  await loseAnswer(`${path}/attach`, { break_off: true });
  // The inner await waits until the file is there with its button; the outer one waits until that
  // button is gone again, although the upload's answer never arrived.
  await expect(await attach(page, "plan.pdf")).toHaveCount(0);
  await expect(page.getByRole("log").getByText("plan.pdf")).toHaveCount(1);

  // Refused outright, without any work done. The member must be told that the file wasn't saved.
  await desk("/refuse-next", { path: `${path}/attachments`, status: 404 });
  await page.getByRole("log").getByRole("button", { name: "plan.pdf" }).click();
  await expect(page.getByText("This file could not be saved.")).toBeVisible();
});

test("one press is one offer or one message, though the line is cut and the browser sends it again by itself", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const offers = await countOffers();
  const submit = await writeOffer(page);
  // Comes right before the press, as the connection it leaves open may be closed again after a
  // while.
  await cutLine(page, OFFERS);
  await submit.click();
  await expect(page.getByText(/^Formal offer recorded in Deal Room/)).toBeVisible();
  // The member pressed once and the request arrived twice. The House has to recognise the repeat,
  // so the count rises by one.
  expect(await countOffers()).toBe(offers + 1);

  await openTalk(page);
  await cutLine(page, "/messaging/conversations");
  await page.getByRole("textbox", { name: "Message" }).fill("I bring the keys");
  await page.keyboard.press("Enter");
  const said = page.getByRole("log").getByRole("article").filter({ hasText: "I bring the keys" });
  await expect(said).not.toHaveCount(0);
  await page.reload();
  await openTalk(page);
  await expect(said).toHaveCount(1);
});

test("a cut line costs nobody their new password or backup codes, and a Mac's folder is in the vault once, by its name", async ({
  page,
}, testInfo) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // A Mac may hand over names in decomposed form, where "é" is an "e" followed by a combining
  // accent. The same name then differs in its bytes from the one typed at a keyboard.
  const folder = testInfo.outputPath("Résidence".normalize("NFD"));
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, "Résumé.txt".normalize("NFD")), "Four rooms");
  await cutLine(page, "/workspace/upload-folder");
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.getByRole("button", { name: "FOLDER" }).click(),
  ]);
  await chooser.setFiles(folder);
  // The check needs a single match, so a folder that was taken in twice would fail here.
  await expect(page.getByRole("button", { name: /^Remove / })).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill("@résumé");
  // A list with one pattern asks for exactly one option. The search text isn't decomposed as the
  // file's name was, and must still find it.
  await expect(page.getByRole("option")).toHaveText([/Résumé\.txt/]);

  await choose(page, "Security & Active Devices");
  await page.getByRole("tab", { name: "Password & 2FA" }).click();
  await page.getByLabel("Current password").fill("a quiet house by the sea");
  await page.getByLabel("New password").fill("a loud house by the sea");
  // When the repeat arrives, the current password has already been replaced. Judged afresh it
  // would be refused, and the member would be told that nothing had changed.
  await cutLine(page, "/auth/password/set");
  await page.getByRole("button", { name: "Save Password" }).click();
  await expect(page.getByText("Argon2id seat password updated.")).toBeVisible();

  await page.getByRole("button", { name: "Configure Authenticator App" }).click();
  const secret = await page.getByText(/^[A-Z2-7]{32}$/).innerText();
  // The secret shown on the page is enough to work out a valid code, as an authenticator app does.
  // It holds for a short time, so it is made just before it is used.
  await page.getByLabel("6-digit code from the app").fill(new TOTP({ secret }).generate());
  // The repeat brings a code that has already been used, and must still end with all ten backup
  // codes on the page.
  await cutLine(page, "/auth/mfa/totp/confirm");
  await page.getByRole("button", { name: "Activate 2FA" }).click();
  await expect(page.getByText(/^\d{4}-\d{4}$/)).toHaveCount(10);
});

test("no way out drops what waits without a question; a text outlasts its session, and refused in the end it is in its field again", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await openTalk(page);
  const field = page.getByRole("textbox", { name: "Message" });
  const away = { path: "/messaging/conversations", method: "POST" };
  // Refuses often enough that the page's own retries don't get the message through before the
  // refusals are withdrawn.
  await desk("/refuse-next", { ...away, status: 503, times: 99 });
  await field.fill("I bring the keys");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("outbox-pending-msg")).toBeVisible();
  // Now a file waits beside the unsent text, and signing out has to ask first.
  await attach(page, "plan.pdf");
  await signOut(page);
  await page
    .getByRole("alertdialog", { name: "Not everything is saved" })
    .getByRole("button", { name: "Stay" })
    .click();

  await expireSession(page);
  const expired = page.getByRole("dialog", { name: "Session expired" });
  await expired.getByRole("button", { name: "EXIT TO GATE" }).click();
  // The way out of the expired session asks as well, and staying keeps both the dialog and what
  // waits.
  await expired.getByRole("button", { name: "Stay" }).click();
  // The reload is put on a timer so that evaluate() can return before the page is asked to leave.
  // Awaited directly, it would hang on the very question this test wants to see.
  const [question] = await Promise.all([
    page.waitForEvent("dialog"),
    page.evaluate(() => void setTimeout(() => location.reload())),
  ]);
  expect(question.type()).toBe("beforeunload");
  await question.accept();

  // Takes back what is left of the 99 refusals, so that the message meets the final 422 and not
  // another 503, which would be tried again.
  await desk("/refuse-next/withdraw", {});
  await desk("/refuse-next", { ...away, status: 422, detail: "That is too long." });
  await expired.getByPlaceholder("ACCESS CODE").fill("ZQ-LAYLA-FAMILY");
  await page.keyboard.press("Enter");
  await openTalk(page);
  // A refusal for good isn't retried. Its reason stands in the label, and a press brings the text
  // back into the field.
  await page.getByRole("button", { name: "Not sent · That is too long · Tap to edit" }).click();
  await expect(field).toHaveValue("I bring the keys");

  await desk("/refuse-next", { ...away, status: 503, times: 99 });
  // Pressed without a click into the field: taking the text back must have put the focus there.
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("outbox-pending-msg")).toBeVisible();
  await signOut(page);
  await page.getByRole("button", { name: "Exit and lose it" }).click();
  await expect(page).toHaveURL(GATE);
});

test("a voice note that another conversation or new terms interrupt stays the member's to send", async ({ page }) => {
  // Granted in advance, or the browser would ask and the recording wouldn't start.
  await page.context().grantPermissions(["microphone"]);
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await openTalk(page);
  const unsent = page.getByRole("button", { name: "Not sent · Tap to retry" });
  const record = async () => {
    await page.getByTestId("voice-record-btn").click();
    // Waiting for the first second makes sure that there is something recorded to lose.
    await expect(page.getByTestId("voice-record-timer")).toHaveText("0:01");
  };
  const other = page.getByRole("navigation", { name: "Conversations" }).getByText("Haddad Family Office").first();
  await record();
  await other.click();
  // The heading is awaited first. Before the switch the button isn't there either, and its absence
  // would prove nothing.
  await expect(page.getByRole("heading", { name: "Haddad Family Office", exact: true })).toBeVisible();
  await expect(unsent).toBeHidden();
  await page.getByRole("navigation", { name: "Conversations" }).getByText("Heron Tower 1204").first().click();
  // The note belongs to the conversation it was spoken in, where it waits for a press and isn't
  // sent by itself.
  await unsent.click();
  await expect(page.getByTestId("voice-speed-pill")).toBeVisible();
  await expect(unsent).toBeHidden();

  await record();
  // The terms change at the House in the middle of the recording. Once they are accepted, the
  // interrupted note must be offered again.
  await desk("/terms/publish", {});
  await askSomething(page);
  await acceptTerms(page, "Layla Haddad");
  await expect(unsent).toBeVisible();
});
