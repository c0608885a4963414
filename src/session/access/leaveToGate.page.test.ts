import { expect, test, vi } from "vitest";
import { leaveToGate } from "./leaveToGate";

test("a page that left for the gate starts again when the browser brings it back", () => {
  const went = vi.fn();
  const onNavigate = (event: NavigateEvent) => {
    event.preventDefault();
    went(event.navigationType);
  };
  navigation.addEventListener("navigate", onNavigate);
  leaveToGate();
  window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: false }));
  expect(went.mock.calls).toEqual([["push"]]);
  window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  expect(went.mock.calls).toEqual([["push"], ["reload"]]);
  navigation.removeEventListener("navigate", onNavigate);
});
