import { useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { useFocusKept } from "./useFocusKept";

function Accepted() {
  const [accepted, setAccepted] = useState(false);
  const place = useFocusKept<HTMLDivElement>(accepted);
  return (
    <div ref={place} tabIndex={-1}>
      <button type="button" disabled={accepted} onClick={() => setAccepted(true)}>
        Accept
      </button>
    </div>
  );
}

test("a button that its own press disables for good leaves the focus with its view", async () => {
  const screen = await render(<Accepted />);
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(screen.getByRole("button")).toBeDisabled();
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  expect(document.activeElement).toBe(screen.getByRole("button").element().parentElement);
});
