/*
 * Disturbs a signed-in member's page and checks who is seated afterwards and what is left of their
 * work. Sessions end, links and other tabs bring in another seat, terms change, parts of the
 * application disappear and the House can't be reached. The trouble is made on the server through
 * desk() and the house helpers, or in the browser through page.route() and init scripts, before
 * the step that meets it, and where a retry is to succeed it is lifted first. expectTerminal()
 * then tells whose terminal is open.
 */
import {
  acceptTerms,
  askSomething,
  choose,
  desk,
  enterWithCode,
  expect,
  expectTerminal,
  expireSession,
  GATE,
  mailSignIn,
  signInElsewhere,
  signOut,
  TERMINAL,
  takeAway,
  test,
} from "./house";

test("an expired session is renewed over the open workspace", async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // Opened before the session ends, so that there is something underneath which the renewal could
  // lose.
  await choose(page, "Security & Active Devices");
  await expect(page.getByRole("tab", { name: /Devices/ })).toBeVisible();
  await expireSession(page);
  const dialog = page.getByRole("dialog", { name: "Session expired" });
  await expect(dialog.getByText("SESSION EXPIRED")).toBeVisible();
  // The dialog lies above the one that was open, and Escape is no way around it.
  await page.keyboard.press("Escape");
  // A second press, because the first might have closed one layer and left the next one open to
  // it. The tab found again further down shows that neither reached the dialog below.
  await page.keyboard.press("Escape");
  await dialog.getByPlaceholder("ACCESS CODE").fill("ZQ-LAYLA-FAMILY");
  await page.keyboard.press("Enter");
  await expect(dialog).toBeHidden();
  await expect(page.getByRole("tab", { name: /Devices/ })).toBeVisible();
  // A reload proves that the renewed session was kept and isn't just held by the open page.
  await page.reload();
  await expectTerminal(page, "Layla Haddad");
});

test("renewing an expired session as somebody else starts the page afresh, and each finds their own words", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const words = page.getByRole("textbox", { name: "Message" });
  await words.fill("Sell the villa");
  // The second round brings the first member back. They must find "Sell the villa" again, although
  // the other member has meanwhile written "Buy a flat" in the same field of the same browser.
  for (const [code, member, own] of [
    ["ZQ-DANIEL-CREEK", "Daniel Okafor", ""],
    ["ZQ-LAYLA-FAMILY", "Layla Haddad", "Sell the villa"],
  ] as const) {
    // Ends the sessions on the server alone; the browser learns of it with the reload.
    await desk("/sessions/end-all", {});
    await page.reload();
    await expect(page.getByText("SESSION EXPIRED")).toBeVisible();
    await page.getByPlaceholder("ACCESS CODE").fill(code);
    await page.keyboard.press("Enter");
    await expectTerminal(page, member);
    await expect(words).toHaveValue(own);
    // Gives the next seat something of somebody else's that it could wrongly be shown.
    await words.fill("Buy a flat");
  }
});

test("what opens while a member signs in again waits until they have", async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await expireSession(page);
  const code = page.getByRole("dialog", { name: "Session expired" }).getByPlaceholder("ACCESS CODE");
  // Half the code is in the field when another dialog is asked for. The rest is typed without a
  // click, so it lands in the field only if the focus hasn't been taken away.
  await code.fill("ZQ-LAYLA");
  await page.evaluate(() => window.dispatchEvent(new CustomEvent("zq:open-security-devices")));
  await page.keyboard.type("-FAMILY");
  await expect(code).toHaveValue("ZQ-LAYLA-FAMILY");
  await page.keyboard.press("Enter");
  // The request to open the dialog wasn't dropped, but carried out after the sign-in.
  await expect(page.getByRole("tab", { name: /Devices/ })).toBeVisible();
});

