import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { LazyPart } from "./LazyPart";
import { lazyView } from "./lazyView";

const Greeting = ({ name }: { name: string }) => <p>Good evening, {name}</p>;

test("code that didn't come is asked for again, and once for all places that show it", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error("no connection"));
  const Later = lazyView(load);
  const screen = await render(
    <LazyPart>
      <Later name="Layla" />
    </LazyPart>,
  );
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText("Good evening, Layla")).toBeVisible();
  await screen.rerender(<Later name="Daniel" />);
  expect(screen.getByText("Good evening, Daniel").element()).toBeVisible();
  expect(load).toHaveBeenCalledTimes(2);
});
