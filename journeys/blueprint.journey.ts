/*
 * Takes one project of the Private Office from a saved draft to its submission, mostly by
 * keyboard. Each stage builds on what the one before left: three fields are filled and one is
 * undone, a fourth is left half typed over a reload, and the workspace then has to show the same
 * draft and submit it.
 */
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("a project is corrected by keyboard beside the conversation, left half typed, and handed over from the workspace", async ({
  page,
}) => {
  await desk("/private-office", { on: true });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // Playwright ignores `exact` for a regular expression, so the patterns for the start of a name
  // can go through the same helper.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const resume = button(/^RESUME SAVED BLUEPRINT/);
  await button("PRIVATE OFFICE").click();
  await resume.press("Enter");
  for (const field of ["Business", "Jurisdiction", "Target market"]) {
    await button(`${field}: Unspecified`).press("Enter");
    await page.keyboard.type("Boats in Dubai");
    await page.keyboard.press("Enter");
    await expect(button(`${field}: Boats in Dubai`)).toBeFocused();
  }
  await expect(page.getByText("Saved ✓")).toBeVisible();
  // Undo takes back the last of the three fields and no more; Jurisdiction is checked further down
  // and still has its value.
  await button("UNDO LAST CHANGE").press("Enter");
  await expect(button("Target market: Unspecified")).toBeVisible();
  await button("Timeline: Unspecified").press("Enter");
  // No Enter follows, so this text was never confirmed. It must still come back after the reload,
  // in an open text box.
  await page.keyboard.type("By Ma");

  await page.reload();
  await resume.press("Enter");
  const timeline = page.getByRole("textbox", { name: "Timeline" });
  await expect(timeline).toHaveValue("By Ma");
  // This isn't confirmed with Enter either. `Save & Close` has to take it in, which the button
  // `Timeline: By May` proves later.
  await timeline.fill("By May");
  await page.getByRole("button", { name: "Close Booking of the family's boats" }).press("Enter");
  await button("Save & Close").press("Enter");
  await expect(timeline).toBeHidden();

  await choose(page, "Private Office");
  await button("RESUME DRAFT").press("Enter");
  await expect(button("Timeline: By May")).toBeVisible();
  await expect(button("Jurisdiction: Boats in Dubai")).toBeVisible();
  await button(/^SCOPE OF MANDATE/).press("Enter");
  await page.keyboard.type("Everything that floats");
  await button("SUBMIT TO THE HOUSE").press("Enter");
  await expect(page.getByRole("tabpanel", { name: /^IN MOTION/ })).toContainText("Booking of the family's boats");
  await page.getByRole("tab", { name: /^MY PROJECTS/ }).press("Enter");
  const project = page.getByRole("listitem").filter({ hasText: "Booking of the family's boats" });
  await expect(project).toContainText(/submitted/i);
  await project.getByRole("button", { name: /Booking of the family's boats/ }).press("Enter");
  await expect(button("SCOPE OF MANDATE: Everything that floats")).toBeVisible();
});
