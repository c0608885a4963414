/*
 * Tests video calls between separate browser pages: ringing, admitting, effects, transcripts and
 * where a call lies on the screen. A member's page starts most of the calls, `meetings` asks the
 * Desk for the link, and follow brings a second person in through it. sees then proves that video
 * really arrives, so it belongs after both sides are in. The tests take the first meeting in the
 * list for their own, so no other may stand before it.
 */
import type { Browser, Page } from "@playwright/test";
import {
  acceptTerms,
  askSomething,
  desk,
  enterWithCode,
  expect,
  expectTerminal,
  expireSession,
  TERMINAL,
  test,
} from "./house";

interface Meeting {
  id: string;
  link: string;
  ring: string;
  here: string[];
}
const meetings = async () => (await desk<{ meetings: Meeting[] }>("/meetings")).meetings;

async function laylasTerminal(page: Page): Promise<void> {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
}

/** Somebody follows a meeting's link in a browser of their own. */
async function follow(browser: Browser, link: string, name: string, atStart = () => {}): Promise<Page> {
  // A new context has none of the member's cookies or storage, so whoever follows the link comes
  // without her session.
  const page = await (await browser.newContext()).newPage();
  // An init script runs only in documents loaded after it is added, so it has to come before
  // `goto`.
  await page.addInitScript(atStart);
  const { pathname, search } = new URL(link);
  // Keeps the link's path and query but opens them on the terminal under test. The path begins
  // with a slash, so the one that ends TERMINAL is cut off.
  await page.goto(TERMINAL.slice(0, -1) + pathname + search);
  await page.getByLabel("YOUR NAME").fill(name);
  await page.getByLabel(/Encrypted WebRTC/).check();
  await page.getByRole("button", { name: "JOIN THE MEETING" }).click();
  return page;
}

/**
 * Without `exact`, a region whose name merely contains the word would match too.
 */
const callOf = (page: Page) => page.getByRole("region", { name: "Call", exact: true });
const tileOf = (page: Page, name: string) => callOf(page).getByTestId("call-tile").filter({ hasText: name });

/** A picture comes in, and goes on coming. */
async function sees(page: Page, name: string): Promise<void> {
  const framesOf = () =>
    tileOf(page, name)
      .locator("video")
      .evaluate((video) => (video as HTMLVideoElement).getVideoPlaybackQuality().totalVideoFrames);
  await expect(tileOf(page, name)).toBeVisible();
  // A single count could come from a picture that has since frozen. If it reads 40 here, it has to
  // reach 41 or more.
  const before = await framesOf();
  await expect.poll(framesOf).toBeGreaterThan(before);
}

