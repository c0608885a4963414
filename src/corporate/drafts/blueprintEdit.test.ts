/*
 * Exercises `editBlueprint` in both call shapes, a field with its value and a whole brief with
 * details. The cases share one base brief whose budget is already marked as edited by the member.
 */
import { expect, it } from "vitest";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { editBlueprint } from "./blueprintEdit";

const base = createEmptyCorporateBrief({
  title: "Fleet ERP",
  objective: "Track the fleet",
  budget: "AED 1m",
  user_edited_fields: ["budget"],
});

it("takes a field that the member writes for the second time, and protects it from then on", () => {
  // Budget is marked already, so it tests that a mark holds off replies but not the member; the
  // name still stands in the list once.
  const again = editBlueprint(base, "budget", "AED 2m");
  expect(again).toMatchObject({ brief: { budget: "AED 2m", user_edited_fields: ["budget"] }, changed: ["budget"] });
  // The new objective mentions the budget, yet the budget field must keep its value.
  const { brief } = editBlueprint(again.brief, "objective", "Change the budget of every driver");
  expect(brief).toMatchObject({ budget: "AED 2m", user_edited_fields: ["budget", "objective"] });
});

it("believes a member who writes that they are in the Emirates", () => {
  expect(editBlueprint(base, "jurisdiction", "United Arab Emirates").brief.jurisdiction).toBe("United Arab Emirates");
});

it("takes a whole brief, cleans it and counts how far it is", () => {
  const given = { ...base, scope: "TBD", users: "40 drivers", completeness: 99 };
  // The brief's own `user_edited_fields` wins over `editedFields`, so users stays unmarked, and
  // the given 99 gives way to a computed 30.
  const { brief } = editBlueprint(base, given, { editedFields: ["users"], patch: { users: "40 drivers" } });
  expect(brief).toMatchObject({ scope: "", users: "40 drivers", user_edited_fields: ["budget"], completeness: 30 });
  const { user_edited_fields, ...unnamed } = given;
  expect(editBlueprint(base, unnamed, { editedFields: ["users"] }).brief.user_edited_fields).toEqual(["users"]);
});

it("brings an earlier brief back whole", () => {
  const edited = editBlueprint(base, "timeline", "Spring").brief;
  const { brief } = editBlueprint(edited, base, { editedFields: base.user_edited_fields, undo: true });
  expect(brief).toMatchObject({ timeline: "", budget: "AED 1m", user_edited_fields: ["budget"] });
});
