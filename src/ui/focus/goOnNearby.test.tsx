/*
 * Lets a small form lose its own buttons by key and follows where the focus goes. Each button
 * disappears with its press, so the focus must find another control.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { SignButton, WordButton } from "../primitives/WordButton";

function Lines() {
  const [lines, setLines] = useState(["deed", "plan"]);
  const without = (line: string) => () => setLines(lines.filter((each) => each !== line));
  return (
    <form>
      <textarea aria-label="Note" />
      {lines.includes("deed") ? <SignButton sign="close" label="Remove deed" onClick={without("deed")} /> : null}
      {lines.includes("plan") ? (
        <WordButton sign="close" onClick={without("plan")}>
          Remove plan
        </WordButton>
      ) : null}
    </form>
  );
}

test("whoever removes lines by key goes on at the next one, and after the last one before them", async () => {
  const screen = await render(<Lines />);
  (screen.getByRole("button", { name: "Remove deed" }).element() as HTMLElement).focus();
  // A click made by key has a `detail` of 0; one by pointer has more, and would leave the focus
  // alone.
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByRole("button", { name: "Remove plan" })).toHaveFocus();
  await userEvent.keyboard(" ");
  // Nothing follows the last button, so the search turns back and reaches the text field. The
  // focus moves only after a timeout, which this retrying check allows for.
  await expect.element(screen.getByLabelText("Note")).toHaveFocus();
});
