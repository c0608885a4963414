import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { HeardOnce } from "./HeardOnce";

afterEach(() => void vi.useRealTimers());

test("an answer is heard when it is complete, and is no news any more when a dialog closes over it later", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const answer = (words: string, arriving: boolean) => (
    <HeardOnce arriving={arriving} since={Date.now()}>
      <p>{words}</p>
    </HeardOnce>
  );
  const screen = await render(answer("Five per cent", true));
  const heard = () =>
    screen
      .getByRole("paragraph")
      .elements()
      .map((words) => [words.textContent, words.closest("[aria-live]")?.getAttribute("aria-live")]);
  vi.advanceTimersByTime(60_000);
  await screen.rerender(answer("Five per cent a year", true));
  expect(heard()).toEqual([]);
  await screen.rerender(answer("Five per cent a year.", false));
  expect(heard()).toEqual([["Five per cent a year.", "polite"]]);
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(heard()).toEqual([["Five per cent a year.", undefined]]));
});