test("a member rings the House, and works on with the call in its corner, whatever else asks for an answer", async ({
  page,
  browser,
}) => {
  // Triples the test's time limit, which has to cover two browsers and several interruptions of
  // the call.
  test.slow();
  await laylasTerminal(page);
  await page.getByRole("button", { name: "Start Zorv Qent video call" }).click();
  await expect(page.getByText("Ringing counterparty…")).toBeVisible();
  await expect.poll(async () => (await meetings())[0]?.ring).toBe("ringing");
  // An empty list would leave `id` and `link` empty and the next request without a meeting. The
  // poll above has ruled that out.
  const [{ id = "", link = "" } = {}] = await meetings();
  await desk(`/meetings/${id}/accept`, {});
  await expect(page.getByText("Connected · Zorv Qent Desk")).toBeVisible();
  const house = await follow(browser, link, "Nadia");
  await sees(page, "Nadia");
  // Each direction is checked by itself, because video can arrive on one side and fail on the
  // other.
  await sees(house, "PRIVATE CLIENT");

  await page.keyboard.press("Escape");
  await expect(page.getByRole("button", { name: "EXPAND" })).toBeVisible();
  // Whatever the window's width, the corner leaves the composer free.
  await page.getByRole("textbox").first().fill("Is the terrace quiet?");
  for (const width of [1000, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    // A trial click makes the usual checks, among them that nothing covers the button, but doesn't
    // press. The question therefore stays in the composer for the next width.
    await page.getByRole("button", { name: "INSTRUCT" }).click({ trial: true });
  }
  await page.keyboard.press("Control+k");
  await page.getByRole("dialog").getByRole("button", { name: "MUTE", exact: true }).click();
  // The mute was pressed in a dialog over the shrunken call, so the proof that it took effect is
  // read from the other side's tile.
  await expect(tileOf(house, "PRIVATE CLIENT")).toContainText("MUTED");
  await page.keyboard.press("Escape");

  // New terms come out in the middle of the call. After she has asked something and accepted them,
  // the other side must still receive new frames.
  await desk("/terms/publish", {});
  await askSomething(page);
  await acceptTerms(page, "Layla Haddad");
  await sees(house, "PRIVATE CLIENT");

  await expireSession(page);
  const expired = page.getByRole("dialog", { name: "Session expired" });
  // `UNMUTE` and not `MUTE`: the call goes on behind the expired session and has kept the state
  // set earlier.
  await expect(expired.getByRole("button", { name: "UNMUTE" })).toBeVisible();
  await expired.getByPlaceholder("ACCESS CODE").fill("ZQ-LAYLA-FAMILY");
  await page.keyboard.press("Enter");
  await expect(expired).toBeHidden();
  // Frames alone don't show that she stayed, since she could have left and come back. A second
  // arrival would add another line about joining, and the locator below fails when it matches two
  // elements.
  await sees(house, "PRIVATE CLIENT");
  // She has never been away.
  await expect(house.getByText("PRIVATE CLIENT has joined.")).toBeAttached();
  await page.getByRole("button", { name: "END", exact: true }).click();
  await expect(tileOf(house, "PRIVATE CLIENT")).toHaveCount(0);
});

test("a guest without an account waits at the door, is admitted, and both see and write to each other", async ({
  page,
  browser,
}) => {
  test.slow();
  await laylasTerminal(page);
  await page.getByRole("button", { name: "HOME", exact: true }).click();
  await page.getByTestId("home-meeting-start-btn").click();
  await expect(page.getByText("MEETING · IN")).toBeVisible();
  // Read only once the member is in the meeting, so that the list already has it.
  const [{ link = "" } = {}] = await meetings();
  const guest = await follow(browser, link, "Omar");
  await expect(guest.getByText("Waiting for the host to admit you…")).toBeVisible();
  await page.getByRole("button", { name: "ADMIT" }).click();
  await sees(page, "Omar");
  await sees(guest, "PRIVATE CLIENT");

  await guest.getByRole("button", { name: "CHAT" }).click();
  await guest.getByPlaceholder("Message everyone in call…").fill("Can you hear me?");
  await guest.keyboard.press("Enter");
  // The 1 is the guest's message, which came while the member's chat was closed.
  await page.getByRole("button", { name: "CHAT (1)" }).click();
  await expect(page.getByText("Can you hear me?")).toBeVisible();

  await page.getByRole("button", { name: "HOST", exact: true }).click();
  await page.getByRole("button", { name: "REMOVE" }).click();
  await expect(guest.getByText(/^Removed from the meeting by/)).toBeVisible();
  // A removed guest first reads who did it. The closing page comes only after they press `LEAVE`.
  await guest.getByRole("button", { name: "LEAVE" }).click();
  await expect(guest.getByRole("heading", { name: "You left the meeting" })).toBeVisible();
});

test("without the model for backgrounds others go on seeing a member, who reads why their room shows", async ({
  page,
  context,
  browser,
}) => {
  test.slow();
  // Without a GPU, a large picture would make the effects give up for another reason.
  await page.addInitScript(() => {
    const { mediaDevices } = navigator;
    // The browser's function fails when called apart from its object, so it is bound before it is
    // replaced.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    // Only the picture's size is changed. A request without video keeps its falsy value, so asking
    // for sound alone doesn't open the camera.
    mediaDevices.getUserMedia = (wanted) => open({ ...wanted, video: wanted?.video && { width: 160, height: 120 } });
  });
  await laylasTerminal(page);
  // The page's worker asks for it, not the page.
  await context.route("**/segmentation/**", (route) => route.fulfill({ status: 404 }));
  await page.getByRole("button", { name: "HOME", exact: true }).click();
  await page.getByTestId("home-meeting-start-btn").click();
  await expect(page.getByText("MEETING · IN")).toBeVisible();
  const [{ link = "" } = {}] = await meetings();
  const guest = await follow(browser, link, "Omar");
  await page.getByRole("button", { name: "ADMIT" }).click();
  await page.getByRole("button", { name: "EFFECTS" }).click();
  await page.getByRole("button", { name: "SOFT BLUR" }).click();
  await expect(page.getByText("The background could not load (background model missing (404")).toBeVisible();
  // The failure may cost the effect but not the picture, so the guest must still get new frames.
  await sees(guest, "PRIVATE CLIENT");
});

/** A recogniser that hears what the test says; our browser has none that works. */
function hearOnCommand(): void {
  // The whole function is sent into the page as an init script, so it can use nothing from outside
  // its body. `said` belongs to the page, not to one recogniser, and only grows: after two
  // sentences the handler gets both.
  const said: SpeechRecognitionResult[] = [];
  class StandIn {
    onresult = (_: object) => {};
    start() {
      window.addEventListener("spoken", (event) => {
        // A result is a list of alternatives that also carries `isFinal`, hence an array of one
        // with a property added to it.
        said.push(Object.assign([{ transcript: (event as CustomEvent).detail }], { isFinal: true }) as never);
        this.onresult({ results: said });
      });
    }
    stop() {}
    abort() {}
  }
  Object.assign(window, { SpeechRecognition: StandIn });
}
const say = (page: Page, words: string) =>
  page.evaluate((detail) => void window.dispatchEvent(new CustomEvent("spoken", { detail })), words);

test("what was said in a call stands in everybody's copilot, and in the member's Vault afterwards", async ({
  page,
  browser,
}) => {
  test.slow();
  await page.addInitScript(hearOnCommand);
  await laylasTerminal(page);
  await page.getByRole("button", { name: "Start Zorv Qent video call" }).click();
  await expect(page.getByText("MEETING · IN")).toBeVisible();
  const [{ link = "" } = {}] = await meetings();
  const house = await follow(browser, link, "Nadia", hearOnCommand);
  await sees(page, "Nadia");

  await page.getByRole("button", { name: "COPILOT" }).click();
  await page.getByRole("button", { name: "TRANSCRIBE" }).click();
  // Words spoken before a recogniser has started find no listener and are lost, so the test waits
  // until the other page has taken up the transcription.
  await expect(house.getByRole("button", { name: "● RECONNECTING" })).toBeVisible();
  await say(page, "The terrace is what I like.");
  // Escape between her two sentences must not stop the listening.
  await page.keyboard.press("Escape");
  await say(house, "It looks out on the fairway.");
  await say(page, "Let us see it on Sunday.");
  // A list of patterns demands exactly three items in this order, so the sentences of both pages
  // have to be merged as they were said.
  await expect(house.getByRole("listitem")).toHaveText([/terrace/, /fairway/, /Sunday/]);

  await callOf(page).getByRole("button", { name: "END", exact: true }).click();
  await expect(callOf(page)).toHaveCount(0);
  await page.getByRole("button", { name: "VAULT", exact: true }).first().click();
  await page.getByRole("button", { name: /^Meeting record/ }).click();
  // Looks for the other side's sentence, which shows that the record holds more than the member's
  // own words.
  await expect(page.getByText("It looks out on the fairway.")).toBeVisible();
});

test("the House rings a member, whose answer counts in all their windows", async ({ page, context }) => {
  await laylasTerminal(page);
  const other = await context.newPage();
  // The second page shares the context and so the session, which is why no code is entered.
  await other.goto(TERMINAL);
  await expectTerminal(other, "Layla Haddad");
  const field = page.getByRole("textbox", { name: "Message" });
  await field.pressSequentially("Half a sentence");
  await desk("/meetings/ring", { client: "CL-1001", title: "Your villa" });
  const prompt = (window: Page) => window.getByRole("alertdialog", { name: "Incoming video call" });
  await expect(prompt(other)).toContainText("Zorv Qent Desk — Your villa");
  await expect(prompt(page)).toBeVisible();
  // The prompt may not take the focus from a sentence that is being typed.
  await expect(field).toBeFocused();
  // From wherever they are, the next step leads to the answer.
  for (const answer of ["ACCEPT", "DECLINE"]) {
    await page.keyboard.press("Tab");
    await expect(prompt(page).getByRole("button", { name: answer })).toBeFocused();
  }
  // The loop stopped at `DECLINE`, so Enter declines. The focus then returns to the sentence, and
  // the prompt in the other window goes too.
  await page.keyboard.press("Enter");
  await expect(field).toBeFocused();
  await expect(prompt(other)).toHaveCount(0);
  expect((await meetings())[0]?.ring).toBe("declined");
});

test("on a phone a call that rings, runs or lies in its corner is never below the open bell", async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await laylasTerminal(page);
  const bell = page.getByTestId("notification-bell");
  const drawer = page.getByTestId("notification-drawer");
  await bell.click();
  await desk("/meetings/ring", { client: "CL-1001", title: "Your villa" });
  const accept = page.getByTestId("incoming-call-accept");
  // The trial fails if the open drawer covers the button, and leaves the call ringing for the next
  // check.
  await accept.click({ trial: true });
  // Opened anew, it lies on top of what was there.
  await bell.click();
  await bell.click();
  await expect(drawer).toBeVisible();
  await accept.click();
  await expect(page.getByText("MEETING · IN")).toBeVisible();
  // The drawer is hidden by the full call but not closed: once Escape has shrunk the call, it
  // shows again without a press on the bell.
  await expect(drawer).toBeHidden();
  await page.keyboard.press("Escape");
  await expect(drawer).toBeVisible();
  // The reverse check: the call in its corner may not cover the drawer's last entry.
  await drawer.getByText("OPEN IN SPLIT VIEW").last().click({ trial: true });
  await page.getByRole("button", { name: "END", exact: true }).click();
  await expect(callOf(page)).toHaveCount(0);
  await page.getByTestId("notification-drawer-close").click();
  await expect(drawer).toBeHidden();
});
