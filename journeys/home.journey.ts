/*
 * Books a video call from the Desk, follows it from the home board into the meeting, and cancels
 * it again, with the member's page open throughout.
 */
import { addDays, houseTimeText } from "../src/ui/formats/houseTime";
import { desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("what the House books stands on the home board at once; its call is joined from the calendar above the Private Office", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const card = page.getByRole("region", { name: "YOUR CALENDAR" });
  await expect(card).toContainText("Nothing ahead");
  await expect(page.getByRole("button", { name: /^MARKET PULSE/ })).toBeVisible();

  // The first ten characters are the date in the House's time, not the machine's. Eleven o'clock
  // on the next day is ahead at whatever hour the test runs.
  const tomorrow = addDays(houseTimeText(new Date()).slice(0, 10), 1);
  const call = { client: "CL-1003", title: "Terms of the loft", start_at: `${tomorrow}T11:00`, video: true };
  const { id } = await desk<{ id: string }>("/calendar", call);
  await expect(card).toContainText("Terms of the loft");

  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await expect(page.getByRole("button", { name: /^MARKET PULSE/ })).toBeHidden();
  await card.getByRole("button", { name: "OPEN CALENDAR →" }).click();
  const calendar = page.getByRole("dialog", { name: "Your calendar" });
  await calendar.getByRole("button", { name: "AGENDA" }).click();
  await calendar.getByRole("button", { name: "● JOIN VIDEO CALL" }).click();
  await expect(calendar).toBeHidden();
  await expect(page.locator("iframe[src*='/meet/']")).toBeVisible();

  // The id from the booking cancels that same call, and the card must empty itself without a
  // reload.
  await desk(`/calendar/${id}/cancel`, {});
  await expect(card).toContainText("Nothing ahead");
});
