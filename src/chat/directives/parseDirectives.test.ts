import { describe, expect, it } from "vitest";
import { normalizeChart } from "./chartDirective";
import { marketEmirate, publicEmirate } from "./emirates";
import { parseDirectives } from "./parseDirectives";
import { normalizePropertyDossier } from "./propertyDossierQuery";

function line(mark: string, payload: unknown): string {
  return `\n§${mark}§ ${JSON.stringify(payload)}`;
}

const comps = (area: string, more = {}) => line("MARKET", { kind: "comps", emirate: "dxb", area, rooms: "2", ...more });
const trend = (from: string, to: string) => line("MARKET", { kind: "trend", emirate: "Dubai", from, to });

describe("parseDirectives", () => {
  it("finds every kind of directive, and nothing in plain prose", () => {
    const { visible, ...none } = parseDirectives("Nothing to do.");
    expect(visible).toBe("Nothing to do.");
    expect(new Set(Object.values(none))).toEqual(new Set([null]));

    const asked = {
      introduction: "One thing.",
      questions: [{ id: "a", prompt: "Which?", options: ["A", "B"], mode: "single", free_text_placeholder: "Other" }],
    };
    const reply = [
      "Here you are.",
      line("PLACES", { query: ` ${"x".repeat(300)}` }),
      line("OPEN", {}),
      line("NAV", { route: " Vault " }),
      line("WEB", { url: `https://example.example/${"x".repeat(480)}` }),
      line("MAIL", { query: "the lease" }),
      line("VIEW", { dataset: "mandates", filter: { state: "open" } }),
      line("MARKET_PUBLIC", { emirate: "rak", months: ["2026-01", "2026-13", " 2026-02 "], usage: "Residential " }),
      line("NEXT", {
        questions: [
          "Short",
          "What sells in the Marina?",
          "What  sells in\nthe Marina?",
          "And rents there?",
          "How many sales?",
          "A fifth question?",
        ],
      }),
      line("IMPORT", { url: "https://example.example/brochure" }),
      `\n§ASK§${JSON.stringify({ rid: "card-1", ...asked })}§/ASK§`,
    ].join("");
    expect(parseDirectives(reply)).toMatchObject({
      visible: "Here you are.",
      places: { query: "x".repeat(200) },
      open: { query: "" },
      nav: { route: "vault" },
      web: { url: `https://example.example/${"x".repeat(376)}` },
      mail: { query: "the lease" },
      view: { dataset: "mandates", filter: { state: "open" } },
      marketPublic: {
        kind: "public",
        emirate: "Ras Al Khaimah",
        months: ["2026-01", "2026-02"],
        area: "",
        rooms: "",
        usage: "Residential",
        focus: "monthly",
      },
      next: { questions: ["What sells in the Marina?", "And rents there?", "How many sales?"] },
      importLink: { url: "https://example.example/brochure" },
      ask: { rid: "card-1", request: asked },
    });
  });

  it.each([
    ["the JSON on the next line", '§NAV§\n{"route":"vault"}', "vault"],
    ["prose behind the JSON", '§NAV§ {"route":"vault"} as you asked', "vault"],
    ["a fence", '§NAV§\n```json\n{\n"route":"vault"\n}\n```', "vault"],
    ["a valid line after a broken one", '§NAV§ {broken\n§NAV§ {"route":"vault"}', undefined],
    ["a second line", '§NAV§ {"route":"vault"}\n§NAV§ {"route":"messages"}', "vault"],
    ["a list for a record", '§NAV§ ["vault"]', undefined],
    ["a nested list", `§NAV§ {"route":[{"toString":1}]}`, undefined],
  ])("reads the first line of a kind: %s", (_, reply, route) => {
    expect(parseDirectives(reply).nav?.route).toBe(route);
  });

  it.each(["http://example.example", "https://", "https://a b", "https://a'b", "javascript:alert(1)", undefined])(
    "opens no page at %s",
    (url) => {
      expect(parseDirectives(line("WEB", { url }) + line("IMPORT", { url }))).toMatchObject({
        web: null,
        importLink: null,
      });
    },
  );

  it("joins the market questions about the same homes", () => {
    const reply =
      comps("Dubai Marina", { usage: "residential" }) +
      comps("dubai marina", { kind: "rents" }) +
      comps("JVC", { usage: "Commercial" }) +
      trend("2026-01", "2026-06") +
      trend("2026-06", "2026-01") +
      line("MARKET", { kind: "yields" });
    const first = { kind: "comps_and_rents", emirate: "Dubai", area: "dubai marina", rooms: "2" };
    expect(parseDirectives(reply).market).toEqual({
      ...first,
      items: [
        first,
        { kind: "comps", emirate: "Dubai", area: "JVC", rooms: "2", usage: "Commercial" },
        { kind: "trend", emirate: "Dubai", from: "2026-01", to: "2026-06", area: "", rooms: "", usage: "" },
      ],
    });
    expect(parseDirectives(comps("JVC")).market).not.toHaveProperty("items");
    expect(parseDirectives(trend("2026-01", "2026-02").repeat(7)).market?.items).toHaveLength(6);
  });

  it("cuts a brief to size and drops what it can't hold", () => {
    const brief = {
      title: "x".repeat(3000),
      ["n".repeat(50)]: 3,
      nested: { a: 1 },
      services: [...Array(30).keys()],
      team: [{ name: "y".repeat(700), lead: true, tags: ["a"] }],
      ...Object.fromEntries(Array.from({ length: 40 }, (_, index) => [`m${index}`, true])),
    };
    const read = parseDirectives(`§BRIEF§\n${JSON.stringify(brief, null, 2)}\nMore.`).brief;
    expect(read).toMatchObject({
      title: "x".repeat(2400),
      ["n".repeat(40)]: 3,
      team: [{ name: "y".repeat(600), lead: true }],
    });
    expect(read?.services).toHaveLength(24);
    expect(Object.keys(read ?? {})).toHaveLength(39);
    expect(parseDirectives('§BRIEF§ {"nested":{}}').brief).toBeNull();
  });

  it("draws an off-plan valuation when the reply has no usable chart", () => {
    const trajectory = [
      { stage: "Launch", value: "2000000" },
      { stage: "Sold", value: 0 },
      { stage: "Handover", value: 2500000 },
    ];
    const valuation = line("OFFPLAN_VALUATION", { unit: "1204", purchase_price: "2000000", trajectory });
    const { chart, offplanValuation } = parseDirectives(line("CHART", { type: "pie" }) + valuation);
    expect(chart).toEqual({
      type: "line",
      title: "Off-Plan Property: Estimated trajectory (1204)",
      x: ["Launch", "Handover"],
      series: [{ name: "Unverified estimate (AED)", data: [2000000, 2500000] }],
      unit: "AED",
      source: "Chat-provided figures; unverified estimates",
      estimate: true,
    });
    expect(offplanValuation).toMatchObject({ purchase_price: 2000000, current_valuation: null, next_milestone: null });

    const own = line("CHART", { dataset: "forecast", area: "JVC" });
    expect(parseDirectives(own + valuation).chart).toMatchObject({ dataset: "forecast" });
  });
});

