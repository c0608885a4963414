/*
 * Checks the panel's state as plain values, without drawing anything. followHost takes in a
 * command, goTo and goBack move through `past`, and applyFilterEvent and customFilters settle
 * which filters are in force. Each returned state is fed into the next call, so a test reads as a
 * short history of the panel. The last test passes such states to describePanel to see what the
 * model is told.
 */
import { expect, test } from "vitest";
import { type PanelCommand, validatePanelCommand } from "./panelCommand";
import { describePanel } from "./panelContext";
import {
  applyFilterEvent,
  customFilters,
  firstState,
  followHost,
  goBack,
  goTo,
  type SplitViewState,
} from "./splitViewState";

/**
 * The key is written with an underscore so that the other spellings of it can be tried against it.
 */
const customViews = { zq_notes: () => null };
/**
 * Applies one command as an open panel would, starting from the first state unless a test
 * continues from another.
 */
const after = (command: PanelCommand, state: SplitViewState = firstState, open = true) =>
  followHost(state, { open, command, customViews });

const custom = (seq: number, more: object = {}): PanelCommand => ({ type: "custom", key: "zq_notes", seq, ...more });

test("a command is shown once, and as soon as the panel opens", () => {
  const command = custom(7);
  // A closed panel leaves `appliedSeq` at 0, so the command is still due when the same state is
  // followed again with the panel open.
  const closed = after(command, firstState, false);
  expect([closed.mode, closed.appliedSeq]).toEqual(["pick", 0]);
  const shown = after(command, closed);
  expect([shown.mode, shown.past.length]).toEqual(["custom", 1]);
  // The very same object must come back, not an equal copy: a `seq` already applied changes
  // nothing.
  expect(after(command, shown)).toBe(shown);
  expect(after(custom(8), shown).past).toHaveLength(2);
});

// " ZQ-Notes " is trimmed, put in small letters and its hyphen turned into an underscore, which
// gives `zq_notes`. "constructor" exists on every plain object by inheritance, so only a view's
// own key may count.
test.each([
  [undefined, "No panel action was supplied."],
  [{ type: "custom", key: " ZQ-Notes " }, null],
  [{ type: "custom", key: "constructor" }, "The requested workflow has no connected panel in this workspace."],
  [{ type: "table", table: { rows: [] } }, "The requested table did not return a valid result."],
  [{ type: "open-mode", mode: "table" }, "The requested panel mode is unavailable."],
  [{ type: "url", url: "javascript:alert(1)" }, "The requested page has no address."],
  [{ type: "toString" }, "The requested panel action is not supported. No result was opened."],
])("%j is answered with %j", (command, refusal) => {
  expect(validatePanelCommand(command, customViews)).toBe(refusal);
});

// "deals" isn't connected. Its `seq` is still marked as applied, so the refusal isn't worked out
// again at each redraw, and the next valid command clears the words of the refusal.
test("a refused command says why, costs no step back and leaves the panel as wide as it was", () => {
  const refused = after({ type: "custom", key: "deals", seq: 1, panelMode: "full" });
  expect(refused).toMatchObject({ mode: "unavailable", past: [], fullScreen: false, appliedSeq: 1 });
  expect(after(custom(2), refused)).toMatchObject({ mode: "custom", refusal: "" });
});

// Thirty moves leave 24 stored states, the newest of them page 29. The twenty-fifth step back goes
// beyond what is stored and ends at `pick`, with `q` as it was before the first move.
test("the way back restores what stood there, as far as two dozen steps", () => {
  let state: SplitViewState = { ...firstState, q: "deed" };
  for (let step = 1; step <= 30; step += 1) state = goTo(state, { mode: "url", url: `https://example.com/${step}` });
  expect(state.past).toHaveLength(24);
  expect(goBack(state).url).toBe("https://example.com/29");
  for (let step = 0; step < 25; step += 1) state = goBack(state);
  expect(state).toMatchObject({ mode: "pick", q: "deed", past: [] });
});

test("the vault that is asked for as a whole shows all of it, and the way back leads to the search before, in its folder", () => {
  // The folder's id comes as the number 7 and is kept as the text "7".
  const searched = after({ type: "doc-search", query: "deed", folderId: 7, folderName: "Heron Tower", seq: 1 });
  const vault = after({ type: "open-mode", mode: "pick", seq: 2 }, searched);
  expect(vault).toMatchObject({ mode: "pick", q: "", folder: null });
  expect(goBack(vault)).toMatchObject({ mode: "pick", q: "deed", folder: { id: "7", name: "Heron Tower" } });
});

