/*
 * Pins what names a draft: its id or `draftId`, else a title, its own or its blueprint's, else the
 * fallback; a bare string names itself.
 */
import { expect, test } from "vitest";
import { makeCorporateDraftDismissKey } from "./draftDismissKey";

test.each([
  [{ id: 7, title: "Holding" }, "7"],
  [{ draftId: "D1", title: "Holding" }, "D1"],
  [{ blueprint: { title: "Holding" } }, "Holding"],
  [{}, "last"],
  [null, "last"],
  ["D2", "D2"],
])("the draft %j is known by %j", (draft, key) => {
  expect(makeCorporateDraftDismissKey(draft, "last")).toBe(key);
  expect(makeCorporateDraftDismissKey(undefined)).toBe("");
});
