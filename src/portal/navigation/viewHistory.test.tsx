/*
 * Drives the view history through the browser, with rendered menus and dialogs as well as bare
 * steps from takeStep. The steps that are open and the terminalSteps of the current entry have to
 * agree once things settle, so tests look at entries() before they go back. Some tests only record
 * that back was called and keep the step open; they release it by its leave function at the end,
 * since the steps are shared by the whole page and would count in the next test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { takeStep } from "../../shell/pageSteps";
import { Dialog } from "../../ui/dialogs/Dialog";
import { Menu } from "../../ui/dialogs/Menu";
import type { ActivePropertyContext } from "../../workspace/activePropertyContext";
import "../clientViews";
import { changePanel, createTerminalStore, type TerminalStore } from "../state/terminalStore";
import { followViewHistory } from "./viewHistory";
import { goto } from "./viewRouting";

let store: TerminalStore;
let stop = () => {};
/**
 * Longer than the follower's timer, which has no delay, so its first settle is over before a test
 * counts entries.
 */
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
  goto(store, "account", { tab: "kyc" });
  await vi.waitFor(() => expect(history.length).toBe(length + 1));
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
  history.forward();
  await vi.waitFor(() => expect(store.get().view).toBe("account"));
  expect(history.length).toBe(length + 1);
});

// The last column is the home that the listings should open on: undefined opens them without one,
// null means that the panel stays shut.
test.each([
  ["a home has it", true, "ZQ-7", "ZQ-7"],
  ["the list of homes has that", true, undefined, undefined],
  ["a closed panel finds it closed", false, "ZQ-7", null],
])("who comes back from a deal room to %s", async (_what, open, home, expected) => {
  const activeProperty = home ? ({ ref: home } as ActivePropertyContext) : null;
  const context = { kind: "custom", key: "zqlistings", name: "", title: "", excerpt: "", activeProperty } as const;
  changePanel(store, { open, context });
  // Leaving replaces the concierge's state, so what comes back can only stem from the listings
  // that the follower noted while the concierge was in view.
  goto(store, "account");
  await vi.waitFor(() => expect(entries().view).toBe("account"));
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
  const { panel } = store.get().concierge;
  expect(panel.open).toBe(expected !== null);
  expect(panel.command).toEqual(
    expected === null ? null : expect.objectContaining({ key: "zqlistings", entity_id: expected }),
  );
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
  // The panel was the last to register, yet the home is left first: what lies inside counts as the
  // later step.
  history.back();
  await vi.waitFor(() => expect(left).toEqual(["home"]));
  history.back();
  await vi.waitFor(() => expect(left).toEqual(["home", "panel"]));

  const closeAnother = open(panel, "another panel");
  await vi.waitFor(() => expect(entries().steps).toBe(1));
  closeAnother();
  await vi.waitFor(() => expect(entries().steps).toBe(0));
  expect(left).toEqual(["home", "panel"]);
});

test("a way back that comes as something opens closes that alone", async () => {
  const left: string[] = [];
  const open = (name: string) => takeStep({ place: document.createElement("div"), back: () => left.push(name) });
  // Listeners on window run in the order they were added, so the follower has to start again after
  // the test's own listener.
  stop();
  // Before the page hears of the way back.
  window.addEventListener("popstate", () => leave.push(open("menu")), { once: true });
  stop = followViewHistory(store);
  const leave = [open("console"), open("drawer")];
  await vi.waitFor(() => expect(entries().steps).toBe(2));
  // When the follower hears of this, the entry says 1, 3 steps are open and 2 of them have
  // entries. Its slice starts at 1 + (3 - 2) = 2 and holds the menu alone.
  history.back();
  await vi.waitFor(() => expect(left).not.toEqual([]));
  expect(left).toEqual(["menu"]);
  for (const each of leave) each();
  await vi.waitFor(() => expect(entries().steps).toBe(0));
});

