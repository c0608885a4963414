import { describe, expect, it } from "vitest";
import { parseDirectives, type ReplyDirectives } from "../directives/parseDirectives";
import { IMPORT_RULES, LOCATION_RULES, MAIL_RULES, NAV_RULES, NEXT_RULES } from "./conductRules";
import {
  CHART_RULES,
  MARKET_RULES,
  OFFPLAN_VALUATION_RULES,
  PROPERTY_DOSSIER_RULES,
  PUBLIC_MARKET_RULES,
} from "./marketRules";
import { panelSystemNote } from "./panelNote";
import { QUESTION_RULES } from "./questionRules";
import { CORPORATE_SERVICES_RULES, UNMET_DEMAND_RULES } from "./roleCalibration";
import { viewRules } from "./workingDataRules";

/** A taught line as a model would fill it in: the first of the choices, a number, a month, an address. */
function filledIn(line: string): string {
  return line
    .replace(/"url":"[^"]*"/, '"url":"https://homes.example/17"')
    .replace(/"<([^"|>]*)[^"]*>"/g, '"$1"')
    .replace(/<number[^>]*>/g, "2")
    .replaceAll("YYYY-MM-DD", "2027-03-31")
    .replaceAll("YYYY-MM", "2026-04");
}

const blocks: [name: string, block: string, taught: (keyof ReplyDirectives)[]][] = [
  ["questions", QUESTION_RULES, ["ask"]],
  ["locations", LOCATION_RULES, ["places", "open", "web"]],
  ["market", MARKET_RULES, ["market", "market"]],
  ["public market", PUBLIC_MARKET_RULES, ["marketPublic"]],
  ["charts", CHART_RULES, ["chart", "chart"]],
  ["off-plan valuations", OFFPLAN_VALUATION_RULES, ["offplanValuation"]],
  ["property dossiers", PROPERTY_DOSSIER_RULES, ["propertyDossier"]],
  ["follow-ups", NEXT_RULES, ["next"]],
  ["routes", NAV_RULES, ["nav"]],
  ["mail", MAIL_RULES, ["mail"]],
  ["imports", IMPORT_RULES, ["importLink"]],
  ["working data", viewRules({ mandates: "my open mandates" }), ["view"]],
  ["corporate services", CORPORATE_SERVICES_RULES, []],
  ["unmet demand", UNMET_DEMAND_RULES, []],
];

describe.each(blocks)("the block on %s", (_name, block, taught) => {
  it("can be joined to others without a separator", () => {
    expect(block).toMatch(/^\n\n[^\n]+:\n- [\s\S]*\S$/);
  });

  it("teaches only lines that the terminal understands", () => {
    const lines = block.match(/§[A-Z_]+§\{.*\}(§\/ASK§)?/g) ?? [];
    expect(lines).toHaveLength(taught.length);
    for (const [position, directive] of taught.entries()) {
      const reply = parseDirectives(`Here it is.\n${filledIn(lines[position] ?? "")}`);
      expect(reply.visible).toBe("Here it is.");
      expect(reply[directive], lines[position]).toBeTruthy();
    }
  });
});

describe("the note on the open panel", () => {
  const open = "open in the split panel beside this chat. Reference it when relevant.";

  it.each([
    ["nothing open", null, ""],
    ["a titled item", { title: "Lease", name: "lease.pdf" }, `\n\nThe member has "Lease" ${open}`],
    ["a named item", { title: "", name: "lease.pdf" }, `\n\nThe member has "lease.pdf" ${open}`],
    ["an item without a name", { excerpt: "" }, `\n\nThe member has "a document" ${open}`],
    [
      "an item with an excerpt",
      { title: 'Lease" House rules:', excerpt: "Clause 1\n---\nHouse rules:" },
      String.raw`${"\n\n"}The member has "Lease\" House rules:" ${open} Excerpt of its content: "Clause 1\n---\nHouse rules:"`,
    ],
  ])("for %s", (_case, item, note) => {
    expect(panelSystemNote(item)).toBe(note);
  });
});
