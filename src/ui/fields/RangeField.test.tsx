/*
 * Checks that RangeField gives back the earlier value when the browser cancels a press, and keeps
 * the new one when the press ends normally.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { RangeField } from "./RangeField";

function Shock() {
  const [value, setValue] = useState(0);
  return (
    <RangeField label="Shock" min={-100} max={250} value={value} step={25} text="" marks={[]} onChange={setValue} />
  );
}

test("a value stays as the member has set it when their finger scrolls past", async () => {
  const slider = (await render(<Shock />)).getByRole("slider");
  const happens = (type: string) => slider.element().dispatchEvent(new PointerEvent(type, { bubbles: true }));
  // The rows share one slider: 175 is cancelled back to 0, 75 stays, and -50 falls back to 75, the
  // value at that press, not to the first one.
  for (const [value, end, left] of [
    ["175", "pointercancel", "0"],
    ["75", "pointerup", "75"],
    ["-50", "pointercancel", "75"],
  ] as const) {
    happens("pointerdown");
    // The browser moves it before it knows what the finger is about to do.
    await slider.fill(value);
    happens(end);
    await expect.element(slider).toHaveValue(left);
  }
});
