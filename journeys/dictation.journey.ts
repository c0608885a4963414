/*
 * Dictates twice into a message that already has text on both sides of the cursor, once normally
 * and once after a refusal, then sends the result.
 */
import { desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("a member dictates into the middle of a text, with the socket and without it", async ({ page }) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const field = page.getByRole("textbox", { name: "Message" });
  const dictate = async () => {
    await page.getByRole("button", { name: "Dictate" }).click();
    await expect(page.getByRole("button", { name: "Finish dictating" })).toBeVisible();
    await page.waitForTimeout(1500);
    await page.getByRole("button", { name: "Finish dictating" }).click();
    await expect(page.getByRole("button", { name: "Dictate" })).toBeVisible();
  };
  await field.fill("Hello. Thank you!");
  await page.keyboard.press("Home");
  // One press for each of the six characters of "Hello." puts the cursor right behind the full
  // stop.
  for (const _ of "Hello.") await page.keyboard.press("ArrowRight");
  await desk("/dictation/next", { text: "The villa, please." });
  await dictate();
  await expect(field).toHaveValue("Hello. The villa, please. Thank you!");

  // Refusal and text are both set before dictating starts, so the page meets the first and still
  // gets the second. The new words must follow "please.", where the last dictation ended.
  await desk("/dictation/next", { refuse: "provider_unavailable" });
  await desk("/dictation/next", { text: "With a beach." });
  await dictate();
  await expect(field).toHaveValue("Hello. The villa, please. With a beach. Thank you!");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("log")).toContainText("With a beach. Thank you!");
});
