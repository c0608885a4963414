import { expect, test } from "vitest";
import type { BrowserStorage } from "../../shell/browserStorage";
import { DEVICE_ID_KEY, getOrCreateClientDeviceId } from "./clientDeviceId";

function storageWith(stored: string, accepts = true) {
  const entries = new Map([[DEVICE_ID_KEY, stored]]);
  return {
    read: (key: string) => entries.get(key) ?? null,
    write: (key: string, value: string) => accepts && entries.set(key, value).has(key),
  } as BrowserStorage;
}

test("a device keeps its id; a stored text too short to be one is replaced for good", () => {
  expect(getOrCreateClientDeviceId(storageWith("x".repeat(12)))).toBe("x".repeat(12));
  const storage = storageWith("x".repeat(11));
  const made = getOrCreateClientDeviceId(storage);
  expect(made).toMatch(/^zqd_[\w-]{22}$/);
  expect(getOrCreateClientDeviceId(storage)).toBe(made);
  expect(getOrCreateClientDeviceId(storageWith("", false))).toBe("");
});
