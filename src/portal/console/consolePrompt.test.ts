/*
 * Checks what the console's model is told: when it speaks for the Private Office, which screen
 * facts it then loses, and when the prompt names places to go to. The last test is about something
 * else, the order in which messages and tool runs stand together.
 */
import { expect, test } from "vitest";
import { consoleSystemPrompt, isCorporateConsole, screenContext } from "./consolePrompt";
import { timeline } from "./toolRuns";

// One sign is enough, be it the module, the screen's module, its path or a mode. "/corporates" is
// none, since the path needs a word boundary after "corporate".
test.each([
  ["CORPORATE_QUOTES", {}, true],
  ["SIGNATURES", { houseMode: "corporate" }, true],
  ["SIGNATURES", { deskMode: "corporate" }, true],
  ["HOME", { module: "Corporate desk" }, true],
  ["HOME", { path: "/corporate/projects" }, true],
  ["HOME", { path: "/corporates" }, false],
  ["HOME", { houseMode: "real_estate" }, false],
])("%s with %j speaks for the Private Office: %s", (module, context, corporate) => {
  expect(isCorporateConsole(module, context)).toBe(corporate);
});

test("what the Private Office is told holds nothing of homes", () => {
  const context = {
    module: "signatures",
    my_stock: [{ ref: "ZQ-1" }],
    activeListing: { ref: "ZQ-2" },
    shown: "Offer for ZQ-4",
  };
  // Its ref differs from the one in `context`, so the prompt shows which of the two listings wins.
  const activeListing = { ref: "ZQ-3", title: "", community: "", price: null, is_client_disposal: false };
  const prompt = (corporate: boolean) => {
    const screen = screenContext({ corporate, context, activeListing, more: { panel: "Notes" } });
    return consoleSystemPrompt({ corporate, tools: false, system: "Be kind.", screen });
  };
  expect(prompt(true)).not.toMatch(/ZQ-|Be kind/);
  expect(prompt(true)).toMatch(/"module":"signatures","panel":"Notes"/);
  // The `s` flag lets `.*` run across the line breaks between the prompt's parts.
  expect(prompt(false)).toMatch(/Be kind\.\n\nQuestion cards.*"activeListing":\{"ref":"ZQ-3"/s);
  // The listing is dropped for the Private Office, and with no context or `more` nothing is left
  // to tell.
  expect(screenContext({ corporate: true, activeListing })).toBeUndefined();
});

test.each([
  [false, false, true],
  [true, false, false],
  [false, true, false],
])(
  "with tools: %s, for the Private Office: %s, it names the places where members do things: %s",
  (tools, corporate, names) => {
    const prompt = consoleSystemPrompt({ corporate, tools, system: "" });
    expect(prompt).toContain("What your words do:");
    expect(prompt.includes("Show my calendar")).toBe(names);
  },
);

test("decided runs stand among the messages by their time, and what waits stands last", () => {
  const run = (run_id: string, created_at: string, status = "succeeded") => ({
    run_id,
    created_at,
    status,
    summary: "",
  });
  const messages = [
    { localId: "m1", ts: Date.parse("2026-12-24T10:00:00Z") },
    { localId: "m2", ts: Date.parse("2026-12-24T11:00:00Z") },
  ];
  // The unreadable time counts as 0 and comes first, and 10:30 falls between the messages of 10:00
  // and 11:00. The waiting run goes last although its 09:00 is before both messages.
  const runs = [
    run("waits", "2026-12-24T09:00:00Z", "approval_required"),
    run("last", "2026-12-24T12:00:00Z", "rejected"),
    run("between", "2026-12-24T10:30:00Z"),
    run("unreadable", "soon"),
  ];
  expect(timeline(messages, runs)).toEqual(["run:unreadable", "m1", "run:between", "m2", "run:last", "run:waits"]);
});
