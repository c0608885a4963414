/*
 * Files a scanned PDF by chat at phone width, opens it from the conversation and looks at a pixel
 * of the drawn page.
 */
import { desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("a scanned deed that a member files on a phone can be read there", async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  await page.locator('input[type="file"]').first().setInputFiles("src/ui/pdf/samples/scans.pdf");
  const message = page.getByRole("textbox", { name: "Message" });
  await message.fill("Keep this in my vault");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("log").getByText("scans.pdf is in your Vault.")).toBeVisible();
  await expect(page.getByRole("button", { name: "Sell through the House" })).toBeHidden();
  // The concierge's answer is set before the message that calls for it, so the button for the file
  // doesn't depend on how the message is understood.
  await desk("/concierge/next", { text: '§OPEN§{"query":"scans"}' });
  await message.fill("Open the document scans.pdf");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "scans.pdf pdf" }).click();

  const scan = page.getByRole("region", { name: "Page 1 of 3" }).locator("canvas");
  await expect(scan).toBeVisible();
  // Its lower half is black, if the site has the decoder.
  const isDark = (canvas: HTMLCanvasElement) =>
    (canvas.getContext("2d")?.getImageData(canvas.width / 2, canvas.height * 0.75, 1, 1).data[0] ?? 255) < 100;
  // The function runs in the browser and reads one pixel, halfway across and three quarters down.
  // Red below 100 counts as dark; a canvas without a context counts as 255, so it fails.
  expect(await scan.evaluate(isDark)).toBe(true);
});