test("a link changes seats only once the member has said so; a dead one isn't worth a question", async ({
  context,
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // A page of the same context shares cookies and storage, so the member is signed in here as
  // well.
  const opened = await context.newPage();
  await opened.goto(`${TERMINAL}#token=dead`);
  await expectTerminal(opened, "Layla Haddad");
  // Staying comes first, since the second round needs the first member still in their seat to be
  // asked at all.
  for (const [choice, member] of [
    ["Stay as Layla Haddad", "Layla Haddad"],
    ["Continue as Daniel Okafor", "Daniel Okafor"],
  ] as const) {
    // Going to an address that differs in its fragment alone doesn't load the page anew. The blank
    // page in between makes each link a real start.
    await opened.goto("about:blank");
    await opened.goto(`${TERMINAL}#token=${await signInElsewhere("ZQ-DANIEL-CREEK")}`);
    await opened.getByRole("button", { name: choice }).click();
    await expectTerminal(opened, member);
  }
});

test("neither a meeting's way back nor an open page's address signs in somebody else; one's own other desk opens", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const fragment = `#token=${await signInElsewhere("ZQ-DANIEL-CREEK")}`;
  // Encoded, the fragment travels inside the query as the way back. Left as it is, its "#" would
  // begin the fragment of the meeting's own address.
  await page.goto(`${TERMINAL}meet/x?return_to=${encodeURIComponent(`/${fragment}`)}`);
  await page.getByRole("link", { name: "← RETURN TO DESK" }).click();
  await expectTerminal(page, "Layla Haddad");
  // The terminal is already open, so this changes the fragment without loading the page. The token
  // must vanish from the address, or the reload that follows could still take it up.
  await page.goto(TERMINAL + fragment);
  await expect(page).toHaveURL(TERMINAL);
  await page.reload();
  await expectTerminal(page, "Layla Haddad");

  await choose(page, "Security & Active Devices");
  await page.getByRole("tab", { name: /Desks/ }).click();
  await page.getByRole("button", { name: "Open via SSO" }).click();
  // The page may just be leaving for the other desk.
  await expect.poll(() => page.evaluate(() => localStorage.getItem("zorv_me")).catch(() => "")).toContain("CL-1002");
  await expect(page.getByRole("dialog")).toBeHidden();
  await expectTerminal(page, "Layla Haddad");
});

test("a mailed link of somebody else's asks before it takes a member's place, one's own doesn't", async ({ page }) => {
  await enterWithCode(page, "ZQ-YUSUF-FAMILY");
  await expectTerminal(page, "Yusuf Haddad");
  // The link leads to the seat that is already taken, so the terminal must open without a
  // question.
  await page.goto(await mailSignIn("yusuf@haddad.example"));
  await expectTerminal(page, "Yusuf Haddad");

  await page.goto(await mailSignIn("mei@tanaka.example"));
  const question = page.getByRole("alertdialog");
  // The question has to name both: who is signed in now, and who would be.
  await expect(question).toContainText(/signed in as Yusuf Haddad.*signs you in as Mei Tanaka/);
  await question.getByRole("button", { name: "Stay as Yusuf Haddad" }).click();
  await expectTerminal(page, "Yusuf Haddad");
  // Staying must have left the session itself alone, and not just the page that was on screen.
  await page.reload();
  await expectTerminal(page, "Yusuf Haddad");
});

test("a House that fails for a moment doesn't sign anybody out", async ({ page }) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  // A 503 says nothing about whether the session is good. The page has to ask again instead of
  // sending the member to the gate.
  await desk("/refuse-next", { path: "/auth/me", status: 503, detail: "One moment." });
  await page.reload();
  await expectTerminal(page, "Daniel Okafor");
});

test("a browser that keeps nothing lets members in, also one after another, and sends their messages", async ({
  context,
  page,
}) => {
  // Runs in each new document before the page's own scripts, so the storage is denied from the
  // very start.
  await context.addInitScript(() => {
    const denied = () => {
      throw new DOMException("The request was denied.", "SecurityError");
    };
    const refused = ["localStorage", "sessionStorage", "indexedDB", "BroadcastChannel"];
    // The getter throws as soon as the name is read. Code that merely tests whether
    // window.localStorage exists fails too, as it can in a browser that blocks storage.
    for (const each of refused) Object.defineProperty(window, each, { get: denied });
  });
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await choose(page, "Messages & Email");
  await page.getByRole("navigation", { name: "Conversations" }).getByText("Omar Rahimi").click();
  await page.getByRole("textbox", { name: "Message" }).fill("Is Thursday still fine?");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("log").getByText("Is Thursday still fine?")).toBeVisible();
  // Changing seats must work as well when nothing about the former member could be stored.
  await expireSession(page);
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await expectTerminal(page, "Daniel Okafor");
});