describe("normalizeChart", () => {
  const drawn = { type: "bar", x: ["Q1", 2], series: [{ name: "Sales", data: [1, "2"] }], estimate: false };
  const series = (count: number) => Array(count).fill({ data: [1, 2] });

  it("draws the reply's own figures", () => {
    const chart = {
      type: "bar",
      title: "",
      x: ["Q1", "2"],
      series: [{ name: "Sales", data: [1, 2] }],
      unit: "",
      source: "",
    };
    expect(normalizeChart(drawn)).toEqual({ ...chart, estimate: false });
    expect(normalizeChart({ ...drawn, series: series(7) })).toMatchObject({
      series: Array(6).fill({ name: "Series" }),
    });
  });

  it.each([
    [null],
    [[drawn]],
    [{ ...drawn, type: "radar" }],
    [{ ...drawn, x: Array(61).fill("a"), series: [{ data: Array(61).fill(1) }] }],
    [{ ...drawn, series: [] }],
    [{ ...drawn, series: [...series(2), { data: [1] }] }],
    [{ ...drawn, series: [{ data: [1, null] }] }],
    [{ ...drawn, series: [{ data: [1, 2, "x"] }] }],
    [{ ...drawn, type: "pie", series: series(2) }],
    [{ dataset: "market_trend", from: "2026-02", to: "2026-01" }],
    [{ dataset: "forecast", area: " " }],
  ])("refuses a chart that would mislead: %#", (payload) => {
    expect(normalizeChart(payload)).toBeNull();
  });

  it("asks for registered figures and forecasts", () => {
    const trend = {
      dataset: "market_trend",
      emirate: "Dubai",
      from: "2026-01",
      to: "2026-01",
      usage: "RESIDENTIAL",
      metric: "x",
    };
    expect(normalizeChart(trend)).toMatchObject({ usage: "Residential", metric: "registered_sales" });
    const forecast = { dataset: "forecast", area: "JVC", beds: "2", price_aed: "", price: "1500000" };
    expect(normalizeChart(forecast)).toMatchObject({ beds: 2, price_aed: 1500000 });
    expect(normalizeChart({ ...forecast, beds: 2.5, price_aed: -1 })).toMatchObject({ beds: null, price_aed: null });
  });
});

it("reads a property requirement", () => {
  const asked = { areas: [" JVC ", "", null, "DIFC"], budget_max: "4999999.6", beds_min: null, property_type: "Plot" };
  expect(normalizePropertyDossier(asked)).toEqual({
    areas: ["JVC", "DIFC"],
    budget_max: 5000000,
    beds_min: null,
    property_type: "land",
    tenure: "either",
    query: "JVC",
    auto_submit: true,
    autoOpenTopMatch: true,
  });
  const types = ["any", "duplex", undefined].map(
    (type) => normalizePropertyDossier({ property_type: type })?.property_type,
  );
  expect(types).toEqual([null, "duplex", null]);
});

it("knows the emirates by their short names", () => {
  expect([" DXB", "Abu  Dhabi", "sharjah", "", null].map(marketEmirate)).toEqual(["Dubai", "Abu Dhabi", "", "", ""]);
  expect(["auh", "SHJ", "umm al-quwain", "constructor"].map(publicEmirate)).toEqual([
    "Abu Dhabi",
    "Sharjah",
    "Umm Al Quwain",
    "",
  ]);
});
