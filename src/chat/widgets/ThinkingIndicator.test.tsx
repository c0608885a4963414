/*
 * Checks the indicator's clock and its moving light by turning faked time on by hand. Text and
 * cell opacities are read straight after each step, as flushSync has React render the new state
 * before pass returns.
 */
import { flushSync } from "react-dom";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { ThinkingIndicator } from "./ThinkingIndicator";

beforeEach(() => {
  // Only what the indicator counts with is faked. setTimeout stays real, so whatever waits by it
  // still gets on.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** What waits for the page would turn the clock on, and the seconds with it. */
const pass = (milliseconds: number) => flushSync(() => void vi.advanceTimersByTime(milliseconds));

/**
 * The opacities come in the order of the cells in the page, not in the order in which the light
 * visits them.
 */
const glow = (indicator: Element) =>
  [...indicator.querySelectorAll<HTMLElement>("[style*=opacity]")].map((cell) => Number(cell.style.opacity));

test("counts the seconds while the light goes round, and holds still when the wait is over", async () => {
  // Three seconds already gone plus the 400 milliseconds below make 3.4s.
  const startedAt = Date.now() - 3000;
  const screen = await render(<ThinkingIndicator startedAt={startedAt} />);
  const indicator = screen.getByRole("status");
  pass(400);
  expect(indicator.element()).toHaveTextContent("THINKING · 3.4s");
  // Four steps on: from the top left down the right-hand side.
  expect(glow(indicator.element())).toEqual([0.16, 0.16, 0.16, 0.48, 0.16, 0.78, 0.16, 1]);

  await screen.rerender(<ThinkingIndicator startedAt={startedAt} active={false} label="" />);
  // Both intervals are cleared by now, so five more seconds change nothing. With an empty label
  // the hidden "Thinking" stands directly before the bare seconds.
  pass(5000);
  expect(indicator.element()).toHaveTextContent("Thinking3.4s");
});

test("keeps counting from its first display, without motion, for members who ask for less", async () => {
  const query = Object.assign(new EventTarget(), { matches: true });
  vi.spyOn(window, "matchMedia").mockReturnValue(query as unknown as MediaQueryList);
  // A start of 0 isn't a usable time, so counting begins at the first display.
  const screen = await render(<ThinkingIndicator startedAt={0} />);
  pass(1200);
  const indicator = screen.getByRole("status");
  expect(indicator.element()).toHaveTextContent("THINKING · 1.2s");
  // The light rests on cell 0, with its trail on cells 2 and 4, the last two of the round.
  expect(glow(indicator.element())).toEqual([1, 0.16, 0.78, 0.16, 0.48, 0.16, 0.16, 0.16]);
});
