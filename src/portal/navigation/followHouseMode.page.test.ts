/*
 * Checks how the terminal learns which desks the House has, and where a change of desk takes the
 * member. The House's answer is read from the shared desks at each request, so a test sets them
 * before it opens a terminal and may change them later. Most tests go through openTerminal, which
 * returns once the first answer has had time to arrive. Whether the concierge listens, and the
 * stored house mode, outlive a terminal, so both are reset after each test.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { readHouseMode, setHouseMode, switchHouseMode } from "../../session/houseMode";
import { refused, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { setPageViews } from "../../workspace/panels/pageViews";
import { createTerminalStore, modeInForce } from "../state/terminalStore";
import { setConciergeListening } from "./conciergeEvents";
import { followHouseMode } from "./followHouseMode";
import { goto } from "./viewRouting";

let desks: unknown[];
let stop = () => {};

beforeEach(() => {
  desks = ["real_estate", "corporate"];
  // A function, so that each request sees the desks as they are then: one test replaces the array
  // while its terminal is open.
  standInHouse({ "GET /corporate/config": () => ({ desks }) });
  setPageViews([], ["concierge", "account", "notices"]);
});
afterEach(() => {
  stop();
  setConciergeListening(false);
  localStorage.clear();
  vi.unstubAllGlobals();
});

async function openTerminal(view: string) {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view, houseMode: readHouseMode() });
  const home = vi.fn();
  const stopFollowing = followHouseMode(store);
  const stopHearing = hear("zq:go-chat-home", home);
  stop = () => {
    stopFollowing();
    stopHearing();
  };
  // With one desk, corporate stays null and offers nothing to wait for, so a fixed pause gives the
  // answer time to arrive instead.
  if (desks.length > 1) await vi.waitFor(() => expect(store.get().corporate).not.toBeNull());
  else await new Promise((resolve) => setTimeout(resolve, 50));
  return { store, home };
}

test("a member in the Private Office keeps to its views, also when they were in another one before", async () => {
  setHouseMode("corporate");
  const { store } = await openTerminal("notices");
  expect([modeInForce(store.get()), store.get().view]).toEqual(["corporate", "concierge"]);
  for (const [asked, shown] of [
    ["account", "account"],
    ["notices", "concierge"],
  ] as const) {
    goto(store, asked);
    expect(store.get().view).toBe(shown);
  }
});

test("a House with one desk has no Private Office, whatever is stored", async () => {
  desks = ["real_estate"];
  setHouseMode("corporate");
  const { store } = await openTerminal("notices");
  expect([modeInForce(store.get()), store.get().view]).toEqual(["real_estate", "notices"]);

  // It may only have been unable to say so before a new sign-in.
  desks = ["real_estate", "corporate"];
  // Makes followDesks read again. The store has kept "corporate" as its house mode all along, so
  // the mode comes into force as soon as the desks are known, with no new choice by the member.
  raise("zq:session-restored", { token: "new", me: null });
  await vi.waitFor(() => expect(modeInForce(store.get())).toBe("corporate"));
});

test.each([
  ["an outage", true, refused(503, "")],
  ["a page of somebody else's", true, () => new Response("<p>Welcome to the hotel</p>")],
  ["null", true, () => Response.json(null)],
  ["a House without desks", false, refused(404, "")],
  ["a session that has run out", false, refused(401, "")],
])("after %s the desks are asked for again: %j", async (_what, isAsked, answer) => {
  // Only the timers of the pauses are faked. requestAnimationFrame stays real, and the loop below
  // uses it to let an answer arrive while the faked clock stands still.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const answers: object[] = [answer, answer, answer];
  const sent = standInHouse({
    "GET /corporate/config": () => {
      const next = answers.shift() ?? { desks };
      // The same row answers up to three times, and the body of a Response can be read only once,
      // so a function makes a new one for each request.
      return typeof next === "function" ? next() : next;
    },
  });
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" } });
  stop = followHouseMode(store);
  await vi.waitFor(() => expect(store.get().desksKnown).toBe(true));
  expect(store.get().corporate).toBeNull();
  const asked: number[] = [];
  // The pauses double from 2000 ms: after the first failure come requests at 2000, 6000 and 14,000
  // ms. The steps end at 2000, 4000, 6000, 14,000 and 74,000 ms, which gives 2, 2, 3, 4 and 4
  // requests. The fourth finds the answers used up and gets the desks, so nothing is asked after
  // it. A 404 or a 401 settles the matter at the first request.
  for (const wait of [2000, 2000, 2000, 8000, 60_000]) {
    await vi.advanceTimersByTimeAsync(wait);
    await new Promise((done) => requestAnimationFrame(done));
    asked.push(sent.length);
  }
  expect(asked).toEqual(isAsked ? [2, 2, 3, 4, 4] : [1, 1, 1, 1, 1]);
  expect(store.get().corporate !== null).toBe(isAsked);
});

test("a member who returns finds the desks that the House couldn't name, and what they were at as it was", async () => {
  const answers: object[] = [refused(503, "")];
  standInHouse({ "GET /corporate/config": () => answers.shift() ?? { desks } });
  const viewRequest = { seq: 1, record: "N-1" };
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view: "notices", viewRequest });
  stop = followHouseMode(store);
  await vi.waitFor(() => expect(store.get().desksKnown).toBe(true));
  // The first pause lasts 2000 ms, longer than waitFor waits by default, so the desks can come in
  // time only because this news has them asked for again.
  raise("zorv:house-news");
  await vi.waitFor(() => expect(store.get().corporate).not.toBeNull());
  expect(store.get()).toMatchObject({ view: "notices", viewRequest });
});

// One of the two rows names the desk that the member is already at: followHouseMode ignores that
// only when the concierge is in view, so from the account it leads home too.
test.each(["corporate", "real_estate"] as const)("from the account, %s leads to its home board", async (mode) => {
  const { store, home } = await openTerminal("account");
  switchHouseMode(mode);
  expect(store.get().view).toBe("concierge");
  home.mockClear();
  setConciergeListening(true);
  await vi.waitFor(() => expect(home).toHaveBeenCalledOnce());
});

test("a desk that a panel asked for doesn't begin at home", async () => {
  setHouseMode("corporate");
  const { store, home } = await openTerminal("concierge");
  setConciergeListening(true);
  globalThis.__zqSuppressNextHouseModeGoHome = true;
  setHouseMode("real_estate");
  expect([modeInForce(store.get()), globalThis.__zqSuppressNextHouseModeGoHome]).toEqual(["real_estate", false]);
  // Outlasts the 20 ms after which tellConcierge would have raised the event.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(home).not.toHaveBeenCalled();
});
