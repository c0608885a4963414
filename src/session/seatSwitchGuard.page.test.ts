/*
 * Runs the guard in a frame of a real browser, while the test's own page acts as the other tab.
 * Both share one `localStorage`, and a change is announced only to the page that didn't make it.
 * So a test stores a token here, waits until the frame has heard of it, and then looks for the
 * notice there. Each test begins with the same seat stored, which the guest's test clears before
 * it opens its frame.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { SEAT_SWITCH_GUARD_ID, SEAT_SWITCH_RECHECK_MS } from "./seatSwitchGuard";
import { MEMBER_PROFILE_KEY, SESSION_TOKEN_KEY } from "./sessionStore";

/** This page plays the other tab: what it stores reaches the page in the frame by real storage events. */
async function openWatchingPage() {
  const frame = document.createElement("iframe");
  // The frame needs an address of this origin, or it would have another `localStorage`.
  frame.src = "/src/session/seatSwitchGuard.ts";
  frame.width = "900";
  frame.height = "600";
  document.body.append(frame);
  await new Promise((done) => frame.addEventListener("load", done, { once: true }));
  const view = frame.contentDocument;
  const page = view?.defaultView;
  if (!view || !page) throw new Error("The frame has no page.");

  view.body.innerHTML = `<main><input></main><dialog id="earlier">Earlier</dialog>`;
  // Evaluated in the frame, the import gives the frame's own instance of the module, so its
  // `blocked` flag ends with the frame and doesn't reach the next test.
  const guard: typeof import("./seatSwitchGuard") = await page.eval(`import("/src/session/seatSwitchGuard.ts")`);
  // The timer only notes the recheck; a test runs it by hand instead of waiting 400 ms.
  const setTimer = vi.fn((_run: () => void, _delay: number) => {});
  guard.installSeatSwitchGuard({ setTimer });
  return { frame, view, page, guard, setTimer, notice: () => view.getElementById(SEAT_SWITCH_GUARD_ID) };
}

/** Storage events come in order, so whatever was stored before has been heard too. */
async function untilHeardBy(page: Window): Promise<void> {
  const heard = new Promise<void>((done) => {
    page.addEventListener("storage", ({ key }) => key === "mark" && done());
  });
  // Storing an equal value raises no event, so the mark has to differ each time.
  localStorage.setItem("mark", String(performance.now()));
  await heard;
}

const token = (sub: string, role: string, signature = "s") => `h.${btoa(JSON.stringify({ sub, role }))}.${signature}`;
const store = (value: string) => localStorage.setItem(SESSION_TOKEN_KEY, value);

beforeEach(() => store(token("ada", "client")));

afterEach(() => {
  localStorage.clear();
  document.body.replaceChildren();
});

test("another seat in another tab locks the page until it is reloaded", async () => {
  const { frame, view, page, guard, notice } = await openWatchingPage();
  // Only the signature differs, so the identity stays `ada|client` and the page stays open.
  store(token("ada", "client", "renewed"));
  await untilHeardBy(page);
  expect([notice(), guard.isSeatBlocked()]).toEqual([null, false]);

  view.querySelector("input")?.focus();
  store(token("ada", "broker"));
  await untilHeardBy(page);
  expect(guard.isSeatBlocked()).toBe(true);
  expect(notice()?.textContent).toBe(
    "ANOTHER SEAT SIGNED IN" +
      "This browser is now signed in as broker in another tab. " +
      "This tab was opened as the previous seat — reload before continuing." +
      "RELOAD",
  );

  const reloaded = new Promise((done) => frame.addEventListener("load", done, { once: true }));
  // The input had the focus before the lock. Enter reloads only if the notice has taken the focus
  // to its button.
  await userEvent.keyboard("{Enter}");
  await reloaded;
  expect(frame.contentDocument?.getElementById(SEAT_SWITCH_GUARD_ID)).toBeNull();
});

test("what a locked page still sends goes out in the session it was opened in, and it signs nobody in or out", async () => {
  const { page } = await openWatchingPage();
  // This has to be the instance that the guard in the frame uses, since the kept session lives in
  // that module's state.
  const sessions: typeof import("./sessionStore") = await page.eval(`import("/src/session/sessionStore.ts")`);
  store(token("bo", "client"));
  localStorage.setItem(MEMBER_PROFILE_KEY, "{}");
  await untilHeardBy(page);
  // On locking, the guard keeps the old token, so the frame goes on reading that one although
  // another is stored.
  expect(sessions.getStoredToken()).toBe(token("ada", "client"));
  // The answer to a sign-in of the former member, or to their refusal of the terms, may still be on its way.
  sessions.storeToken(token("ada", "client", "renewed"));
  sessions.storeMember({ name: "Ada" });
  sessions.clearStoredSession();
  expect([SESSION_TOKEN_KEY, MEMBER_PROFILE_KEY].map((key) => localStorage.getItem(key))).toEqual([
    token("bo", "client"),
    "{}",
  ]);
});