// Where layers name the same member, the later one wins: `beds` is 2 from the host, then 3 from
// the page, while `location` from the command stays because nothing else names it.
test("filters: the host's, the command's and the page's lie over each other until the member drops them", () => {
  const panelFilters = { beds: 2 };
  const host = { open: true, customViews, panelFilters };
  let state = followHost(firstState, { ...host, command: custom(1, { filters: { location: "JVC" } }) });
  expect(customFilters(state, panelFilters)).toEqual({ location: "JVC", beds: 2 });
  state = applyFilterEvent(state, { filters: { beds: 3 } });
  expect(customFilters(state, panelFilters)).toEqual({ location: "JVC", beds: 3 });
  // Clearing silences the host's filters as well, although they are still passed in.
  state = applyFilterEvent(state, { clear: true });
  expect(customFilters(state, panelFilters)).toEqual({});
  // After a clear, a replacing event puts its own filters alone in force; the host's `beds` of 2
  // doesn't come back underneath.
  state = applyFilterEvent(state, { filters: { beds: 1 }, replace: true });
  expect(customFilters(state, panelFilters)).toEqual({ beds: 1 });
  // When a command both clears and brings filters, the clearing wins and its `beds` of 4 is
  // dropped.
  expect(followHost(state, { ...host, command: custom(2, { clear: true, filters: { beds: 4 } }) })).toMatchObject({
    filters: {},
    filtersCleared: true,
  });
});

// The host goes on passing the newer search's filters after the step back. They must not lie over
// the older search, so `beds` is gone and `community` is JVC again.
test("back from one search for homes, the one before is in force again, without anything of the newer one", () => {
  const homes = (seq: number, filters: Record<string, unknown>): PanelCommand => ({
    type: "custom",
    key: "zqlistings",
    seq,
    filters,
  });
  const views = { zqlistings: () => null };
  const first = followHost(firstState, { open: true, customViews: views, command: homes(1, { community: "JVC" }) });
  const panelFilters = { community: "Dubai Marina", beds: 2 };
  const second = followHost(applyFilterEvent(first, { filters: panelFilters, replace: true }), {
    open: true,
    customViews: views,
    panelFilters,
    command: homes(2, panelFilters),
  });
  expect(customFilters(second, panelFilters)).toEqual(panelFilters);
  expect(customFilters(goBack(second), panelFilters)).toEqual({ community: "JVC" });
});

// The same `entity_id` keeps the very same property object under a new `seq`. Another id, or none,
// empties it, so the model isn't told of a home no longer shown.
test("a home that is asked for again stays known to the panel, and another one takes its place", () => {
  const opened = { ...after(custom(1, { entity_id: "ZQ-1" })), activeProperty: { ref: "ZQ-1", title: "Villa 12" } };
  expect(after(custom(2, { entity_id: "ZQ-1" }), opened).activeProperty).toBe(opened.activeProperty);
  for (const entity_id of ["ZQ-2", undefined]) {
    expect(after(custom(2, { entity_id }), opened).activeProperty).toBeNull();
  }
});

// Twelve places give ten lines, since no place is selected and no viewport is passed.
test("the model hears of ten places, fourteen rows, and of a property only what is known", () => {
  const places = Array.from({ length: 12 }, (_, at) => ({ id: `${at}`, name: `P${at}`, address: "", types: [] }));
  const map = after({ type: "places", query: "gyms", results: places, seq: 1 });
  expect(describePanel(map)?.excerpt.split("\n")).toHaveLength(10);
  expect(describePanel(map)).toMatchObject({ kind: "map", title: "Map results for “gyms”" });

  const rows = Array.from({ length: 20 }, (_, id) => ({ id, version: 3, _seen: true, state: "open" }));
  const table = { title: "My mandates", columns: [{ key: "state", label: "STATE" }], rows };
  const list = after({ type: "table", table, seq: 1 });
  // The title, the line of labels and fourteen of the twenty rows make sixteen.
  expect(describePanel(list)?.excerpt.split("\n")).toHaveLength(16);
  expect(describePanel({ ...list, tableSel: { key: "1", row: rows[0] ?? {}, draft: null } })?.excerpt).toBe(
    "id: 0\nstate: open",
  );

  // `beds` of 0 has to appear, while size, price and the rest are absent and leave no trace in the
  // sentence.
  const view = { ...after(custom(1, { title: "Notes" })), activeProperty: { ref: "ZQ-1", title: "Villa 12", beds: 0 } };
  expect(describePanel(view)).toMatchObject({
    name: "Notes · Villa 12",
    excerpt: "The Notes workroom is open beside the conversation. Active Property: Villa 12 (ZQ-1) · 0 BR.",
  });
});
