import { expect, test } from "vitest";
import { lastingStorage } from "./browserStorage";

test("a write that the browser refuses answers no instead of throwing", () => {
  expect(lastingStorage.write("kept", "yes")).toBe(true);
  expect(lastingStorage.write("too large", "x".repeat(12_000_000))).toBe(false);
  expect(lastingStorage.read("too large")).toBeNull();
  expect(lastingStorage.read("kept")).toBe("yes");
});
