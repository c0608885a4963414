/*
 * Checks that signing out in one window reaches the other windows of the same browser context:
 * live microphones and cameras, notifications, the member's banner and a paper opened on its own.
 * An init script records the media tracks each page opens, and listens later asks whether one is
 * still live. Each effect is first shown to be present, because its absence after signOut would
 * otherwise prove nothing.
 */
import type { Page } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, signOut, TERMINAL, test } from "./house";

declare global {
  interface Window {
    /** Whatever microphones and cameras the page has opened. */
    opened: MediaStreamTrack[];
  }
}

/**
 * Playwright runs this inside each page before the page's own scripts, so it can't use variables
 * from this module and every navigation starts a fresh list.
 */
const noteDevices = () => {
  const { mediaDevices } = navigator;
  // The original is kept before it is replaced below, and bound because getUserMedia throws when
  // called without its mediaDevices.
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  window.opened = [];
  mediaDevices.getUserMedia = async (wanted) => {
    const stream = await open(wanted);
    window.opened.push(...stream.getTracks());
    return stream;
  };
};
/**
 * A track is "live" until it is stopped and "ended" afterwards, so one forgotten track is enough
 * to return true.
 */
const listens = (page: Page) => page.evaluate(() => window.opened.some(({ readyState }) => readyState === "live"));

test("after EXIT in one window no other hears, sees or shows the member, and their meeting's link lets nobody in", async ({
  context,
  page,
}) => {
  // Triples the time limit, as three windows, a meeting and a dictation have to start.
  test.slow();
  await context.addInitScript(noteDevices);
  await context.grantPermissions(["notifications", "microphone", "camera"], { origin: new URL(TERMINAL).origin });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const open = async () => {
    const window = await context.newPage();
    await window.goto(TERMINAL);
    await expectTerminal(window, "Layla Haddad");
    return window;
  };
  const calling = await open();
  await calling.getByRole("button", { name: "HOME", exact: true }).click();
  await calling.getByTestId("home-meeting-start-btn").click();
  await expect(calling.getByText("MEETING · IN")).toBeVisible();
  const dictating = await open();
  await dictating.getByRole("button", { name: "Dictate" }).click();
  await expect(dictating.getByRole("button", { name: "Finish dictating" })).toBeVisible();
  for (const window of [calling, dictating]) expect(await listens(window)).toBe(true);

  // Notifications belong to the service worker's registration and not to a window, so they can
  // outlast the page and have to be counted there.
  const shown = () =>
    calling.evaluate(async () => (await (await navigator.serviceWorker.ready).getNotifications()).length);
  await calling.evaluate(async () =>
    (await navigator.serviceWorker.ready).showNotification("Your villa", { body: "AED 12,000,000" }),
  );
  await expect.poll(shown).toBe(1);

  await page.bringToFront();
  await signOut(page);
  for (const window of [calling, dictating]) {
    await expect(window.getByRole("alertdialog", { name: "SIGNED OUT IN ANOTHER TAB" })).toBeVisible();
    await expect.poll(() => listens(window)).toBe(false);
    await expect(window.getByRole("banner")).toHaveCount(0);
  }
  await expect.poll(shown).toBe(0);

  const { meetings } = await desk<{ meetings: { link: string }[] }>("/meetings");
  const { pathname, search } = new URL(meetings[0]?.link ?? "");
  // Only path and query are taken from the link, so it opens on the terminal under test. The path
  // begins with a slash, hence the last character of TERMINAL is cut off.
  await calling.goto(TERMINAL.slice(0, -1) + pathname + search);
  await calling.getByLabel("YOUR NAME").fill("Somebody");
  await calling.getByLabel(/Encrypted WebRTC/).check();
  await calling.getByRole("button", { name: "JOIN THE MEETING" }).click();
  // The calling window was signed in before. Now it has to give a name and wait like any stranger,
  // though it holds the meeting's link.
  await expect(calling.getByText("Waiting for the host to admit you…")).toBeVisible();
});

test("a paper that is open in a window of its own closes with EXIT, also after a reload of the terminal", async ({
  context,
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Account");
  // The wait begins before the click, since the event could be missed if the window opened first.
  // It is awaited only afterwards.
  const opening = context.waitForEvent("page");
  await page.getByRole("button", { name: "DOWNLOAD PDF" }).click();
  const paper = await opening;
  // A reload discards the page's variables, including any reference to the window it opened, so
  // closing the paper can't depend on one.
  await page.reload();
  await expectTerminal(page, "Layla Haddad");
  expect(paper.isClosed()).toBe(false);
  await signOut(page);
  await expect.poll(() => paper.isClosed()).toBe(true);
});
