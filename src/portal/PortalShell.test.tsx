import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import "../ui/look.css";
import { hear } from "../shell/houseEvents";
import { setPageViews } from "../workspace/panels/pageViews";
import { ClientEntryScreen } from "./ClientEntryScreen";
import { setConciergeListening } from "./conciergeEvents";
import { PortalShell } from "./PortalShell";
import { takeSeat } from "./state/openTerminal";
import { createTerminalStore } from "./state/terminalStore";
import { TerminalProvider } from "./state/useTerminal";

beforeEach(() => setPageViews(["zqlistings"], ["concierge", "account"]));
afterEach(() => {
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
  const heard = vi.fn();
  const stop = hear(event, heard);
  setConciergeListening(true);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
  stop();
});

test("whom the House admits without a name enters as its guest, with a conversation of their own", async () => {
  const store = createTerminalStore();
  const screen = await render(<ClientEntryScreen onEnter={(seat) => takeSeat(store, seat)} />);
  await screen.getByRole("button", { name: "Enter the House · Client" }).click();
  const { seat, view, threads } = store.get();
  expect([seat, view]).toEqual([{ role: "client", clientId: "CL-001" }, "concierge"]);
  expect(threads.some(({ clientId, kind }) => clientId === "CL-001" && kind === "general")).toBe(true);
});
