/*
 * Renders the header in a real browser, since much of what is checked depends on measured boxes,
 * focus and visibility at a given window width. The tests share one set of inputs and mocks, and
 * read the header through two helpers: what stands in the line, and what the menu holds. They
 * cover how controls move between line and menu, the drawer with its keys and search, the home
 * event, the owner's own menu entries and the dismissal of a task. Mock calls and session storage
 * are cleared after each test, so none depends on another.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../../ui/styles/look.css";
import { NotificationCentre } from "../../messaging/notifications/NotificationCentre";
import type { HouseMode } from "../../session/houseMode";
import { hear, raise } from "../../shell/houseEvents";
import { CommandHeader } from "./CommandHeader";

/**
 * Taken from the component's own parameters, so the inputs here can't drift from its props.
 */
type Inputs = Parameters<typeof CommandHeader>[0];

/**
 * The first card's title differs from its accessible name, which is "Calendar", and only the
 * second has a group. The search and naming checks below rely on both.
 */
const cards = [
  { id: "calendar", title: "Appointments & Viewings", subtitle: "Scheduled viewings" },
  { id: "zqlistings", title: "Zorv Qent Listings", subtitle: "Browse residences", group: "Homes" },
];
const onSwitchHouseMode = vi.fn<(mode: HouseMode) => void>();
const onOpenCapability = vi.fn();
const onGoHome = vi.fn();

/** The header with everything that it can hold. */
const full: Inputs = {
  deskLabel: "PRIVATE CLIENT · PRIVATE OFFICE",
  userLabel: "PRIVATE CLIENT",
  capabilities: cards,
  onOpenCapability,
  onGoHome,
  onNewChat: vi.fn(),
  onToggleHistory: vi.fn(),
  onSwitchHouseMode,
  onExit: vi.fn(),
  bell: <NotificationCentre />,
  rightSlot: <button type="button">STANDING UNAVAILABLE, AND A WAY BACK</button>,
};

/**
 * The window is sized before rendering, so the first layout is already made for that width.
 */
async function open(width: number, inputs: Inputs = full) {
  await page.viewport(width, 700);
  return render(<CommandHeader {...inputs} />);
}

// The mocks belong to the module and session storage to the page, so both would otherwise carry
// calls and dismissals into the next test.
afterEach(() => {
  vi.clearAllMocks();
  sessionStorage.clear();
});

/**
 * Names the visible controls in the line by test id without "command-", so "command-exit" reads
 * "exit" while "capabilities-trigger" stays whole. Whatever sits in a popover is left out, for
 * that is the menu.
 */
const inLine = () =>
  [...document.querySelectorAll<HTMLElement>("header [data-testid]")]
    .filter((each) => each.checkVisibility() && !each.closest("[popover]"))
    .map((each) => each.dataset.testid?.replace("command-", ""));
/**
 * Reads the entries from the document whether or not the menu is open, which is why the first test
 * can call it without a click.
 */
const inMenu = () => [...document.querySelectorAll('[role="menuitem"]')].map((item) => item.textContent);

