/*
 * Drives the whole SplitView in a browser with table commands, from the drawn rows to the opened
 * sheet, its saves and its notes. Each test builds a table with listOf, hands it in through show,
 * and acts by the names of buttons and fields. A second table within one test needs another seq,
 * because followHost applies a command only when its seq differs from the one applied last.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { heldAnswer, standInHouse } from "../../../session/standInHouse";
import { SplitView } from "../SplitView";
import type { PanelTable } from "./panelTable";

const columns = [{ key: "brief", label: "BRIEF" }];
const listOf = (table: Partial<PanelTable>): PanelTable => ({ title: "Leads", columns, rows: [], ...table });
const show = (table: PanelTable, seq = 1) => <SplitView open command={{ type: "table", seq, table }} />;

test("a long table shows its first two hundred rows, and its filters hold", async () => {
  // Beds is 0 or 1 here, so the filter for 7 further down leaves none of the 350 rows.
  const rows = Array.from({ length: 350 }, (_, id) => ({ id, brief: `Home ${id}`, beds: id % 2 }));
  const view = await render(show(listOf({ rows })));
  await expect.element(page.getByText("350 rows — click any row")).toBeVisible();
  // Two hundred body rows and the header row. It is polled because rows after the first thirty may
  // be drawn later.
  await expect.poll(() => page.getByRole("row").elements()).toHaveLength(201);
  await view.rerender(show(listOf({ rows, filters: { beds: 7 } }), 2));
  await expect.element(page.getByText("Nothing matches that view.")).toBeVisible();
  // The filter is still there, but shownRows returns an unfiltered table's rows before it looks at
  // filters.
  await view.rerender(show(listOf({ rows, filters: { beds: 7 }, unfiltered: true }), 3));
  await expect.element(page.getByText("350 rows — click any row")).toBeVisible();
});

// The row sent has id 7 and version 1, and the draft holds only brief. Each reply fails one check
// of saveTableRow: identity, then changed fields, then version. The number 7 and the text "7"
// count as the same id, so the last two replies get past the first check.
test.each<[string, ReplyRecord | null, string]>([
  ["another record", { id: "8", brief: "new", version: 2 }, "The server did not confirm this record."],
  ["no record", null, "The server did not confirm this record."],
  ["no change", { id: "7", version: 2 }, "The server did not confirm the changed fields."],
  ["no version", { id: "7", brief: "new" }, "The server did not confirm the record version."],
])("a save that is answered with %s keeps what was typed and says so", async (_what, reply, error) => {
  const rows = [{ id: 7, version: 1, brief: "old" }];
  await render(show(listOf({ rows, editable: ["brief"], onRowSave: async () => reply })));
  await page.getByRole("button", { name: "old" }).click();
  await page.getByRole("textbox", { name: "brief" }).fill("new");
  await page.getByRole("button", { name: "SAVE CHANGES" }).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(error);
  // Only keepSavedRow clears the draft, and a refused reply never gets that far.
  await expect.element(page.getByRole("textbox", { name: "brief" })).toHaveValue("new");
});

test("a save counts once, shows everywhere, and leaves a table opened meanwhile alone", async () => {
  const answer = heldAnswer();
  const onRowSave = vi.fn(answer.answer);
  const table = listOf({ rows: [{ id: 7, brief: "old" }], editable: ["brief"], onRowSave });
  const view = await render(show(table));
  const change = async () => {
    await page.getByRole("button", { name: "old" }).click();
    await page.getByRole("textbox", { name: "brief" }).fill("new");
    await page.getByRole("button", { name: "SAVE CHANGES" }).click();
    await expect.element(page.getByRole("button", { name: "SAVING…" })).toBeDisabled();
  };
  await change();
  // Equal content in a new object is another table to originOf, so the answer to the first save
  // must not reach it.
  await view.rerender(show({ ...table, rows: [{ id: 7, brief: "old" }] }, 2));
  answer.give({ id: 7, brief: "new" });
  // Nothing on screen should change, so there is nothing to wait for; the pause gives a wrong
  // update time to show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByRole("button", { name: "old" })).toBeVisible();

  await page.getByRole("button", { name: "old" }).click();
  await page.getByRole("textbox", { name: "brief" }).fill("new");
  await page.getByRole("button", { name: "SAVE CHANGES" }).click();
  // Leaving puts the sheet, with its draft, among the past snapshots, so the saved row has to be
  // written there too.
  await page.getByRole("button", { name: "SOURCES" }).click();
  await page.getByRole("button", { name: "BACK", exact: true }).click();
  // The label shows that no save is running, so the button is disabled because the draft is empty
  // again.
  await expect.element(page.getByRole("button", { name: "SAVE CHANGES" })).toBeDisabled();
  await page.getByRole("button", { name: "BACK", exact: true }).click();
  await expect.element(page.getByRole("button", { name: "new" })).toBeVisible();
  // One call for each of the two openings.
  expect(onRowSave).toHaveBeenCalledTimes(2);
});

test("the notes on a row's record stand below it", async () => {
  // The row's id 7 becomes client_id=7 through notesLink, which is the request answered here.
  standInHouse({ "GET /notes?client_id=7": [{ id: "N1", title: "Call her on Thursday" }] });
  const notesLink = ({ id }: ReplyRecord) => ({ client_id: String(id) });
  await render(show(listOf({ rows: [{ id: 7, brief: "Layla" }], notesLink })));
  await page.getByRole("button", { name: "Layla" }).click();
  await expect.element(page.getByRole("button", { name: "Call her on Thursday" })).toBeVisible();
  vi.unstubAllGlobals();
});

test("a record reads as people write it; a field for editing has it as it is kept", async () => {
  // The time is kept in UTC and shown four hours ahead: 13:03 reads as 17:03.
  const rows = [{ id: "CM-1", budget_max: 40_000_000, areas: ["Palm Jumeirah", "JVC"], ts: "2026-12-23T13:03Z" }];
  const shown = ["id", "budget_max", "areas", "ts"].map((key) => ({ key, label: key }));
  await render(show(listOf({ rows, columns: shown, editable: ["budget_max"], onRowSave: async () => null })));
  const row = page.getByRole("row", { name: "CM-1 AED 40,000,000 Palm Jumeirah, JVC 23 Dec 2026, 17:03" });
  await expect.element(row).toBeVisible();
  await page.getByRole("button", { name: "CM-1" }).click();
  // The list stays rendered before the sheet, so the last match is the sheet's.
  await expect.element(page.getByText("Palm Jumeirah, JVC").last()).toBeVisible();
  await expect.element(page.getByRole("textbox", { name: "budget_max" })).toHaveValue("40000000");
});
