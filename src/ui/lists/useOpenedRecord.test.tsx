/*
 * Runs a table of rooms and the record opened from it in a real browser, to check what is shown,
 * where the focus goes, how far the page is scrolled and which steps back are registered. Each
 * test drives the same small page through its props: what is asked for, the count of askings, and
 * the widths that decide between one pane and two.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { pageSteps } from "../../shell/pageSteps";
import { useOpenedRecord } from "./useOpenedRecord";

const ROOMS = Array.from({ length: 60 }, (_, at) => `Room ${at}`);

interface RoomsProps {
  asked?: string;
  seq?: number;
  besideFrom?: number;
  width?: number;
}

/** The page around list and record scrolls, as in most panels. */
function Rooms({ asked, seq, besideFrom, width = 600 }: RoomsProps) {
  // The asked object is new at each render; only its id and the count are compared, so a plain
  // rerender opens nothing.
  const rooms = useOpenedRecord({ asked: asked ? { id: asked } : null, seq, besideFrom });
  return (
    <div data-testid="page" style={{ width, height: 300, overflow: "auto" }}>
      <button type="button">Elsewhere</button>
      <div>
        <table ref={rooms.list} style={{ display: "block" }}>
          <tbody>
            {ROOMS.map((id) => (
              <tr key={id} onClick={() => rooms.open({ id })}>
                <td>
                  <button type="button">{id}</button>
                </td>
                <td style={{ height: 40 }}>about {id}</td>
              </tr>
            ))}
          </tbody>
        </table>
        {rooms.opened ? (
          <section ref={rooms.record} aria-label={rooms.opened.id} style={{ height: 900 }}>
            <button type="button" onClick={rooms.close}>
              Back
            </button>
            <input aria-label="Word to the Desk" data-takes-focus />
          </section>
        ) : null}
      </div>
    </div>
  );
}

const record = page.getByRole("region");
const row = (name: string) => page.getByRole("button", { name, exact: true });
const back = row("Back");
/** Hidden rows have no role. */
const isGone = (name: string) => expect.poll(() => row(name).query()).toBeNull();
const scroller = () => page.getByTestId("page").element();

test("the record begins at its top, and the way back leads to the row that was pressed, wherever it was pressed", async () => {
  await render(<Rooms />);
  scroller().scrollTop = 1200;
  await expect.poll(() => scroller().scrollTop).toBe(1200);
  // This cell holds no button. On the way back the search climbs from the pressed cell to its row
  // and finds the button there.
  await page.getByText("about Room 30").click();
  await expect.element(page.getByLabelText("Word to the Desk")).toHaveFocus();
  // Opening scrolls the page up by as much as the record's top lies above the page's own top.
  expect(record.element().getBoundingClientRect().top).toBeGreaterThanOrEqual(scroller().getBoundingClientRect().top);
  await isGone("Room 30");
  await back.click();
  await expect.element(row("Room 30")).toHaveFocus();
  // Scrolling while the list is hidden isn't noted, so the offset from before the opening is what
  // comes back.
  expect(scroller().scrollTop).toBe(1200);
});

test("who is elsewhere when the list comes back stays there", async () => {
  const view = await render(<Rooms seq={1} asked="Room 2" />);
  await row("Elsewhere").click();
  // A new count without a record closes the open one. The focus isn't lost at that moment, so the
  // returning list leaves it alone.
  await view.rerender(<Rooms seq={2} />);
  await expect.element(row("Room 1")).toBeVisible();
  await expect.element(row("Elsewhere")).toHaveFocus();
});

test("a record asked for from elsewhere opens, again after the way back, and outlasts an asking that is taken back", async () => {
  const view = await render(<Rooms seq={1} asked="Room 2" />);
  await expect.element(record).toHaveAccessibleName("Room 2");
  await view.rerender(<Rooms seq={1} asked="Room 3" />);
  await expect.element(record).toHaveAccessibleName("Room 3");
  // With the count unchanged, a missing record is only noted and Room 3 stays open.
  await view.rerender(<Rooms seq={1} />);
  await back.click();
  await expect.element(record).not.toBeInTheDocument();
  await view.rerender(<Rooms seq={2} asked="Room 3" />);
  await expect.element(record).toHaveAccessibleName("Room 3");
});

test("where there is room for both, the member goes on in the list", async () => {
  const view = await render(<Rooms besideFrom={500} />);
  await row("Room 1").click();
  await expect.element(record).toBeVisible();
  // The list stays visible at 600 pixels, so the pressed button keeps the focus and the record
  // doesn't take it.
  await expect.element(row("Room 1")).toHaveFocus();
  await userEvent.tab();
  await expect.element(row("Room 2")).toHaveFocus();
  // At 400 pixels, below the 500 needed for both, the open record hides the list; the resize is
  // noticed a frame later, hence the polling.
  await view.rerender(<Rooms besideFrom={500} width={400} />);
  await isGone("Room 1");
  await view.rerender(<Rooms besideFrom={500} />);
  await expect.element(row("Room 1")).toBeVisible();
});

test("the page's own way back leads to the list, unless the member was led past it or sees both", async () => {
  const view = await render(<Rooms seq={1} asked="Room 2" />);
  await expect.element(record).toBeVisible();
  // The list hasn't been seen yet, so there is no step that would lead to it.
  expect(pageSteps.get()).toHaveLength(0);
  await back.click();
  await row("Room 1").click();
  await expect.poll(() => pageSteps.get().length).toBe(1);
  // Calls the registered step directly; it closes the record just as the Back button does.
  pageSteps.get()[0]?.back();
  await expect.element(row("Room 1")).toHaveFocus();
  expect(pageSteps.get()).toHaveLength(0);
  await row("Room 1").click();
  // At 600 pixels both panes now fit, so the step is given up although the record stays open.
  await view.rerender(<Rooms seq={1} besideFrom={500} />);
  await expect.poll(() => pageSteps.get().length).toBe(0);
});
