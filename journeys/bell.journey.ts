import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

test("a decision of the Desk rings the bell, changes the open list, leads into its room, and a viewing is confirmed in place", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const unread = page.getByTestId("notification-unread-badge");
  await expect(unread).toHaveText(/\d/);
  const before = Number(await unread.textContent());

  await choose(page, "Deal Rooms");
  await expect(page.locator("[data-native-route=deals]")).not.toContainText(/paused/i);
  await desk("/rooms/DR-1005/pause", {});
  await expect(unread).toHaveText(String(before + 1));
  await expect(page.locator("[data-native-route=deals]")).toContainText(/paused/i);

  await page.getByTestId("notification-bell").focus();
  await page.keyboard.press("Enter");
  const news = page.getByTestId("notification-item").filter({ hasText: "Your transaction is paused" });
  await news.getByRole("group").focus();
  await page.keyboard.press("Enter");
  await expect(page.getByText("DR-1005").first()).toBeVisible();
  await expect(unread).toHaveText(String(before));

  await page.getByTestId("notification-bell").click();
  await page.getByTestId("notif-action-confirm").click();
  await expect(page.getByTestId("notification-action-taken")).toHaveText("✓ ACTION COMPLETED: CONFIRM");
  const { viewings } = await desk<{ viewings: { status: string }[] }>("/viewings");
  expect(viewings[0]?.status).toBe("accepted");
});
