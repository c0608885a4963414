/*
 * Pins the compact rule at its edges: 719 against 720 wide, and 900 against 1000 by 400.
 */
import { expect, test } from "vitest";
import { isCompactViewport } from "./compactViewport";

test.each([
  [719, 800, true],
  [720, 800, false],
  [900, 400, true],
  [1000, 400, false],
  [0, 0, false],
])("%i by %i is compact: %j", (width, height, isCompact) => {
  expect(isCompactViewport(width, height)).toBe(isCompact);
});
