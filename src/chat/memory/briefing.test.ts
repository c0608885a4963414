import { afterEach, expect, test, vi } from "vitest";
import { fetchBriefing } from "./briefing";

afterEach(() => {
  vi.unstubAllGlobals();
});

test.each([
  [
    { last_seen: "2026-12-01T08:00:00Z", new_docs: 1, activity: 0, saves: 3 },
    "Since you were last here: 1 document updated · 3 saved items in your workspace.",
  ],
  [{ last_seen: "2026-12-01T08:00:00Z", activity: 2 }, "Since you were last here: 2 vault actions."],
  [{ last_seen: "2026-12-01T08:00:00Z" }, ""],
  [{ new_docs: 4 }, ""],
])("the briefing for %j", async (reply, sentence) => {
  vi.stubGlobal("fetch", async () => Response.json(reply));
  expect(await fetchBriefing("https://house.example/api", "token")).toBe(sentence);
});
