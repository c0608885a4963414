/*
 * Checks that the page's own history and the terminal's store stay in step while followViewHistory
 * runs. A test starts from a concierge entry with a new store, moves by goto or takeStep, and then
 * waits, since the follower settles the history from a timer and history.back takes effect later
 * too. What came of it is read from history.state, from the store, or from the list of what was
 * left.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { takeStep } from "../../shell/pageSteps";
import "../clientViews";
import { createTerminalStore, type TerminalStore } from "../state/terminalStore";
import { followViewHistory } from "./viewHistory";
import { goto } from "./viewRouting";

let store: TerminalStore;
let stop = () => {};
const settled = () => new Promise((resolve) => setTimeout(resolve, 60));
const entries = () => ({ view: history.state.terminalView, steps: history.state.terminalSteps });

beforeEach(async () => {
  // What another test went back from would end with the first new entry, and the count with it.
  history.pushState(null, "");
  store = createTerminalStore({ view: "concierge" });
  stop = followViewHistory(store);
  await settled();
});
afterEach(() => stop());

test("the browser's way back leads from the account to the concierge, and its way forward to the account again", async () => {
  const { length } = history;
  goto(store, "account");
  // The second request changes the tab but not the view, so the two together add one entry.
  goto(store, "account", { tab: "kyc" });
  await vi.waitFor(() => expect(history.length).toBe(length + 1));
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
  history.forward();
  await vi.waitFor(() => expect(store.get().view).toBe("account"));
  expect(history.length).toBe(length + 1);
});

test("it leads out of a home, then out of its panel; what is closed otherwise is no step any more", async () => {
  const panel = document.createElement("aside");
  const home = panel.appendChild(document.createElement("div"));
  const left: string[] = [];
  const open = (place: Element, name: string) => {
    const leave = takeStep({
      place,
      back: () => {
        left.push(name);
        leave();
      },
    });
    return leave;
  };
  // A home that a link opens is there before the panel around it has heard of itself.
  open(home, "home");
  open(panel, "panel");
  await vi.waitFor(() => expect(entries()).toEqual({ view: "concierge", steps: 2 }));
  history.back();
  await vi.waitFor(() => expect(left).toEqual(["home"]));
  history.back();
  await vi.waitFor(() => expect(left).toEqual(["home", "panel"]));

  const closeAnother = open(panel, "another panel");
  await vi.waitFor(() => expect(entries().steps).toBe(1));
  // Closing it this way leaves the entry at 1 with 0 steps taken, so the follower itself goes back
  // by 1 and calls no back.
  closeAnother();
  await vi.waitFor(() => expect(entries().steps).toBe(0));
  expect(left).toEqual(["home", "panel"]);
});

test("who goes from a panel to another view comes back to the view that it was opened in", async () => {
  const leave = takeStep({ place: document.body, back: () => {} });
  await vi.waitFor(() => expect(entries().steps).toBe(1));
  // One step under a new view gives 1 - 1 = 0 entries to go back, so the step's entry is replaced
  // by the account's.
  goto(store, "account");
  leave();
  await vi.waitFor(() => expect(entries()).toEqual({ view: "account", steps: 0 }));
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
});
