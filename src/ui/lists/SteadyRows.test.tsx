/*
 * Checks which presses a list lets through after its rows change: each test rerenders keyed rows,
 * sends clicks straight to their buttons, and reads from one shared mock which rows answered.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { SteadyRows, UNNOTICED } from "./SteadyRows";

/**
 * A detail of 0 is what a click made by key carries, and such a press passes at any time.
 */
const press = (name: string, detail = 1) =>
  [...document.querySelectorAll("button")]
    .find(({ textContent }) => textContent === name)
    ?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));

const answered = vi.fn();
beforeEach(() => answered.mockClear());

const list = (names: string[], offers = "") => (
  <SteadyRows offers={offers}>
    {names.map((name) => (
      <li key={name}>
        <button type="button" onClick={() => answered(name)}>
          {name}
        </button>
      </li>
    ))}
  </SteadyRows>
);

test("a press answers no row that has just come under the finger; later, by a key, or where nothing moved it does", async () => {
  const view = await render(list(["first", "second"]));
  press("first");
  // The old keys still begin the new row of keys, so nothing has moved and the next press counts
  // at once.
  await view.rerender(list(["first", "second", "below"]));
  press("second");
  expect(answered.mock.calls).toEqual([["first"], ["second"]]);

  answered.mockClear();
  await view.rerender(list(["new", "first", "second", "below"]));
  press("new");
  expect(answered).not.toHaveBeenCalled();
  press("first", 0);
  // Presses are repeated until more than UNNOTICED milliseconds have passed since the drawing;
  // those held back leave no call.
  await vi.waitFor(() => {
    press("new");
    expect(answered.mock.calls).toEqual([["first"], ["new"]]);
  });
  // The answered one is gone, and a second press comes at once.
  await view.rerender(list(["first", "second", "below"]));
  press("first");
  expect(answered).toHaveBeenCalledTimes(2);
});

test("on a slow device, too, a press that comes before the rows are drawn answers none that has just come", async () => {
  const view = await render(list(["first"]));
  await view.rerender(list(["new", "first"]));
  // The loop never yields, so no frame or timer runs during it: 500 ms pass, yet the move still
  // has no drawing time and holds the press back.
  const moved = performance.now();
  while (performance.now() - moved < 2 * UNNOTICED);
  press("new");
  expect(answered).not.toHaveBeenCalled();
});

// Each key ends in a comma, so 12 followed by 1 doesn't begin with the old 1; run together, 121
// would.
test.each([
  ["a row whose key begins like that of the only one before it has come above that", ["12", "1"], "Monday"],
  ["the row stays, but its answer agrees to something else by now", ["1"], "Tuesday"],
])("a press that comes at once doesn't count where %s", async (_, names, offers) => {
  const view = await render(list(["1"], "Monday"));
  await view.rerender(list(names, offers));
  press(names[0] ?? "");
  expect(answered).not.toHaveBeenCalled();
});
