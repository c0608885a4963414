/*
 * Checks the terminal's frame and its entry in a real browser page: header buttons that must reach
 * the concierge, menu lines that follow the desks, and the seat that a guest gets. Each test
 * builds a store of its own and reads the outcome from the page or from that store. The page
 * views, the listening flag, local storage and PLACES are shared between tests, so the hooks and
 * the tests themselves set them and put them back.
 */
import { useSyncExternalStore } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../ui/styles/look.css";
import { hear } from "../shell/houseEvents";
import { liveValue } from "../shell/liveValue";
import { setPageViews } from "../workspace/panels/pageViews";
import { ClientEntryScreen } from "./ClientEntryScreen";
import { setConciergeListening } from "./navigation/conciergeEvents";
import { PortalShell } from "./PortalShell";
import { PLACES, type Place } from "./places";
import { takeSeat } from "./state/openTerminal";
import { createTerminalStore } from "./state/terminalStore";
import { TerminalProvider } from "./state/useTerminal";

beforeEach(() => setPageViews(["zqlistings"], ["concierge", "account"]));
afterEach(() => {
  // The first test presses its button while the concierge does not listen yet, so no earlier case
  // may leave the flag on.
  setConciergeListening(false);
  localStorage.clear();
});

test.each([
  ["Start new chat", "zq:new-chat"],
  ["The Qent — Return to Chat Home", "zq:go-chat-home"],
  ["THREADS", "zq:toggle-history"],
] as const)("“%s” reaches the concierge from another view", async (name, event) => {
  await page.viewport(1240, 700);
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view: "account" });
  const screen = await render(
    <TerminalProvider value={store}>
      <PortalShell>
        <p>The view</p>
      </PortalShell>
    </TerminalProvider>,
  );
  const area = () => document.querySelector("[data-native-route]")?.getAttribute("data-native-route");
  expect(area()).toBe("account");
  await screen.getByRole("button", { name }).click();
  await expect.poll(area).toBe("concierge");
  await expect.element(screen.getByTestId("return-to-chat")).not.toBeInTheDocument();
  // The listener comes only after the press, so the event has to be kept until the concierge
  // listens, and then arrive exactly once.
  const heard = vi.fn();
  const stop = hear(event, heard);
  setConciergeListening(true);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
  stop();
});

const waiting = liveValue(0);
const useWaiting = () => useSyncExternalStore(waiting.subscribe, waiting.get);

test("a place has its line in the menu, with what waits there by now, where the member's desk has it", async () => {
  const added: Place[] = [
    { title: "Keys", view: "keys", menu: { useCount: useWaiting }, show: () => null },
    { title: "Gardens", view: "gardens", desk: "real_estate", menu: {}, show: () => null },
  ];
  // The shell reads this same array, so the places go into PLACES itself and are taken off its end
  // again below.
  const places = PLACES as Place[];
  places.push(...added);
  setPageViews([], ["concierge", "account", "keys", "gardens"]);
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" } });
  // The empty desk list matters only in corporate mode. Gardens, which names a desk, is in the
  // menu until the mode changes below and then leaves it; Keys names none and stays.
  store.change(() => ({ corporate: { desks: [] } }));
  const screen = await render(
    <TerminalProvider value={store}>
      <PortalShell>{null}</PortalShell>
    </TerminalProvider>,
  );
  const lines = () => [...document.querySelectorAll('[role="menuitem"]')].map(({ textContent }) => textContent);
  expect(lines()).toEqual(expect.arrayContaining(["Account", "Keys", "Gardens"]));
  waiting.set(2);
  // The count follows the title without a space, so 2 waiting reads as "Keys2", while 0 leaves
  // plain "Keys".
  await expect.poll(lines).toContain("Keys2");
  store.change(() => ({ houseMode: "corporate" }));
  await expect.poll(lines).not.toContain("Gardens");
  await screen.getByTestId("command-overflow-trigger").click();
  await screen.getByRole("menuitem", { name: "Keys" }).click();
  expect(store.get().view).toBe("keys");
  places.splice(-added.length);
});

test("whom the House admits without a name enters as its guest, with a conversation of their own", async () => {
  const store = createTerminalStore();
  const screen = await render(<ClientEntryScreen onEnter={(seat) => takeSeat(store, seat)} />);
  await screen.getByRole("button", { name: "Enter the House · Client" }).click();
  // No member is stored, so the entry falls back on CL-001.
  const { seat, view, threads } = store.get();
  expect([seat, view]).toEqual([{ role: "client", clientId: "CL-001" }, "concierge"]);
  expect(threads.some(({ clientId, kind }) => clientId === "CL-001" && kind === "general")).toBe(true);
});
