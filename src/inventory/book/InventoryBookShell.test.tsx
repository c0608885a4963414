/*
 * Exercises the property book in a real browser, since scroll position, focus and button width can
 * only be measured on a page with a layout. One test walks from the list to a dossier and back,
 * another keeps a list through a refresh, and two tables pin down how names and ids are read from
 * a record. Rows are found by their accessible group name, which is the row's title.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { InventoryBookShell } from "./InventoryBookShell";
import { inventoryItemId, inventoryItemRef, inventoryRowTexts } from "./inventoryItem";

/**
 * Sixty rows overflow the 400 pixel box used below, so row 40 has to be scrolled to. The ids are
 * numbers here, while the book compares them as strings.
 */
const homes = Array.from({ length: 60 }, (_, at) => ({ id: at, title: `Home ${at}`, price: 1_000_000 }));
const row = (name: string) => page.getByRole("group", { name, exact: true });

test("a dossier takes the book's place, and the way back leads to where the member was", async () => {
  // Saved ids mix a number with a string that fits no home; 12 has to mark the row whose id reads
  // "12". No selectedId is given, so the book must keep the choice by itself.
  const shell = (
    <InventoryBookShell
      items={homes}
      savedIds={[12, "x"]}
      onToggleSaveItem={() => {}}
      renderDossier={({ item, onBack }) => (
        <button type="button" onClick={onBack}>
          Leave {String(item?.title)}
        </button>
      )}
    />
  );
  await render(
    <div data-testid="around" style={{ height: 400, overflow: "auto" }}>
      {shell}
    </div>,
  );
  await expect.element(row("Home 12").getByRole("button", { name: "Remove from saved" })).toBeInTheDocument();
  row("Home 40").element().scrollIntoView();
  await expect.element(row("Home 40")).toBeInViewport();
  const placeOf = () => row("Home 40").element().getBoundingClientRect().top;
  // Rows that come into sight take their own height, one after the other.
  let place = Number.NaN;
  // Ends after nine frames in a row without movement. NaN differs from every number, so the first
  // pass counts as a move; a move sets still to 0, the step makes it 1, and passes 1 to 9 must
  // then find the same place.
  for (let still = 0; still < 10; still += 1) {
    await new Promise(requestAnimationFrame);
    if (placeOf() !== place) still = 0;
    place = placeOf();
  }
  // The row itself takes the focus, not a button in it, so that Enter opens the row and the same
  // row can be checked for focus after the way back.
  (row("Home 40").element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("Leave Home 40")).toBeVisible();
  // Role queries skip hidden elements, which matters because the list pane stays rendered while
  // the dossier shows.
  await expect.element(page.getByRole("searchbox")).not.toBeInTheDocument();
  await page.getByText("Leave Home 40").click();
  await expect.element(row("Home 40")).toHaveFocus();
  await expect.poll(() => Math.abs(placeOf() - place)).toBeLessThan(3);
});

test("what is listed stays while it is read again; a row's own buttons don't open it", async () => {
  const onSelectItem = vi.fn();
  const onToggleSaveItem = vi.fn();
  // Without renderDossier or dossierSlot no dossier can open, so a selection shows only in the
  // calls of onSelectItem.
  const given = { onSelectItem, onToggleSaveItem, onRefresh: vi.fn(), selectedId: null };
  const view = await render(<InventoryBookShell loading {...given} />);
  await expect.element(page.getByRole("status", { name: "Loading" })).toBeVisible();
  const refresh = page.getByRole("button", { name: "REFRESH" });
  const { width } = refresh.element().getBoundingClientRect();
  await view.rerender(<InventoryBookShell loading refreshing error="Closed." items={homes.slice(0, 1)} {...given} />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("Closed.");
  await expect.element(page.getByRole("button", { name: "REFRESHING..." })).toBeDisabled();
  // Names match by part unless exact is asked for, so the locator for REFRESH still finds the
  // button once it reads REFRESHING...; the longer word must not change its width.
  expect(refresh.element().getBoundingClientRect().width).toBeCloseTo(width, 1);
  await page.getByRole("button", { name: "Save property" }).click();
  // Both call lists are compared whole: one save with the item as its only argument, and no
  // selection from the same press.
  expect([onToggleSaveItem.mock.calls, onSelectItem.mock.calls]).toEqual([[[homes[0]]], []]);
  await page.getByRole("button", { name: "View Details" }).click();
  expect(onSelectItem).toHaveBeenCalledExactlyOnceWith(homes[0], "0", expect.anything());
});

test.each([
  [{ project: "Frond", unit_no: "Unit 12", ref: "ZQ-1" }, "Frond · Unit 12", "ZQ-1"],
  [
    { project: "Frond", unit_no: 12, community: "Palm", beds: 0, sqft: 450 },
    "Frond · Unit 12",
    "Palm · Studio · 450 sqft",
  ],
  [
    { title: "Frond, Palm · ZQ-1", ref: "zq-1", community: "Palm", handover: "2028-05-01" },
    "Frond, Palm · ZQ-1",
    "Q2 2028",
  ],
  [{ ref: "ZQ-1" }, "ZQ-1", ""],
])("%j reads %j and below it %j", (item, title, meta) => {
  // A unit given as 12 or as "Unit 12" reads the same, 0 beds reads Studio, and May 2028 falls in
  // Q2. Whatever the title already says is left out below it, a reference even when its case
  // differs.
  expect(inventoryRowTexts(item)).toEqual({ title, meta });
});

test.each([
  [{ id: 0, ref: "R" }, "0", "0"],
  [{ id: null, item_id: "I" }, "I", "I"],
  [{ listing_id: "L" }, "L", ""],
  ["text", "3", ""],
])("%j is item %j, called %j", (item, id, ref) => {
  // An id of 0 counts while null is passed over. A listing_id tells rows apart but is no
  // reference, hence "L" and "". Plain text has no fields, so its place, 3, becomes the id.
  expect([inventoryItemId(item, 3), inventoryItemRef(item)]).toEqual([id, ref]);
});
