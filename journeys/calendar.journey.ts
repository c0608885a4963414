/*
 * Tests the calendar from a member's side and from the Desk's. In the first test one member
 * orders, cancels, accepts, exports, edits and blocks, each step leaving the calendar ready for
 * the next. In the second a member and the Desk have their calendars open at once, and a change on
 * one side has to appear on the other without a reload. Days are counted from today and found by
 * their `data-day` attribute.
 */
import { addDays, houseTimeText } from "../src/ui/formats/houseTime";
import { choose, desk, enterWithCode, expect, expectTerminal, signInElsewhere, TERMINAL, test } from "./house";

/**
 * The first ten characters are the date in House time. The machine's own date could be a day off
 * around midnight.
 */
const today = houseTimeText(new Date()).slice(0, 10);
/** In the month on screen, or right after it. */
const day = addDays(today, 3);

test("a member answers the House, takes its appointment elsewhere, keeps their own entries and a week free", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await page.getByRole("textbox", { name: "Message" }).fill("show my calendar");
  await page.keyboard.press("Enter");
  const cell = (of: string) => page.locator(`[data-day="${of}"]`);
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();

  const order = page.getByLabel("CALENDAR CONCIERGE");
  // Who orders something else while it asks, typed or by a button, doesn't want it.
  for (const asked of [addDays(day, 1), day]) {
    await order.fill(`Florist on ${asked}`);
    await order.press("Enter");
    // The order names no hour, so the question has to state the one that will be used. The entry
    // must later stand at the same 15:00.
    await expect(page.getByText(`Shall I add “Florist” on ${asked} at 15:00?`)).toBeVisible();
  }
  await press("Unblock date");
  // The reply is awaited before the day is checked, since a missing florist proves nothing until
  // the press has been dealt with.
  await expect(page.getByText(/Nothing is blocked on \S+, so nothing was removed\.$/)).toBeVisible();
  await expect(cell(day)).not.toContainText("Florist");
  // Nothing is typed here: Enter alone must bring the same question back.
  await order.press("Enter");
  await expect(page.getByText(`Shall I add “Florist” on ${day} at 15:00?`)).toBeVisible();
  // One Tab from the field has to reach the button that agrees, which Enter then presses.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect(cell(day)).toContainText("15:00 Florist");
  await order.fill(`Cancel the florist on ${day}`);
  await page.keyboard.press("Enter");
  // What is asked has the focus, and may be answered by typing on.
  await expect(page.getByRole("button", { name: "Keep", exact: true })).toBeFocused();
  // Enter by itself would press the focused `Keep`. Typing `yes` first must lead to the removal
  // instead.
  await page.keyboard.type("yes");
  await page.keyboard.press("Enter");
  await expect(cell(day)).not.toContainText("Florist");

  await cell(addDays(today, 2)).getByTitle("Open this day").first().click();
  const accept = page.getByRole("button", { name: "ACCEPT" });
  await accept.click();
  await expect(accept).toHaveAttribute("aria-pressed", "true");
  // The wait begins before the press and without `await`, or a quick download could be over before
  // anyone listens.
  const file = page.waitForEvent("download");
  await press("EXPORT .ICS");
  expect((await file).suggestedFilename()).toMatch(/^AP-\d+\.ics$/);

  await cell(day).getByText("Call the gardener").click();
  await page.getByLabel("What is it?").fill("Call the florist");
  await press("Save");
  await expect(cell(day)).toContainText("09:00 Call the florist");
  // Opened again to see that the new name left the duration of 15 as it was.
  await cell(day).getByText("Call the florist").click();
  await expect(page.getByLabel("Duration")).toHaveValue("15");
  await press("Close");

  await cell(day).getByTitle("Open this day").first().click();
  await press("+ BLOCK DATE / OOO");
  // The start isn't typed, because the form was opened from `day`. Up to `day` + 6 that makes
  // seven days, with both ends counted.
  await page.getByLabel("End Date").fill(addDays(day, 6));
  await press("Block Date");
  await expect(cell(day)).toContainText("BLOCKED");
  // At a month's end she is away on that day already.
  // A press in the moment in which a row appears was aimed at another one, and counts for none.
  await page.waitForTimeout(600);
  await page.getByRole("button", { name: "UNBLOCK", exact: true }).first().click();
  await expect(cell(day)).not.toContainText("BLOCKED");
});

test("a call that the House moves stands at its new hour at once, whatever is being typed, and the bell leads to its day", async ({
  page,
  browser,
}) => {
  const token = await signInElsewhere("ZQ-DANIEL-CREEK");
  // A context of his own keeps his session apart from the Desk's. Its time zone is far from the
  // House's, so the hours expected below show up only if the page writes House time and not the
  // browser's.
  const daniel = await (await browser.newContext({ timezoneId: "Pacific/Auckland" })).newPage();
  await daniel.goto(`${TERMINAL}#token=${token}`);
  await choose(daniel, "Calendar");
  const cell = (of: string) => daniel.locator(`[data-day="${of}"]`);
  await cell(addDays(today, 1)).click({ position: { x: 40, y: 60 } });
  // This form stays open while a call arrives and is moved, and must still hold its text
  // afterwards.
  await daniel.getByLabel("What is it?").fill("Half typed");

  await enterWithCode(page, "ZQ-NADIA-DESK");
  await choose(page, "House Calendar");
  await page.getByRole("button", { name: "+ ARRANGE VIDEO CALL" }).click();
  await page.getByLabel("Video call subject / briefing title").fill("Terms of the loft");
  await page.getByLabel("Time", { exact: true }).fill("23:00");
  await page.getByLabel(/^Invitee emails/).fill("daniel@okafor.example");
  await page.getByRole("button", { name: "Schedule video call" }).click();
  // The call's date was left as the form had it, so the whole grid is searched. Waiting here also
  // makes sure that he has the call before it moves.
  await expect(daniel.getByRole("grid")).toContainText("23:00 Terms of the loft");

  await page.getByRole("grid").getByText("Terms of the loft").click();
  await page.getByLabel("Date", { exact: true }).fill(day);
  await page.getByLabel("Time", { exact: true }).fill("09:15");
  await page.getByRole("button", { name: "Move", exact: true }).click();
  await expect(cell(day)).toContainText("09:15 Terms of the loft");
  await expect(daniel.getByLabel("What is it?")).toHaveValue("Half typed");

  // He can't come, and the Desk sees it go.
  await expect(page.getByRole("grid")).toContainText("Terms of the loft");
  // The entry is still half typed, so closing it asks first and needs the `Discard`.
  await daniel.getByRole("button", { name: "Close", exact: true }).click();
  await daniel.getByRole("button", { name: "Discard" }).click();
  await daniel.getByLabel("CALENDAR CONCIERGE").fill(`cancel my calls on ${day}`);
  await daniel.keyboard.press("Enter");
  await daniel.getByRole("button", { name: "Remove", exact: true }).click();
  await expect(daniel.getByRole("grid")).not.toContainText("Terms of the loft");
  await expect(page.getByRole("grid")).not.toContainText("Terms of the loft");

  // Fifty days on lies beyond even a six-week view that contains today, so the cell can be found
  // only once the alert has led to its day.
  await desk("/calendar", { client: "CL-1003", title: "Keys", start_at: `${addDays(today, 50)}T11:00` });
  await daniel.getByRole("button", { name: /^ALERTS|^Alerts|Notifications/ }).click();
  await daniel.getByText("Keys").first().click();
  await expect(cell(addDays(today, 50))).toContainText("11:00 Keys");
});
