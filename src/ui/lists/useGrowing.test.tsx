/*
 * Checks that a long list reaches its end without being asked, and that a newcomer at the top
 * doesn't push out the last entry.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useGrowing } from "./useGrowing";

const FIRST = 3;

/** The newest comes first. */
function Names({ count }: { count: number }) {
  const names = Array.from({ length: count }, (_, at) => `Home ${count - at}`);
  return useGrowing(names, FIRST).map((name) => (
    <button key={name} type="button">
      {name}
    </button>
  ));
}

test("a long list grows to its end, and what joins a list that was all there leaves its end, and the focus there", async () => {
  const long = await render(<Names count={300} />);
  // The count goes from 3 in steps of 50, by 53 and 103 up to 303, which covers all 300.
  await expect.element(page.getByRole("button", { name: "Home 1", exact: true })).toBeInTheDocument();
  await long.unmount();

  const short = await render(<Names count={FIRST} />);
  const last = page.getByRole("button", { name: "Home 1" });
  last.element().focus();
  // The count rose to 53 once all three were there; had it stayed at 3, Home 1 would be cut off
  // with its focus.
  await short.rerender(<Names count={FIRST + 1} />);
  await expect.element(page.getByRole("button", { name: `Home ${FIRST + 1}` })).toBeInTheDocument();
  await expect.element(last).toHaveFocus();
});
