/*
 * Follows one member through two private invitations, from comparison to answers: the first is
 * asked about and passed on, the second saved and accepted, which opens a transaction room. The
 * steps build on each other, since the later counts and labels hold only once both homes are
 * answered. The desk helper then adds a third invitation from the House's side.
 */
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("private invitations are compared, shortlisted, asked about, passed on and answered, and one leads into a room", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Private Invitations 2");
  const book = page.getByTestId("client-invitations-book");
  // Names match as substrings by default, so without exact "Compare" would also find "Add to
  // compare" and "Leave compare".
  const button = (name: string) => book.getByRole("button", { name, exact: true });
  const home = (name: string) => book.getByRole("group", { name, exact: true });

  await button("Compare").click();
  for (const name of ["Saddle Row · Arabian Ranches", "Coral Terraces · Palm Jumeirah"]) {
    await home(name).getByRole("button", { name: "Add to compare" }).click();
  }
  const comparison = book.getByRole("region", { name: "Compared invitations" });
  await expect(comparison.getByRole("row", { name: /^Projected yield/ })).toContainText("6.5%");
  // Each compared home has its own Save. The last belongs to the second home added, the first
  // buttons below to the first.
  await comparison.getByRole("button", { name: "Save", exact: true }).last().click();
  await expect(book.getByText("Saved to your shortlist.")).toBeVisible();

  // From the keyboard alone: ask about the first, see the list, and find the question again.
  await comparison.getByRole("button", { name: "Request more information" }).first().focus();
  await page.keyboard.press("Enter");
  const question = book.getByRole("textbox", { name: "What would you like to know?" });
  await expect(question).toBeFocused();
  await page.keyboard.type("Is there a paddock?");
  await button("← Back to Invitations").click();
  await comparison.getByRole("button", { name: "Request more information" }).first().click();
  // The unsent question must survive the way back to the list.
  await expect(question).toHaveValue("Is there a paddock?");
  await page.keyboard.press("Enter");
  await expect(book.getByText("Your question is with the desk.")).toBeVisible();
  await button("← Back to Invitations").click();

  await comparison.getByRole("button", { name: "Reject" }).first().click();
  await button("Confirm pass").click();
  // Passing on one of two leaves a single home, too few to compare, so the prompt returns.
  await expect(book.getByText("Select two or more pending invitations")).toBeVisible();
  await button("Leave compare").click();
  await expect(home("Saddle Row · Arabian Ranches")).toContainText("PASSED");

  await home("Coral Terraces · Palm Jumeirah").click();
  await button("Open private preview dossier").click();
  // Matches only the beginning of the title.
  const preview = page.frameLocator('iframe[title^="Private preview"]');
  await expect(preview.getByText("What to weigh")).toBeVisible();
  await page.keyboard.press("Escape");
  await button("I'm interested").click();
  await button("Confirm — I'm interested").click();
  await expect(book.getByText(/^Your interest is on record\. Your transaction room is DR-/)).toBeVisible();

  // The desk has sent another meanwhile.
  await desk("/private-invitations", { client: "CL-1001" });
  await button("← Back to Invitations").click();
  await button("REFRESH").click();
  // Both earlier invitations are answered, so the one still waiting is the new arrival, which the
  // list shows after REFRESH.
  await expect(book.getByRole("tab", { name: "New — awaiting your review · 1" })).toBeVisible();
  await home("Coral Terraces · Palm Jumeirah").click();
  await button("Open Deal Room →").click();
  await expect(page.getByRole("heading", { name: /^Coral Terraces/, level: 2 })).toBeVisible();
  await expect(book).toBeHidden();
});