test("a menu has its entry before it is seen, for the way back may come at once", async () => {
  const leave = takeStep({ place: document.createElement("div"), back: () => {} });
  // No wait here: a step taken at the end of the history gets its entry within the same call.
  expect(entries().steps).toBe(1);
  const screen = await render(<Menu id="tools" aria-label="Tools" />);
  const menu = document.getElementById("tools");
  menu?.showPopover();
  // A microtask comes before any timer, so an entry left to settleSoon would still be missing
  // below.
  await Promise.resolve();
  expect(entries().steps).toBe(2);
  history.back();
  await vi.waitFor(() => expect(menu?.matches(":popover-open")).toBe(false));
  expect(entries().steps).toBe(1);
  leave();
  await screen.unmount();
  await vi.waitFor(() => expect(entries().steps).toBe(0));
});

test("two quick ways back close two things, though the first is still closing", async () => {
  // The second move asks the menu to close again, as it is still open; a set keeps it once.
  const left = new Set<string>();
  const open = (name: string) => takeStep({ place: document.createElement("div"), back: () => left.add(name) });
  const leave = [open("console"), open("drawer"), open("menu")];
  await vi.waitFor(() => expect(entries().steps).toBe(3));
  // A busy page hears of both before anything else happens.
  for (const terminalSteps of [2, 1]) {
    // Both moves come in one task, with no settling between them. Of 3 open steps, an entry of 2
    // leaves the menu to close, and an entry of 1 the menu and then the drawer.
    history.replaceState({ ...history.state, terminalSteps }, "");
    window.dispatchEvent(new PopStateEvent("popstate"));
  }
  expect([...left]).toEqual(["menu", "drawer"]);
  // The earlier entries still lie beneath: from the one now marked 1 the follower goes back by 1
  // to the one marked 2, and from there by 2 to 0.
  for (const each of leave) each();
  await vi.waitFor(() => expect(entries().steps).toBe(0));
});

test("who goes from a panel to another view comes back to the view that it was opened in", async () => {
  const leave = takeStep({ place: document.body, back: () => {} });
  await vi.waitFor(() => expect(entries().steps).toBe(1));
  const moved = vi.fn();
  window.addEventListener("popstate", moved);
  // Both calls fall before the timer, so settle sees them as one change and replaces the step's
  // entry, which fires no popstate.
  goto(store, "account");
  leave();
  await vi.waitFor(() => expect(entries()).toEqual({ view: "account", steps: 0 }));
  // A way back that comes meanwhile would be taken for the page's own.
  expect(moved).not.toHaveBeenCalled();
  window.removeEventListener("popstate", moved);
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
});

test("it closes one open dialog at a time, and asks first where something was typed", async () => {
  goto(store, "account");
  await vi.waitFor(() => expect(entries()).toEqual({ view: "account", steps: 0 }));
  const closed: string[] = [];
  const view = (...open: string[]) =>
    open.map((label) => (
      <Dialog key={label} label={label} unsaved={label === "Signature"} onClose={() => closed.push(label)}>
        <input aria-label={label} />
      </Dialog>
    ));
  const screen = await render(view("Signature", "Document"));
  await vi.waitFor(() => expect(entries().steps).toBe(2));
  history.back();
  await vi.waitFor(() => expect(closed).toEqual(["Document"]));

  await screen.rerender(view("Signature"));
  await vi.waitFor(() => expect(entries().steps).toBe(1));
  await screen.getByLabelText("Signature").getByRole("textbox").fill("Layla H");
  for (const _ of ["once", "again"]) {
    // The dialog stays open after the question is dismissed, so settling pushes a new entry for
    // the one just used, and the second round starts as the first did.
    history.back();
    await expect.element(screen.getByText("What you have written here isn't saved.")).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(screen.getByText("What you have written here isn't saved.")).not.toBeInTheDocument();
    await vi.waitFor(() => expect(entries().steps).toBe(1));
  }
  history.back();
  await screen.getByRole("button", { name: "Discard" }).click();
  expect(closed).toEqual(["Document", "Signature"]);
  await screen.rerender(view());
  await vi.waitFor(() => expect(entries()).toEqual({ view: "account", steps: 0 }));
  expect(store.get().view).toBe("account");
  history.back();
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
});
