/*
 * Checks in a browser that news from the House reaches a member through the bell and through push
 * messages. Both tests sign in as the same member, cause something through `desk` or a push, and
 * compare what the page shows with what the Desk reports. pushesTo does the slow preparation once
 * and returns a function that delivers a push and presses its notification, which the second test
 * calls for each action.
 */
import type { Page, Worker } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, TERMINAL, test } from "./house";

/** Sends the page's worker push messages, and presses what it shows for them. */
async function pushesTo(page: Page) {
  const context = page.context();
  // A push needs a registered worker, so the page's own has to be ready before its registration is
  // looked up.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  const devtools = await context.newCDPSession(page);
  // The listener has to be in place before `ServiceWorker.enable` below, which makes the browser
  // report its registrations. In the other order the first report could be missed, and the promise
  // would stay pending.
  const registered = new Promise<string>((resolve) => {
    devtools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations }) => {
      const own = registrations.find(({ scopeURL, isDeleted }) => scopeURL === TERMINAL && !isDeleted);
      if (own) resolve(own.registrationId);
    });
  });
  await devtools.send("ServiceWorker.enable");
  const registrationId = await registered;
  const isOwn = (worker: Worker) => worker.url().startsWith(TERMINAL);
  // A worker that already runs is taken from the list, because its event has passed and waiting
  // for it would hang.
  const worker = context.serviceWorkers().find(isOwn) ?? (await context.waitForEvent("serviceworker", isOwn));
  return async (push: object, action: string) => {
    const origin = new URL(TERMINAL).origin;
    await devtools.send("ServiceWorker.deliverPushMessage", { origin, registrationId, data: JSON.stringify(push) });
    const shown = () =>
      page.evaluate(async () => (await (await navigator.serviceWorker.ready).getNotifications()).length);
    // Exactly one notification may show, so one left over from an earlier push would fail the next
    // call unless the new one replaces it.
    await expect.poll(shown).toBe(1);
    // The function runs in the worker and can't see variables out here, so `action` is handed over
    // as an argument.
    await worker.evaluate(async (action) => {
      // biome-ignore lint/suspicious/noExplicitAny: the worker's scope has types of its own
      const scope = globalThis as any;
      const [notification] = await scope.registration.getNotifications();
      const press = new scope.NotificationEvent("notificationclick", { notification, action });
      // A press that no hand made may neither wait nor bring a window to the front.
      press.waitUntil = () => {};
      scope.WindowClient.prototype.focus = async () => {};
      scope.dispatchEvent(press);
    }, action);
  };
}

test("a decision of the Desk rings the bell, changes the open list, leads into its room, and a viewing is confirmed in place", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const unread = page.getByTestId("notification-unread-badge");
  // Waiting for a digit keeps an empty badge from being read as 0. The later checks are relative
  // to this count: from 3 it goes to 4 with the pause, and back to 3 once the news is opened.
  await expect(unread).toHaveText(/\d/);
  const before = Number(await unread.textContent());

  await choose(page, "Deal Rooms");
  // Checked before the pause as well, so that the later match proves a change in a list that was
  // open all along.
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

test("a push message is marked read where the member is, or answered in its conversation, and the way back leads back", async ({
  page,
}) => {
  await page.context().grantPermissions(["notifications"], { origin: new URL(TERMINAL).origin });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Deal Rooms");
  const press = await pushesTo(page);
  const ofLayla = () => desk<{ conversations: { id: string; unread: number }[] }>("/messaging/CL-1001");
  // The conversation must have something unread, or its fall to 0 would prove nothing. If none is
  // found, the poll below sees undefined instead of 0 and fails.
  const unread = (await ofLayla()).conversations.find((each) => each.unread > 0);
  const push = { title: "Farah Mansour", body: "Are you there?", conversation_id: unread?.id };

  await press(push, "mark_read");
  await expect.poll(async () => (await ofLayla()).conversations.find(({ id }) => id === unread?.id)?.unread).toBe(0);
  // Marking as read must leave the member in Deal Rooms. The reply further down does move her, and
  // adds a `cid` to the address that going back takes away again.
  await expect(page.locator("[data-native-route=deals]")).toBeVisible();

  await press(push, "reply");
  await expect(page.getByRole("textbox", { name: "Message" })).toBeFocused();
  await expect(page).toHaveURL(new RegExp(`cid=${unread?.id}`));
  await page.goBack();
  await expect(page.locator("[data-native-route=deals]")).toBeVisible();
  await expect(page).not.toHaveURL(/cid/);
});
