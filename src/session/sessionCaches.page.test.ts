import { afterEach, expect, test, vi } from "vitest";
import { EMBEDDED_STANDALONE_KEY } from "../shell/displayMode";
import { hear } from "../shell/houseEvents";
import { clearAllClientSessionCaches, registerSessionCacheCleaner } from "./sessionCaches";

afterEach(() => {
  sessionStorage.clear();
  localStorage.clear();
});

test("what belongs to the member goes, what belongs to the device stays", () => {
  const personal = ["hpdc_larxr", "zorv_me", "zorv_desk_mode", "zq_saved_listings_v1:ada", "zorv_rooms_seen"];
  const device = ["zq_app_version", "zq_device_id_v1", "zq_gate_standalone_session"];
  for (const key of [...personal, ...device]) localStorage.setItem(key, "1");
  for (const key of [EMBEDDED_STANDALONE_KEY, "zorv-chat-thread:ab"]) sessionStorage.setItem(key, "1");

  clearAllClientSessionCaches();
  expect(Object.keys(localStorage).sort()).toEqual(device);
  expect(Object.keys(sessionStorage)).toEqual([EMBEDDED_STANDALONE_KEY]);
});

test("every cleaner runs once and in order, also beside one that fails, before the page hears of it", () => {
  const steps: string[] = [];
  const first = vi.fn(() => {
    steps.push("first");
    throw new Error("locked");
  });
  const removals = [
    registerSessionCacheCleaner(first),
    registerSessionCacheCleaner(({ apiBase }) => steps.push(apiBase)),
    registerSessionCacheCleaner(first),
    hear("zq:clear-active-context", () => steps.push("told")),
  ];
  clearAllClientSessionCaches({ apiBase: "https://house.example" });
  expect(steps).toEqual(["first", "https://house.example", "told"]);

  for (const remove of removals) remove();
  clearAllClientSessionCaches();
  expect(steps).toHaveLength(3);
});
