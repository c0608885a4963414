/*
 * Checks two promises of lazyView: code that arrives late doesn't take the focus from someone who
 * is typing, and a failed load can be repeated while a successful one is kept. The first test
 * holds the loading promise open by hand and lets it go after a wait; the second uses a loader
 * that fails once.
 */
import { type ReactNode, useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useIntoView } from "../focus/useIntoView";
import { LazyPart } from "./LazyPart";
import { lazyView } from "./lazyView";

const Greeting = ({ name }: { name: string }) => <p>Good evening, {name}</p>;

/**
 * Can be focused by script though not by Tab, so the test can tell by the tag name whether the
 * focus came here.
 */
function Opened() {
  const view = useIntoView<HTMLDivElement>(true);
  return (
    <div ref={view} tabIndex={-1}>
      Opened
    </div>
  );
}

/**
 * Its field gives the member somewhere to write while the code is still on its way.
 */
function Opener({ children }: { children: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <input />
      {isOpen ? children : null}
    </>
  );
}

test.each([
  ["whoever has pressed goes on in what opens", "", "DIV"],
  ["whoever writes meanwhile keeps the caret", "Good evening", "INPUT"],
])("however long its code takes, %s", async (_what, written, focused) => {
  let come = () => {};
  // The loader runs only when Later is mounted, and not until then does `come` get its real work;
  // calling it before the click would do nothing.
  const Later = lazyView(() => new Promise<typeof Opened>((resolve) => (come = () => resolve(Opened))));
  const screen = await render(
    <Opener>
      <Later />
    </Opener>,
  );
  await screen.getByRole("button").click();
  // Typing moves the focus from the button to the field before the view arrives, and there it must
  // stay.
  if (written) await userEvent.type(screen.getByRole("textbox"), written);
  // Longer than a press counts.
  await new Promise((over) => setTimeout(over, 1100));
  come();
  await expect.element(screen.getByText("Opened")).toBeVisible();
  expect(document.activeElement?.tagName).toBe(focused);
});

test("code that didn't come is asked for again, and once for all places that show it", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The first call rejects and later ones deliver Greeting.
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error("no connection"));
  const Later = lazyView(load);
  const screen = await render(
    <LazyPart>
      <Later name="Layla" />
    </LazyPart>,
  );
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText("Good evening, Layla")).toBeVisible();
  // Leaves out the LazyPart, so Later mounts afresh; the next line looks without waiting, because
  // the kept code must show at once.
  await screen.rerender(<Later name="Daniel" />);
  expect(screen.getByText("Good evening, Daniel").element()).toBeVisible();
  // One failed call, one after Retry and none for the new mount make two.
  expect(load).toHaveBeenCalledTimes(2);
});
