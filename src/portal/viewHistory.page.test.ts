/*
 * Moves through the real browser history and watches the store's view follow.
 */
import { expect, test, vi } from "vitest";
import "./clientViews";
import { createTerminalStore } from "./state/terminalStore";
import { followViewHistory } from "./viewHistory";
import { goto } from "./viewRouting";

test("the browser's way back leads from the account to the concierge, and its way forward to the account again", async () => {
  const store = createTerminalStore({ view: "concierge" });
  const stop = followViewHistory(store);
  const entries = history.length;
  goto(store, "account");
  goto(store, "account", { tab: "kyc" });
  // Two calls make one entry: the second changes only the request, while the view stays "account".
  expect(history.length).toBe(entries + 1);
  history.back();
  // `history.back()` returns before `popstate` arrives, so the view has to be waited for.
  await vi.waitFor(() => expect(store.get().view).toBe("concierge"));
  history.forward();
  await vi.waitFor(() => expect(store.get().view).toBe("account"));
  expect(history.length).toBe(entries + 1);
  stop();
});