test("what the line has no room for is in the menu", async () => {
  const screen = await open(1440);
  const home = screen.getByTestId("command-the-qent-home");
  await expect.element(home).toHaveTextContent("THE QENT");
  expect(inLine()).toContain("exit");
  expect(inMenu()).toEqual(["Security & Active Devices"]);

  // One pixel below 1440 the header leaves its full band: the home control loses its word, and
  // home and exit appear in the menu.
  await page.viewport(1439, 700);
  await expect.element(home).toHaveTextContent("");
  expect(inLine()).not.toContain("exit");
  expect(inMenu()).toEqual(["The Qent — Home", "Security & Active Devices", "Exit / Sign Out"]);

  await page.viewport(859, 700);
  // Polled, because the layout follows the resize with a delay. Once this entry is there, the
  // checks after it can read the page at once.
  await expect.poll(inMenu).toContain("Capabilities (⌘K)");
  expect(inMenu().slice(0, 2)).toEqual(["Capabilities (⌘K)", "Conversation Threads"]);
  expect(inLine()).not.toContain("capabilities-trigger");
  expect(document.querySelector("header")?.offsetHeight).toBe(82);
  // Only the start is matched, since the rest of the sum adds the safe area at the top of the
  // screen.
  expect(document.documentElement.style.getPropertyValue("--zq-header-total-height")).toMatch(/^calc\(82px \+ /);
});

test("the menu's entries are reached by the arrow keys past a control that has no room there", async () => {
  // At 390 pixels the slot's control goes into the menu. Being hidden it can't take focus, so the
  // arrow keys must pass over it.
  const hidden = (
    <button type="button" hidden>
      RE INTELLIGENCE
    </button>
  );
  const screen = await open(390, { ...full, rightSlot: hidden });
  await screen.getByTestId("command-overflow-trigger").click();
  const items = screen.getByRole("menuitem");
  await expect.element(items.first()).toHaveFocus();
  // Up from the first entry wraps round to the last, and Down from the last comes back to the
  // first.
  await userEvent.keyboard("{ArrowUp}");
  await expect.element(items.last()).toHaveFocus();
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(items.first()).toHaveFocus();
});

test("nothing overlaps or leaves the window, at the edges of every band", async () => {
  const screen = await open(360, { ...full, resumableTask: { label: "Sell the Downtown suite with its parking" } });
  // Mostly pairs on either side of a width where the layout may change, such as 639 and 640 or
  // 1439 and 1440, with some wider windows at the end.
  const widths = [
    360, 639, 640, 859, 860, 1179, 1180, 1219, 1220, 1279, 1280, 1359, 1360, 1439, 1440, 1539, 1540, 1600, 1700, 1720,
    1840, 1920,
  ];
  // One mounted header goes through all four cases, so each case after the first also jumps from
  // 1920 back to 360 pixels.
  for (const [inputs, from] of [
    [{ ...full, resumableTask: { label: "Sell the Downtown suite with its parking" } }, "a task"],
    [full, "a context"],
    [{ ...full, onSwitchHouseMode: undefined }, "one house"],
    [{ ...full, rightSlot: undefined }, "no slot"],
  ] as const) {
    await screen.rerender(<CommandHeader {...inputs} />);
    for (const width of widths) {
      await page.viewport(width, 700);
      // Gives the header a frame to react to the new width before its boxes are measured.
      await new Promise(requestAnimationFrame);
      const controls = [...document.querySelectorAll<HTMLElement>("header :is(button, [data-testid$=pill])")]
        .filter((each) => each.checkVisibility() && !each.closest("[popover]"))
        .map((each) => ({
          name: each.ariaLabel || each.textContent,
          isSmall: each.matches("button") && Math.min(each.offsetWidth, each.offsetHeight) < 24,
          box: each.getBoundingClientRect(),
        }));
      // A control is wrong if it is a button under 24 pixels on its shorter side, sticks out at
      // the left or right, or overlaps another. Comparing it with earlier ones only is enough to
      // meet each pair once. An overlap must exceed half a pixel on both axes: with a neighbour
      // ending at 100, a left edge of 99.6 passes and 99.4 doesn't.
      const wrong = controls.filter(
        ({ box, isSmall }, index) =>
          isSmall ||
          box.left < 0 ||
          box.right > width ||
          controls
            .slice(0, index)
            .some(
              ({ box: other }) =>
                box.left < other.right - 0.5 &&
                other.left < box.right - 0.5 &&
                box.top < other.bottom - 0.5 &&
                other.top < box.bottom - 0.5,
            ),
      );
      // Comparing names rather than a count makes a failure say which controls are wrong, and the
      // message adds the case and the width.
      expect(
        wrong.map(({ name }) => name),
        `${from} at ${width}`,
      ).toEqual([]);
    }
  }
});

test.each([320, 360, 1024, 1280, 1440, 1920])(
  "at %i pixels nothing leaves the window while letters are enlarged, and all is back with usual ones",
  async (width) => {
    await open(width);
    const usual = inLine();
    const band = document.querySelector("header")?.dataset.band;
    const { style } = document.documentElement;
    // Names the visible buttons whose right edge lies beyond the window.
    const outside = () =>
      [...document.querySelectorAll("header button")]
        .filter((each) => each.checkVisibility() && !each.closest("[popover]"))
        .filter((each) => each.getBoundingClientRect().right > width)
        .map((each) => each.ariaLabel || each.textContent);
    // Larger letters widen the controls while the window stays the same, so the header has to
    // react to its content and not just to the window's width.
    style.setProperty("--zq-size-note", "18px");
    await expect.poll(outside).toEqual([]);
    expect(inLine()).toContain("overflow-trigger");
    style.removeProperty("--zq-size-note");
    // The tighter layout must not stick: with usual letters the same controls and the same band
    // have to return.
    await expect.poll(inLine).toEqual(usual);
    expect(document.querySelector("header")?.dataset.band).toBe(band);
  },
);

test("a desk called the House is the Qent, and a member isn't named after their desk", async () => {
  // " The House " is trimmed and compared without case, so the desk becomes "THE QENT". The user
  // label "the qent" then equals the desk's name and gets no badge. With neither cards nor a way
  // to switch houses, the drawer has no trigger.
  const screen = await open(1700, { deskLabel: " The House ", userLabel: "the qent" });
  await expect.element(screen.getByTestId("command-desk-badge")).toHaveTextContent("THE QENT DESK");
  await expect.element(screen.getByTestId("command-user-badge")).not.toBeInTheDocument();
  await expect.element(screen.getByTestId("capabilities-trigger")).not.toBeInTheDocument();
  // No desk label is given now, so the default "THE QENT" applies, and "THE DESK" differs from it.
  await screen.rerender(<CommandHeader userLabel="THE DESK" />);
  await expect.element(screen.getByTestId("command-user-badge")).toHaveTextContent("THE DESK");
});

test("the drawer opens by its keys, keeps its search, and opens what is chosen", async () => {
  const screen = await open(1000);
  const search = screen.getByTestId("capabilities-search-input");
  // Reads accessible names, so the first card appears as "Calendar" and not by its title.
  const found = () => [...document.querySelectorAll("dialog li button")].map((card) => card.getAttribute("aria-label"));
  // A capital K with Ctrl opens the drawer, and a small k with Meta closes it further down, so
  // both forms of the shortcut are covered.
  window.dispatchEvent(new KeyboardEvent("keydown", { key: "K", ctrlKey: true, cancelable: true }));
  await expect.element(search).toHaveFocus();
  // Blank text keeps both cards, "CAL" is found in the id "calendar", "homes" in a group, and
  // "residences " fails because of its trailing space.
  for (const [words, expected] of [
    ["  ", ["Calendar", "Zorv Qent Listings"]],
    ["CAL", ["Calendar"]],
    ["homes", ["Zorv Qent Listings"]],
    ["residences ", []],
  ] as const) {
    await search.fill(words);
    expect(found()).toEqual(expected);
  }
  await expect.element(screen.getByText("No matching capabilities found.")).toBeVisible();
  await search.fill("list");
  window.dispatchEvent(new KeyboardEvent("keydown", { key: "k", metaKey: true, cancelable: true }));
  await expect.element(search).not.toBeInTheDocument();

  await screen.getByTestId("capabilities-trigger").click();
  // The drawer was unmounted in between, so the text can only have been kept by the header.
  await expect.element(search).toHaveValue("list");
  // Typing gives "homes" and not "listhomes", so the kept text must be selected when the drawer
  // opens.
  await userEvent.keyboard("homes");
  await expect.element(search).toHaveValue("homes");
  await screen.getByTestId("capability-card-zqlistings").click();
  expect(onOpenCapability).toHaveBeenCalledExactlyOnceWith("zqlistings", "Zorv Qent Listings");
  await expect.element(search).not.toBeInTheDocument();

  await screen.getByTestId("capabilities-trigger").click();
  await search.fill("cal");
  // Enter takes the first match, and the owner receives the card's title rather than its
  // accessible name.
  await userEvent.keyboard("{Enter}");
  expect(onOpenCapability).toHaveBeenLastCalledWith("calendar", "Appointments & Viewings");
  await expect.element(search).not.toBeInTheDocument();
});

test("the drawer stays for the other house's capabilities, however late that house comes up", async () => {
  const screen = await open(1000);
  await screen.getByTestId("capabilities-trigger").click();
  await screen.getByTestId("capabilities-mode-corporate").click();
  expect(onSwitchHouseMode).toHaveBeenCalledExactlyOnceWith("corporate");
  // Raised twice without a detail, at once and after 100 milliseconds: the first event must not
  // use up the mark that keeps the drawer open.
  raise("zq:go-chat-home");
  await new Promise((resolve) => setTimeout(resolve, 100));
  raise("zq:go-chat-home");
  await expect.element(screen.getByTestId("capabilities-drawer")).toBeVisible();
  expect(onGoHome).not.toHaveBeenCalled();
  // An event with a detail closes the drawer even after a switch of houses, and this detail also
  // calls the owner.
  raise("zq:go-chat-home", { fromSplitView: true });
  await expect.element(screen.getByTestId("capabilities-drawer")).not.toBeInTheDocument();
  expect(onGoHome).toHaveBeenCalledOnce();
});

test("home is told once to the owner and once to the page", async () => {
  const screen = await open(1000);
  // The header hears the event that it raises itself, so a careless listener would call the owner
  // a second time.
  const heard = vi.fn();
  const stop = hear("zq:go-chat-home", heard);
  await screen.getByTestId("command-brand-lockup").click();
  stop();
  expect(onGoHome).toHaveBeenCalledOnce();
  expect(heard).toHaveBeenCalledExactlyOnceWith({ fromCommandHeader: true });
});

test("an owner's entry takes the place of the header's own, and a disabled one does nothing", async () => {
  const onClick = vi.fn();
  const screen = await open(1000, {
    onExit: vi.fn(),
    overflowItems: [
      { id: "exit", label: "Leave", onClick, disabled: true },
      { id: "notices", label: "Notices", onClick, count: 3 },
    ],
  });
  // The owner's entries come first in their given order, and its "exit" displaces the header's.
  // "Notices3" is the label followed by its count.
  expect(inMenu()).toEqual(["Leave", "Notices3", "The Qent — Home", "Security & Active Devices"]);
  await screen.getByTestId("command-overflow-trigger").click();
  // Forced, because an ordinary click would wait for the disabled entry to become enabled.
  await screen.getByRole("menuitem", { name: "Leave" }).click({ force: true });
  expect(onClick).not.toHaveBeenCalled();
  await screen.getByRole("menuitem", { name: "Notices" }).click();
  expect(onClick).toHaveBeenCalledOnce();
  await expect.element(screen.getByRole("menuitem", { name: "Notices" })).not.toBeInTheDocument();
});

test("a task that was dismissed stays away in this tab until it has moved on", async () => {
  const task = { label: "Mandate", step: 2 };
  const pill = page.getByTestId("command-resumable-task-pill");
  const screen = await open(1500, { resumableTask: task });
  await expect.element(pill).toHaveTextContent("RESUME: Mandate (2/3)");
  await screen.getByRole("button", { name: "Dismiss resumable task" }).click();
  await expect.element(pill).not.toBeInTheDocument();
  await expect.element(screen.getByTestId("command-context-pill")).toBeVisible();
  // Unmounting drops the component's state, so the pill stays away below only if the dismissal was
  // kept outside it.
  await screen.unmount();
  await render(<CommandHeader resumableTask={task} />);
  await expect.element(pill).not.toBeInTheDocument();
  // The same task at step 3 instead of 2 counts as moved on, and its pill returns.
  await render(<CommandHeader resumableTask={{ ...task, step: 3 }} />);
  await expect.element(pill).toHaveTextContent("RESUME: Mandate (3/3)");
});
