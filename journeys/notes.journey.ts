/*
 * Checks that a note survives interruptions and that a private attachment stays private. Both
 * tests reach the notes by a sentence in the composer. The first ends the sessions in mid-writing
 * and follows the unsaved text through a new sign-in, another panel and a reload, up to a saved
 * note with versions. The second changes a file between choosing and saving it, then searches the
 * documents as two different members.
 */
import { utimesSync, writeFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { desk, enterWithCode, expect, expectTerminal, signInElsewhere, test } from "./house";

async function openNotes(page: Page): Promise<void> {
  // What is sent before the conversation is there stays in the composer.
  await expect(page.getByRole("log")).toBeVisible();
  await page.getByRole("textbox", { name: "Message" }).fill("show my notes");
  await page.keyboard.press("Enter");
}

test("a note that is being written outlasts an expired session, another panel and a reload, and has a history", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await openNotes(page);
  const notes = page.getByRole("region", { name: "Notes" });
  const body = notes.getByRole("textbox", { name: "Note", exact: true });
  const save = notes.getByRole("button", { name: "SAVE" });
  await notes.getByRole("button", { name: "NEW NOTE" }).click();
  // No click is needed: NEW NOTE leaves the caret in the title, and this text later names the
  // note's row.
  await page.keyboard.type("Move to the villa");
  await body.click();
  await page.keyboard.type("Lift booked for ten");

  await desk("/sessions/end-all", {});
  // Another request may hear of it first, and its question lies over the button.
  await save.click({ timeout: 3000 }).catch(() => {});
  const dialog = page.getByRole("dialog", { name: "Session expired" });
  await dialog.getByPlaceholder("ACCESS CODE").fill("ZQ-LAYLA-FAMILY");
  await page.keyboard.press("Enter");
  await expect(dialog).toBeHidden();
  await page.getByRole("button", { name: "SOURCES" }).click();
  await expect(page.getByText("OPEN A VAULT DOCUMENT")).toBeVisible();
  // The page may ask whether to leave while a draft is unsaved. The handler has to be there before
  // the reload, which would otherwise wait for an answer.
  page.once("dialog", (question) => question.accept());
  await page.reload();

  await openNotes(page);
  // The draft is open again without being picked from a list, although no save has gone through
  // yet.
  await expect(body).toHaveText("Lift booked for ten");
  await notes.getByPlaceholder("Linked asset — type to search").fill("Fairway");
  await notes.getByRole("button", { name: /ZQ-2115/ }).click();
  await save.click();
  const row = notes.getByRole("button", { name: /Move to the villa/ });
  await expect(row).toContainText("asset ZQ-2115");

  await row.click();
  // The first save holds "ten" and this one "noon", so RESTORE v1 has to bring "ten" back.
  await body.fill("Lift booked for noon");
  await save.click();
  await row.click();
  await notes.getByRole("button", { name: "HISTORY" }).click();
  await notes.getByRole("button", { name: "RESTORE v1" }).click();
  await expect(body).toHaveText("Lift booked for ten");
});

test("a file goes with its note to the member alone, and one that has changed on the device since is asked for again", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await openNotes(page);
  const notes = page.getByRole("region", { name: "Notes" });
  const save = notes.getByRole("button", { name: "SAVE" });
  // The output path belongs to this test alone, so tests running side by side do not touch each
  // other's file.
  const plan = test.info().outputPath("plan.txt");
  writeFileSync(plan, "Three rooms");
  await notes.getByRole("button", { name: "NEW NOTE" }).click();
  await notes.locator("input[type=file]").setInputFiles(plan);
  await notes.getByRole("button", { name: "ONLY ME" }).click();
  // Only the file's times change, not its words. The browser remembers the modification time from
  // when the file was chosen and refuses to read it once that differs.
  utimesSync(plan, 0, 0);
  await save.click();
  await expect(notes.getByText("plan.txt can't be read any more. Attach it again.")).toBeVisible();
  // ONLY ME is not pressed again; the earlier choice has to hold for this second save.
  await notes.locator("input[type=file]").setInputFiles(plan);
  await save.click();
  await expect(notes.getByText("FILED TO THE VAULT — OCR RUNNING")).toBeVisible();

  // The token is fetched first and handed into the page, where the relative address leads to the
  // House. The search thus runs for the token's member, whoever is signed in on the page.
  const found = async (code: string) =>
    page.evaluate(
      async (token) => {
        const headers = { authorization: `Bearer ${token}` };
        return (await fetch("/api/documents/search?q=plan.txt", { headers })).json();
      },
      await signInElsewhere(code),
    );
  // An array here must match in length too, so the failed first save may not have left a second
  // copy.
  expect(await found("ZQ-LAYLA-FAMILY")).toMatchObject([{ title: "plan.txt" }]);
  expect(await found("ZQ-YUSUF-FAMILY")).toEqual([]);
});