test("a second tab that changes seat locks the first, whatever is open there", async ({ context, page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  // An open dialog in the first tab, which the lock has to cover and not wait for.
  await choose(page, "Security & Active Devices");
  await expect(page.getByRole("tab", { name: /Devices/ })).toBeVisible();

  const otherTab = await context.newPage();
  await enterWithCode(otherTab, "ZQ-DANIEL-CREEK");
  await expectTerminal(otherTab, "Daniel Okafor");
  await expect(page.getByText("ANOTHER SEAT SIGNED IN", { exact: true })).toBeVisible();
  await page.keyboard.press("Escape");
  // Escape must not lift the lock, and the focus stays on the one way on, which the next Enter
  // then takes.
  await expect(page.getByRole("button", { name: "RELOAD" })).toBeFocused();
  await page.keyboard.press("Enter");
  // Both tabs share one session, so the first comes back in the seat that the second has taken.
  await expectTerminal(page, "Daniel Okafor");
});

test("terms that change while the terminal is open come up at once, and what was being written is there after them", async ({
  page,
}) => {
  await enterWithCode(page, "ZQ-YUSUF-FAMILY");
  await expectTerminal(page, "Yusuf Haddad");
  await choose(page, "Real Estate Intelligence & Management");
  await page.getByRole("button", { name: "+ Add Property" }).click();
  const title = page.getByLabel("PROPERTY TITLE / NICKNAME");
  await title.fill("Beach hut");
  // One more request is made to meet the new terms, so that they can turn up in more than one
  // answer at a time.
  await desk("/refuse-next", { path: "/auth/seats", status: 428, detail: "Accept the platform terms first." });
  await desk("/terms/publish", {});
  await askSomething(page);
  await acceptTerms(page, "Yusuf Haddad");
  await expect(title).toHaveValue("Beach hut");
  await page.getByRole("button", { name: "Add to Asset Book" }).click();
  // The form didn't just keep its text: it can still be sent after the terms are accepted.
  await expect(page.getByRole("article", { name: "Beach hut" })).toBeVisible();
  await expectTerminal(page, "Yusuf Haddad");
});

test("a dialog whose code is gone from the server reloads the page once, and then fails alone", async ({ page }) => {
  // The file is gone before the member enters, so the terminal meets the gap on its first start.
  takeAway(/SecurityDevicesModal.*\.js/);
  let starts = 0;
  page.on("request", (request) => {
    if (request.isNavigationRequest() && request.url().startsWith(TERMINAL)) starts += 1;
  });
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  // One start is the ordinary one, the other is the page's own attempt to get a newer build.
  await expect.poll(() => starts).toBe(2);
  await expectTerminal(page, "Daniel Okafor");
  // The reply begins and then stalls, so it is still running while the dialog fails. A reload at
  // that point would cut it off.
  await desk("/concierge/next", { text: `The first words. ${"And more follow. ".repeat(200)}`, stall_after: 400 });
  await page.getByRole("textbox", { name: "Message" }).fill("Tell me everything");
  await page.keyboard.press("Enter");
  await choose(page, "Security & Active Devices");
  await expect(page.getByText("This part could not be shown.")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("log").getByText(/The first words\. And more/)).toBeVisible();
  await expect(page.getByRole("button", { name: "Stop" })).toBeVisible();
  // Still two: opening the missing dialog shows a message in its place and doesn't start the page
  // again.
  expect(starts).toBe(2);
  await choose(page, "Security & Active Devices");
  const reload = page.getByRole("button", { name: "Reload" });
  await expect(reload).toBeVisible();
  // Gives the file back before the member's own reload, which can then succeed.
  takeAway(undefined);
  await reload.click();
  await expectTerminal(page, "Daniel Okafor");
  await choose(page, "Security & Active Devices");
  await expect(page.getByRole("tab", { name: /Devices/ })).toBeVisible();
});

test("a new build under an open page rings and answers nobody whom its member couldn't see, and cuts no reply short", async ({
  page,
}) => {
  takeAway(/(inlineCards|CallLayer)-/);
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  const field = page.getByRole("textbox", { name: "Message" });
  // Stays unsent while the calls fail. The Enter near the end of the test sends it, so the text
  // must have outlasted both of them.
  await field.fill("What do you have by the creek?");
  await page.getByRole("button", { name: "Start Zorv Qent video call" }).click();
  const notStarted = page.getByText("The call could not be started.");
  await expect(notStarted).toBeVisible();
  // Collects the meetings that have a ring state, as the House knows them; those without one are
  // filtered out.
  const rings = async () => {
    const { meetings } = await desk<{ meetings: { ring: string }[] }>("/meetings");
    return meetings.map(({ ring }) => ring).filter(Boolean);
  };
  expect(await rings()).toEqual([]);
  // The first message has to be gone, or the same check after the incoming call would be met by
  // the old one.
  await expect(notStarted).toBeHidden();
  await desk("/meetings/ring", { client: "CL-1003" });
  await page.getByTestId("incoming-call-accept").click();
  await expect(notStarted).toBeVisible();
  // The call is still ringing: accepting it without the code to show it must not count as an
  // answer.
  expect(await rings()).toEqual(["ringing"]);
  await page.getByTestId("incoming-call-decline").click();

  const inline_card = { card_type: "listing", title: "Your villa" };
  // The card arrives in a slow reply, and its code is missing. The last words show that the text
  // went on to its end past the failed part.
  await desk("/concierge/next", {
    text: `It began well. ${"More words. ".repeat(60)}That was all.`,
    events: [{ ui_directive: { type: "inline_card", inline_card } }],
    pace_ms: 100,
  });
  await field.press("Enter");
  await expect(page.getByRole("log").getByText("This part could not be shown.")).toBeVisible();
  await expect(page.getByRole("log").getByText(/That was all\./)).toBeVisible();
});

test("a half-written offer outlasts a new build that has taken a part of the page away", async ({ page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await page.goto(`${TERMINAL}?panel=zqlistings&listing_id=ZQ-2101`);
  await page.getByRole("button", { name: "Make an Offer", exact: true }).first().click();
  const amount = page.getByRole("textbox", { name: "Proposed offer amount in AED" });
  await amount.fill("3 million");
  // Taken away once the offer is open, so that nothing but sharing runs into the gap.
  takeAway(/UniversalShareModal.*\.js/);
  await page.getByRole("button", { name: "Share", exact: true }).click();
  await expect(page.getByRole("button", { name: "Reload" })).toBeVisible();
  // Closes the part that failed. The offer beneath it must stay open with its amount.
  await page.keyboard.press("Escape");
  await expect(amount).toHaveValue("3 million");
});

test("a page whose application can't be loaded says so", async ({ page }) => {
  let starts = 0;
  page.on("request", (request) => {
    if (request.isNavigationRequest()) starts += 1;
  });
  await page.route(/\/assets\/startGate.*\.js/, (route) => route.abort());
  // The page first tries again by itself.
  await page.goto(GATE).catch(() => {});
  // The first start and one more by the page itself. After that it has to stop and say what is
  // wrong.
  await expect.poll(() => starts).toBe(2);
  await expect(page.getByText(/Zorv Qent could not be loaded/)).toBeVisible();
  // Lifted before the press, so that trying again can lead to the gate.
  await page.unroute(/\/assets\/startGate.*\.js/);
  await page.getByRole("button", { name: "Try again" }).click();
  await expect(page.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
});

test("a stale build is cleared away before the application starts", async ({ page }) => {
  await page.goto(GATE);
  // By then it has noted its own build.
  await expect(page.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
  // Plants what an earlier build would leave behind: a cache of its files and its version mark.
  // Done any sooner, the page would have written its own version over it.
  await page.evaluate(async () => {
    await caches.open("an earlier build's files");
    localStorage.setItem("zq_app_version", "20250101-v1");
  });
  // Counted from here on, so the two starts are this reload and the one the page adds after
  // clearing up.
  let starts = 0;
  page.on("request", (request) => {
    if (request.isNavigationRequest()) starts += 1;
  });
  // The page starts again by itself while this reload is still under way.
  await page.reload().catch(() => {});
  await expect.poll(() => starts).toBe(2);
  await expect(page.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
  // The poll was content as soon as it saw two. Asked again with the gate on screen, the number
  // shows that the page isn't caught in a loop of reloads.
  expect(starts).toBe(2);
  expect(await page.evaluate(() => caches.keys())).not.toContain("an earlier build's files");
});

test("a House that can't be reached keeps nobody's session, and is told at the gate, too", async ({ page }) => {
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  await page.route("**/api/**", (route) => route.abort());
  await page.reload();
  await expect(page.getByText("The desk is unreachable right now.")).toBeVisible();
  // Retry then leads straight back to the terminal without a code, so the failed start hasn't
  // thrown the session away.
  await page.unroute("**/api/**");
  await page.getByRole("button", { name: "Retry" }).click();
  await expectTerminal(page, "Daniel Okafor");

  await signOut(page);
  // A page that is still on its way would ask past the broken line.
  const enter = page.getByRole("button", { name: "Enter", exact: true });
  // Waits until the gate has loaded, so that the line breaks under a finished page and the sign-in
  // is what fails.
  await enter.waitFor();
  await page.route("**/api/**", (route) => route.abort());
  await enter.click();
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await expect(page.getByText("The desk is unreachable right now.")).toBeVisible();
  await page.unroute("**/api/**");
  await page.getByRole("button", { name: "Retry" }).click();
  // The session wasn't made the first time, so Retry leads back to the code field, which is filled
  // in again.
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await expectTerminal(page, "Daniel Okafor");
});

test("a phone takes its own road: the terminal asks for the code itself", async ({ browser }) => {
  // A context of its own has no session from elsewhere, and the narrow viewport makes the page
  // take the phone's way in.
  const page = await (await browser.newContext({ viewport: { width: 390, height: 780 } })).newPage();
  await page.goto(TERMINAL);
  await page.getByRole("button", { name: "Dismiss install banner" }).click();
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-OMAR-BROKER");
  await page.keyboard.press("Enter");
  // A valid code of the wrong kind is refused with its reason, and the field stays ready for
  // another one.
  await expect(page.getByRole("alert")).toHaveText("Access code does not have Client permissions.");
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await expectTerminal(page, "Daniel Okafor");
});
