import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { useEvery } from "./useEvery";

function Clock({ act }: { act: () => unknown }) {
  useEvery(20, act);
  return null;
}

test("the next time waits for the last one, also for one that fails, and none comes after the view", async () => {
  const ends: (() => void)[] = [];
  const act = vi.fn(() => new Promise<void>((_, fail) => ends.push(() => fail(new Error("Not now.")))));
  const view = await render(<Clock act={act} />);
  await expect.poll(() => act).toHaveBeenCalledOnce();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(act).toHaveBeenCalledOnce();
  ends[0]?.();
  await expect.poll(() => act).toHaveBeenCalledTimes(2);
  await view.unmount();
  ends[1]?.();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(act).toHaveBeenCalledTimes(2);
});