test("a guest's page stays nobody's, whoever signs in and out beside it", async () => {
  localStorage.clear();
  const { page, setTimer, notice } = await openWatchingPage();
  const sessions: typeof import("./sessionStore") = await page.eval(`import("/src/session/sessionStore.ts")`);
  // The kept empty text isn't null, so the guard compares it, and not the event's old token, with
  // the new one. It names no seat, and there is nothing to lose.
  sessions.keepOwnSession("");
  store(token("bo", "client"));
  await untilHeardBy(page);
  expect(sessions.getStoredToken()).toBe("");
  localStorage.removeItem(SESSION_TOKEN_KEY);
  await untilHeardBy(page);
  // The sign-out has set a recheck that carries the other person's token as the old one. Judged by
  // that, the guest would be told of a sign-out.
  for (const [recheck] of setTimer.mock.calls) recheck();
  expect(notice()).toBeNull();
});

test.each([
  ["stays signed out", undefined, "SIGNED OUT IN ANOTHER TAB"],
  ["signs in as the same seat again", token("ada", "client", "again"), undefined],
  ["signs in as another seat", token("bo", "client"), "ANOTHER SEAT SIGNED IN"],
])("after a sign-out the other tab %s", async (_what, next, caption) => {
  const { page, setTimer, notice } = await openWatchingPage();
  localStorage.removeItem(SESSION_TOKEN_KEY);
  if (next) store(next);
  await untilHeardBy(page);
  expect(notice()).toBeNull();
  // Only the removal sets a recheck. A sign-in after it has no old value, so its own event locks
  // nothing.
  expect(setTimer).toHaveBeenCalledExactlyOnceWith(expect.any(Function), SEAT_SWITCH_RECHECK_MS);

  // The recheck compares the token from before the removal with what is stored when it runs, so
  // the same seat with a new signature passes. Without a notice the caption below is `undefined`.
  setTimer.mock.lastCall?.[0]();
  expect(notice()?.getAttribute("aria-label")).toBe(caption);
});

test.each([
  ["the same seat", token("ada", "client", "again"), undefined],
  ["another seat", token("bo", "client"), "ANOTHER SEAT SIGNED IN"],
  ["nobody", "", "SIGNED OUT IN ANOTHER TAB"],
])("a page that the way back shows as it was left, with %s signed in by now", async (_who, next, caption) => {
  const { page, notice } = await openWatchingPage();
  page.dispatchEvent(new PageTransitionEvent("pagehide", { persisted: true }));
  // No page hears of what it stores itself.
  page.localStorage.setItem(SESSION_TOKEN_KEY, next);
  // Only a page shown again with `persisted` compares the token noted at `pagehide` with the
  // stored one; no storage event has told it of the change.
  page.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  expect(notice()?.getAttribute("aria-label")).toBe(caption);
});

test("no dialog, key or drop gets past the notice", async () => {
  const { view, page, notice } = await openWatchingPage();
  // A modal dialog that is open already lies in the browser's top layer, so the notice has to be
  // opened as a modal one too, and after it.
  view.querySelector<HTMLDialogElement>("#earlier")?.showModal();
  store(token("bo", "client"));
  await untilHeardBy(page);
  const reload = notice()?.querySelector("button");
  // The point is the middle of the 900 by 600 frame.
  const onTop = () => notice()?.contains(view.elementFromPoint(450, 300));
  expect([onTop(), view.activeElement]).toEqual([true, reload]);

  // Should Escape close the notice all the same, its `close` listener opens it again.
  await userEvent.keyboard("{Escape}{Escape}{Escape}");
  expect([onTop(), view.activeElement]).toEqual([true, reload]);

  const later = view.createElement("dialog");
  later.innerHTML = "<input>";
  view.body.append(later);
  later.showModal();
  // The guard learns of the new dialog from a `MutationObserver`, which runs only after this code
  // has yielded. It then closes and reopens the notice, which puts it on top again.
  await vi.waitFor(() => expect([onTop(), view.activeElement]).toEqual([true, reload]));

  const onKey = vi.fn();
  // This listener sits on the same window as the guard's but was added later, so
  // `stopImmediatePropagation` is what keeps events from it.
  page.addEventListener("keydown", onKey, { capture: true });
  for (const type of ["keydown", "paste", "drop", "submit"]) {
    const input = new Event(type, { bubbles: true, cancelable: true });
    // The events start at the body, outside the notice; those from within the notice are let
    // through, or its button couldn't be used by key.
    view.body.dispatchEvent(input);
    expect(input.defaultPrevented).toBe(true);
  }
  expect(onKey).not.toHaveBeenCalled();
});
