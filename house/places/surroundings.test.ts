import { afterAll, beforeAll, expect, test } from "vitest";
import { readPlace } from "../../src/chat/places/searchPlaces";
import { extractWebResults } from "../../src/chat/webResults/webResultsPayload";
import { asList, asRecord } from "../../src/session/requests/replyFields";
import { isHousePlace } from "../../src/workspace/map/mapMarkers";
import { filterMapPlaces } from "../../src/workspace/map/mapPlaceFilters";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
beforeAll(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterAll(() => house.close());

const records = (value: unknown) => asList(value).map(asRecord);

/** The events of a reply that comes at once. */
async function events(path: string, payload: object) {
  await house.desk.inject({ method: "POST", url: "/concierge/next", payload: { pace_ms: 0 } });
  const headers = { authorization: `Bearer ${layla}` };
  const { body } = await house.app.inject({ method: "POST", url: `/api${path}`, headers, payload });
  return body
    .split("\n\n")
    .filter(Boolean)
    .map((record) => record.replace(/^data: /, ""));
}

test("places are of the kind and in the area that was asked for, the best first", async () => {
  const search = async (query: string, max = 8) =>
    records((await house.post("/workspace/places/search", { query, max }, layla)).body.results);
  const found = await search("a good restaurant in Downtown");
  expect(found).toHaveLength(3);
  for (const place of found) {
    expect(place).toMatchObject({ types: ["restaurant", "food"], address: expect.stringContaining("Downtown Dubai") });
  }
  const ratings = found.map(({ rating }) => Number(rating));
  expect(ratings).toEqual([...ratings].sort((one, other) => other - one));
  expect(await search("schools", 5)).toHaveLength(5);
  expect(await search("volcanoes")).toEqual([]);
  expect(new Set((await search("Dubai Marina")).map(({ kind }) => kind)).size).toBeGreaterThan(3);
  expect((await house.get(`/workspace/places/${found[0]?.id}`, layla)).body).toMatchObject({ name: found[0]?.name });
});

test("a search in a part of the map finds what lies there, the House's homes among it, under the map's own filters", async () => {
  const palm = { lat: 25.118, lng: 55.132 };
  const search = async (more: object) => {
    const asked = { max: 12, include_house_stock: true, ...palm, radius_m: 3000, bounds: null, ...more };
    return records((await house.post("/workspace/places/search", asked, layla)).body.results);
  };
  const all = (await search({ query: "notable places", category: "all" })).map(readPlace);
  expect(all).toHaveLength(12);
  for (const { address } of all) expect(address).toContain("Palm Jumeirah");
  const homes = filterMapPlaces(all, "PROJECTS");
  expect(homes.map(isHousePlace)).toEqual([true, true, true, true]);
  expect((await house.get(`/workspace/places/${homes[0]?.id}`, layla)).body.name).toBe(homes[0]?.name);

  for (const [query, filter] of [
    ["international schools and nurseries", "SCHOOLS"],
    ["hospitals and medical clinics", "HEALTHCARE"],
    ["parks beaches and waterfront promenades", "LIFESTYLE"],
    ["metro", "TRANSIT"],
  ] as const) {
    expect(filterMapPlaces((await search({ query, include_house_stock: false })).map(readPlace), filter)).not.toEqual(
      [],
    );
  }
  expect(await search({ query: "luxury residential towers and buildings", include_house_stock: false })).not.toEqual(
    [],
  );
  const sea = { north: 25.3, south: 25.25, east: 55.0, west: 54.9 };
  expect(await search({ query: "notable places", bounds: sea })).toEqual([]);
});

test.each([
  [
    "https://harbour-homes.example/dubai-marina/heron-tower-2-bed?x=1",
    "2-bedroom apartment in Heron Tower, Dubai Marina",
  ],
  ["https://gulf-property-review.example/monthly", "Gulf Property Review, monthly digest"],
  ["https://laws.example/dubai/2007/8", "Escrow Accounts for Real Estate Development in Dubai"],
])("the reader shows %s", async (url, title) => {
  const { body } = await house.get(`/workspace/web-preview?url=${encodeURIComponent(url)}`, layla);
  expect(body).toMatchObject({ title, embeddable: false, paragraphs: expect.arrayContaining([expect.any(String)]) });
});

test("the reader says what it can't show and what it can't reach", async () => {
  const status = async (url: string) =>
    (await house.get(`/workspace/web-preview?url=${encodeURIComponent(url)}`, layla)).status;
  expect(await status("https://harbour-homes.example/plan.pdf?x=1")).toBe(415);
  expect(await status("https://elsewhere.example/")).toBe(404);
  expect(await status("javascript:alert(1)")).toBe(400);
});

test("the panel tells the model of a document that the member may read", async () => {
  const save = { name: "Plan", format: "txt", content: "Sell in spring", visibility: "private" };
  const { id } = (await house.post("/workspace/save", save, layla)).body;
  expect((await house.get(`/workspace/panel-context/${id}`, layla)).body).toMatchObject({
    title: "Plan",
    excerpt: "Sell in spring",
  });
  expect((await house.get(`/workspace/panel-context/${id}`, await house.signIn("ZQ-YUSUF-FAMILY"))).status).toBe(403);
});

test("a web search is found again by its member alone", async () => {
  const messages = [{ role: "user", content: "Search the web for Palm Jumeirah" }];
  const tools = (await events("/ai/stream", { messages })).filter((json) => json.startsWith('{"tool"'));
  const results = extractWebResults(asRecord(JSON.parse(tools[0] ?? "{}")).tool);
  const [run] = asList(results?.run_ids);
  const read = async (token: string) => await house.get(`/workspace/web-results/${run}`, token);
  expect(extractWebResults((await read(layla)).body)).toEqual(results);
  expect((await read(await house.signIn("ZQ-YUSUF-FAMILY"))).status).toBe(404);
});

test("a page that the House knows is filed with its facts; another is not claimed to be", async () => {
  const known = "https://harbour-homes.example/dubai-marina/heron-tower-2-bed";
  const filed = (await house.post("/workspace/import-url", { url: `${known}/?from=mail` }, layla)).body;
  expect(filed).toMatchObject({ ok: true, fields: { building: "Heron Tower", beds: 2, price: 2_790_000 } });
  expect((await house.get(`/documents/${filed.id}`, layla)).body).toMatchObject({ title: filed.title, ext: "html" });
  const other = (await house.post("/workspace/import-url", { url: "https://elsewhere.example/" }, layla)).body;
  expect(other).toMatchObject({ ok: false, detail: "The House could not reach that page." });
});

test("a member names documents and homes alike", async () => {
  const search = async (query: string) =>
    records((await house.get(`/workspace/context-search?limit=16&${query}`, layla)).body.items).map(({ kind }) => kind);
  const both = await search("q=heron%20tower&kinds=vault,property,client");
  expect(new Set(both)).toEqual(new Set(["vault", "property"]));
  expect(await search("q=heron%20tower&kinds=vault,property,note")).toContain("note");
  expect(await search("q=Boats&kinds=vault,project,property,note")).toEqual(["project"]);
  const all = await search("q=&kinds=vault,property,note");
  expect([all.length, new Set(all).size]).toEqual([16, 3]);
  expect(await search("q=&kinds=vault&vault_filter=zip")).toEqual([]);
  expect(await search("q=")).toHaveLength(16);
});

test("the counsel line names its sources after the answer, and none where it has none", async () => {
  const ask = async (question: string) => {
    const told = await events("/legal/ask", { question, history: [] });
    expect(told.pop()).toBe("[DONE]");
    return asRecord(asRecord(JSON.parse(told.at(-1) ?? "{}")).meta);
  };
  expect(await ask("May my landlord raise the rent?")).toMatchObject({
    jurisdiction: "Dubai",
    sources: [{ number: 1, citation: "Decree No. 43 of 2013" }, { number: 2 }],
  });
  const ownership = { sources: [{ citation: "Law No. 7 of 2006" }] };
  expect(await ask("Can a foreigner own a flat, please?")).toMatchObject(ownership);
  expect(await ask("What fees do I pay in Downtown?")).not.toMatchObject(ownership);
  for (const question of ["Why is the sky blue?", "What notice must I give my employees?"]) {
    expect(await ask(question)).toMatchObject({ jurisdiction: "", sources: [] });
  }
});
