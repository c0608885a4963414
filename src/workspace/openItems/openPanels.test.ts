/*
 * Checks the rules behind the strip without rendering anything: reading and making ids, adding and
 * removing panels, building the list of tabs and choosing the next one. Most cases are tables,
 * with the input first and the expected result last. toMatchObject compares just the properties a
 * case names, but an array must still have the expected length, so an extra tab fails a test.
 */
import { expect, test } from "vitest";
import { makePanelOpenItemId, parseWorkspaceOpenItemId } from "./openItemId";
import {
  buildWorkspaceOpenStripItems,
  removeOpenWorkspacePanel,
  resolveNextActiveItemOnClose,
  upsertOpenWorkspacePanel,
} from "./openPanels";

const idsOf = (items: readonly { id: string }[]) => items.map(({ id }) => id).join(" ");

// An instance that is absent gives null, while a trailing colon gives "". Only the first colon
// after the prefix divides, so "panel:notes:a:b" has the instance "a:b".
test.each([
  [" ", { kind: "unknown", id: "" }],
  ["panel:notes", { kind: "panel", panelKey: "notes", instanceId: null }],
  ["panel:notes:", { kind: "panel", panelKey: "notes", instanceId: "" }],
  ["panel:notes:a:b", { kind: "panel", panelKey: "notes", instanceId: "a:b" }],
  ["panel:", { kind: "panel", panelKey: null }],
  ["blueprint-7", { kind: "blueprint", panelKey: "project" }],
  ["thread:T1", { kind: "thread", threadId: "T1" }],
  ["T1", { kind: "thread", threadId: "T1" }],
])("%j names an open item", (id, parts) => {
  expect(parseWorkspaceOpenItemId(id)).toMatchObject(parts);
});

test("a panel has one tab, which changes in its place and keeps what it was left with", () => {
  expect(makePanelOpenItemId("panel:notes", " x ")).toBe("panel:notes:x");
  let panels = upsertOpenWorkspacePanel([], { id: "panel:notes:1", subState: { tab: "all" }, title: "My notes" });
  panels = upsertOpenWorkspacePanel(panels, { panelKey: "deal-rooms" });
  // Matches the notes tab by its panel key although the instance differs. The id changes from
  // "panel:notes:1" to "panel:notes:2" in the first place of the list, the title given earlier
  // stays, and the two subStates are merged.
  panels = upsertOpenWorkspacePanel(panels, { key: "notes", instanceId: 2, closable: false, subState: { q: "lift" } });
  expect(panels).toMatchObject([
    { id: "panel:notes:2", label: "My notes", badge: "NOTES", closable: false, subState: { tab: "all", q: "lift" } },
    { id: "panel:deal-rooms", label: "Deal Rooms", badge: "PANEL", closable: true, subState: {} },
  ]);
  // A label alone names no panel, so nothing is added.
  expect(upsertOpenWorkspacePanel(panels, { label: "nothing" })).toEqual(panels);
});

// An id without an instance closes every opening of its panel, and "panel:notes:" counts as one.
// With an instance, only that opening goes. A blueprint's id stands for the project panel, so
// "blueprint:7" closes that. An empty id closes nothing, though the null entry is still dropped.
test.each([
  ["panel:notes", "panel:project"],
  ["panel:notes:", "panel:project"],
  ["notes", "panel:project"],
  ["panel:notes:1", "panel:notes:2 panel:project"],
  ["blueprint:7", "panel:notes:1 panel:notes:2"],
  ["", "panel:notes:1 panel:notes:2 panel:project"],
])("closing %j leaves %j", (closed, left) => {
  const panel = (panelKey: string, id: string) => ({ id, panelKey });
  const open = [
    panel("notes", "panel:notes:1"),
    null,
    panel("notes", "panel:notes:2"),
    panel("project", "panel:project"),
  ];
  expect(idsOf(removeOpenWorkspacePanel(open, closed))).toBe(left);
});

test("the strip lists threads, panels and the rest, each id once", () => {
  // Has 39 characters: the thread keeps them all, while the panel's label is cut to 36.
  const label = "A label of more than thirty-six letters";
  const items = buildWorkspaceOpenStripItems({
    threadItems: [{ id: "T1", label, badge: undefined }, { id: "panel:notes" }, null],
    openPanels: [
      { id: "panel:notes", panelKey: "notes" },
      { id: "", panelKey: "vault", label },
    ],
    extraItems: [{ id: "blueprint:1", kind: "blueprint", closable: false }, { id: "" }],
    activeItemId: "panel:vault",
  });
  // The thread list comes first, so its "panel:notes" wins over the panel with the same id. The
  // vault panel has no id and gets "panel:vault" from its key, which also makes it the active one.
  // The null entry and the extra item with an empty id are left out.
  expect(items).toMatchObject([
    { id: "T1", badge: "CHAT", label },
    { id: "panel:notes", kind: "thread" },
    { id: "panel:vault", kind: "panel", badge: "VAULT", label: label.slice(0, 36), active: true },
    { id: "blueprint:1", closable: false, active: false },
  ]);
});

// Closing a tab that isn't shown leaves the shown one, even for an unknown id. Otherwise the
// following tab takes over, or the previous one when the last is closed.
test.each([
  ["b", "a", "a"],
  ["c", "c", "b"],
  ["a", "a", "b"],
  ["x", "a", "a"],
  ["b", null, "c"],
])("after %j is closed while %j is shown, %j is shown", (closing, active, next) => {
  const items = [{ id: "a" }, { id: "b" }, { id: "c" }];
  expect(resolveNextActiveItemOnClose(items, closing, active)).toBe(next);
  // Closing the only tab leaves nothing to show.
  expect(resolveNextActiveItemOnClose([{ id: closing }], closing, closing)).toBeNull();
});
