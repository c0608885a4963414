/*
 * Checks what becomes of typed text, lists, services and milestones when an editor is saved: the
 * value, or the words of a refusal. The last case goes through readEditor, which also joins a list
 * with what was stored meanwhile.
 */
import { expect, test } from "vitest";
import { readBlueprint } from "../../drafts/draftContent";
import { readEditor, readWritten } from "./writtenFields";

/**
 * Each field needs a string, because reading a milestone trims all six. What is given comes last
 * and wins over the blanks.
 */
const milestone = (given: object) => ({
  ...{ phase: "", title: "", timeline: "", deliverable: "", detail: "", status: "" },
  ...given,
});

test("a text is saved without the blanks around it, unless it is too long or missing", () => {
  // The limit counts after trimming: 283 characters are typed here, and the 280 that remain just
  // fit.
  expect(readWritten("jurisdiction", `  ${"x".repeat(280)} `).value).toHaveLength(280);
  expect(readWritten("jurisdiction", "x".repeat(281)).refusal).toBe("Maximum 280 characters.");
  expect(readWritten("title", "x".repeat(221)).refusal).toBe("Maximum 220 characters.");
  expect(readWritten("scope", "x".repeat(4001)).refusal).toBe("Maximum 4000 characters.");
  expect(readWritten("title", "  ").refusal).toBe("This field cannot be empty.");
  expect(readWritten("scope", "  ")).toEqual({ value: "" });
});

test("a list is saved without its empty rows, and no longer than it can be stored", () => {
  expect(readWritten("assumptions", [" ", " Daily statements ", ""]).value).toEqual(["Daily statements"]);
  // 25 rows exceed the largest limit, 20, so each of the four lists is cut. Surplus rows are
  // dropped without a refusal, unlike text that is too long.
  const rows = Array.from({ length: 25 }, (_, at) => `Row ${at}`);
  const lengths = (["deliverables", "confirmed_requirements", "assumptions", "unanswered_questions"] as const).map(
    (field) => readWritten(field, rows).value?.length,
  );
  expect(lengths).toEqual([20, 16, 12, 12]);
});

test("a service that is typed and not added yet is saved, too, but once", () => {
  const chosen = ["Family Office & M&A Architecture"];
  expect(readWritten("services", { chosen, typed: "kyc_review" }).value).toEqual([...chosen, "KYC Review"]);
  // Equal to a chosen label once its leading blank is gone, so it isn't added again.
  expect(readWritten("services", { chosen, typed: " Family Office & M&A Architecture" }).value).toEqual(chosen);
  expect(readWritten("services", { chosen, typed: "…" }).value).toEqual(chosen);
});

test("a milestone needs a title; one with only a phase or a window is left out", () => {
  const first = milestone({ title: " First boat ", phase: " " });
  const bare = milestone({ phase: "Phase 2", timeline: "May" });
  // Phases are numbered after rows are left out: the second row given becomes "Phase 1". Its blank
  // status turns into "pending".
  expect(readWritten("milestones", [bare, first]).value).toEqual([
    milestone({ title: "First boat", phase: "Phase 1", status: "pending" }),
  ]);
  expect(readWritten("milestones", [bare]).value).toEqual([]);
  // The deliverable keeps the second row from being left out, and its missing title then refuses
  // the whole list, the good row included.
  expect(readWritten("milestones", [first, milestone({ deliverable: "An app" })]).refusal).toBe(
    "Every milestone must have a title.",
  );
});

test("a milestone that another window changes beneath the editor stands there once", () => {
  const stored = (...titles: string[]) =>
    readBlueprint({ milestones: titles.map((title) => ({ title, deliverable: "An app" })) })?.milestones ?? [];
  const begun = stored("Design", "Delivery");
  // The working rows equal the begun ones, so the rename from "Delivery" is the only difference to
  // join, and the old title mustn't return beside the new one.
  const editor = { begun, working: begun, isChanged: true };
  expect(readEditor("milestones", editor, stored("Design", "First delivery")).value).toEqual(
    stored("Design", "First delivery"),
  );
});
