/*
 * Checks that a mode gets matching answers from the lookup, the yes-or-no test and the credit
 * line, and that the rooms' picture files exist on disk.
 */
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { expect, test } from "vitest";
import {
  backgroundCreditLine,
  IMAGE_BACKGROUND_ENVIRONMENTS,
  isBackgroundEnvironmentMode,
  resolveBackgroundEnvironment,
} from "./backgroundEnvironments";

// The row with "toString" holds because the lookup is a Map: a plain object would find an
// inherited method.
test.each([
  ["backdrop", "backdrop", "Zorv Qent — In-house procedural"],
  ["replace", "backdrop", "Zorv Qent — In-house procedural"],
  ["custom", "custom", "Member upload — Stays on this device"],
  ["library-dusk", "library-dusk", "Zorv Qent — CC0"],
  ["blur-soft", undefined, ""],
  ["off", undefined, ""],
  ["toString", undefined, ""],
  ["", undefined, ""],
  [undefined, undefined, ""],
])("the mode %j puts %j behind the person", (mode, id, credit) => {
  expect(resolveBackgroundEnvironment(mode)?.id).toBe(id);
  expect(isBackgroundEnvironmentMode(mode)).toBe(id !== undefined);
  expect(backgroundCreditLine(mode)).toBe(credit);
});

test("each room that is offered by its picture has one", () => {
  const rooms = resolve(import.meta.dirname, "../../../web/rooms");
  const missing = IMAGE_BACKGROUND_ENVIRONMENTS.filter(({ id }) => !existsSync(resolve(rooms, `${id}.webp`)));
  // The count beside it keeps an empty list from passing as complete.
  expect([IMAGE_BACKGROUND_ENVIRONMENTS.length, missing]).toEqual([5, []]);
});
