/*
 * Sends requests to the listing routes of one test House and checks what a client, a broker and a
 * desk seat are told. The client's pages pass through readListings, so its reading of the reply is
 * tested too. All tests share the House and the client's token, and their order counts: a later
 * one puts a delisted sale on the market, which would upset the total of 474.
 */
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";
import { filterListingsByPanelCriteria } from "../../src/chat/intents/listingMatches";
import { readListings } from "../../src/listings/listingRecord";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { disposals } from "../mandates/disposals";
import { openTestHouse, type TestHouse } from "../testHouse";
import { allListings, picturesOf } from "./listings";

let house: TestHouse;
let layla: string;
beforeAll(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterAll(() => house.close());

const homes = "/client/zorv-listings";

async function page(query: string) {
  const { body } = await house.get(`${homes}?${query}`, layla);
  return { items: readListings(body.items), total: body.total };
}

test("pages hold every home once, as far as a search goes", async () => {
  const first = await page("page=1&page_size=50");
  const last = await page("page=10&page_size=50");
  // At 50 a page, 474 homes fill nine pages and leave 474 − 450 = 24 for the tenth. A home
  // repeated on these two pages would bring the distinct references below 74.
  expect([first.items.length, last.items.length, first.total]).toEqual([50, 24, 474]);
  expect(new Set([...first.items, ...last.items].map(({ ref }) => ref)).size).toBe(74);
  expect((await page("page=11&page_size=50")).items).toEqual([]);
  // The panel narrows one reading of 500.
  expect((await page("page=1&page_size=500")).items).toHaveLength(474);

  // The query carries beds as the text "0", which is truthy, so pageOf does filter for studios.
  // The total can equal the items only while every match fits on one page.
  const studios = await page("page=1&page_size=100&q=orchard&beds=0&tenure=ready");
  expect(studios.items.length).toBeGreaterThan(1);
  expect(studios.total).toBe(studios.items.length);
  for (const home of studios.items)
    expect(home).toMatchObject({ building: "Orchard Circle", beds: 0, tenure: "ready" });
});

test("some homes lack a price, photographs or rooms, and some are gone", async () => {
  const { items } = await page("page=1&page_size=500");
  expect(items.some(({ price }) => price === undefined)).toBe(true);
  expect(items.some(({ media_count }) => media_count === 0)).toBe(true);
  expect(items.some(({ beds, asset_class }) => beds === undefined && asset_class === "residential")).toBe(true);
  expect(new Set(items.map(({ availability }) => availability))).toEqual(new Set(["Available", "Reserved", "Sold"]));
  expect(new Set(items.map(({ asset_class }) => asset_class))).toEqual(new Set(["residential", "commercial", "land"]));
});

test("whoever looks for a home to rent finds none among those for sale", async () => {
  const { items } = await page("page=1&page_size=50");
  const found = ["rent", "purchase"].map((purpose) => filterListingsByPanelCriteria(items, { purpose }).length);
  expect(found).toEqual([0, expect.toSatisfy((count) => count > 40)]);
});

test("a home's pictures come in the sizes that are offered", async () => {
  const { body } = await house.get(`${homes}/ZQ-2106?include_intel=false`, layla);
  const media = asList(body.media).map(asRecord);
  // ZQ-2106 has index 2106 − 2101 = 5, the place to which photosOf gives 14 photographs; the plan
  // comes after them.
  expect(media.map(({ role }) => role)).toEqual([...Array(14).fill("photo"), "floor_plan"]);
  const picture = (query: string, url = `/api${asText(media[3]?.url_path)}`) =>
    house.app.inject({ url: url + query, headers: { authorization: `Bearer ${layla}` } });
  const widths = ["?w=480", "?w=1600", ""].map(async (query) => {
    const { rawPayload } = await picture(query);
    return (await sharp(rawPayload).metadata()).width;
  });
  expect(await Promise.all(widths)).toEqual([480, 1600, 1600]);
  expect((await picture("?w=900")).statusCode).toBe(400);
  // Fifteen pictures have the indexes 0 to 14, so 15 is the first without a drawing.
  expect((await picture("", `/api${homes}/ZQ-2106/media/15`)).statusCode).toBe(404);
});

test("whose a home is and where it came from reaches the House's own people alone", async () => {
  const nadia = await house.signIn("ZQ-NADIA-DESK");
  const told = async (path: string, token: string) => JSON.stringify((await house.get(path, token)).body);
  // Matched against the whole reply as text, so a hit at any depth counts, in a value as well as a
  // key.
  const secret = /org_name|seller_name|source|channel/;
  for (const path of ["?page_size=500", "/ZQ-2103?include_intel=false"]) {
    // The desk must see these words on the same paths, or the client's check could pass merely
    // because nobody is sent them.
    expect(await told(`/book/zorv-listings${path}`, nadia)).toMatch(secret);
    expect(await told(`${homes}${path}`, layla)).not.toMatch(secret);
  }
});

test("listings are open to clients and, to read, to the House's own people", async () => {
  const nadia = await house.signIn("ZQ-NADIA-DESK");
  const omar = await house.signIn("ZQ-OMAR-BROKER");
  const status = async (path: string, token: string) => (await house.get(path, token)).status;
  expect(await status("/book/zorv-listings/ZQ-2101", nadia)).toBe(200);
  // The seat is checked before a listing is looked up, so the wrong desk gets 403 and not 404.
  expect(await status("/book/zorv-listings", layla)).toBe(403);
  expect(await status(homes, omar)).toBe(403);
  expect(await status(`${homes}/ZQ-9999`, layla)).toBe(404);
});

test("what the House sells for members stands before its own stock, the newest first", async () => {
  const delisted = disposals.all(house.house.store).find(({ status }) => status === "delisted");
  expect((await house.atDesk(`/disposals/${delisted?.id}/list`, {})).status).toBe(200);
  const { items } = await page("page=1&page_size=500");
  // allListings puts members' homes after the stock; newestFirst reverses that tail alone, so the
  // stock still begins at ZQ-2101.
  expect(items.slice(0, 3).map(({ ref }) => ref)).toEqual(["ZQ-8007", "ZQ-8006", "ZQ-2101"]);
});

test("every listed home has a picture in the Vault, the one that the list shows, and no member's search finds them", async () => {
  const { store } = house.house;
  const documents = async () => (await house.get("/documents/search?limit=200", layla)).body;
  // Read before picturesOf runs, because its first call for a home files documents.
  const before = await documents();
  const photographed = allListings(store).filter(({ media_count }) => media_count > 0);
  expect(photographed.length).toBeGreaterThan(470);
  const first = photographed.map(({ ref }) => picturesOf(store, ref)[0]);
  expect(new Set(first).size).toBe(photographed.length);
  // A second call must find the filed documents by file_id and return the same ids, not file new
  // ones.
  expect(photographed.map(({ ref }) => picturesOf(store, ref)[0])).toEqual(first);
  expect(await documents()).toEqual(before);

  const bytes = async (url: string) =>
    (await house.app.inject({ url: `/api${url}`, headers: { authorization: `Bearer ${layla}` } })).rawPayload;
  // ZQ-2207 has index 106, and 106 % 4 is 2, so it is off the list yet still opens; ZQ-8006 is a
  // member's home.
  for (const ref of ["ZQ-2207", "ZQ-8006"]) {
    const shown = await bytes(`${homes}/${ref}/media/0?w=480`);
    expect(shown.equals(await bytes(`/documents/${picturesOf(store, ref)[0]}/content?w=480`))).toBe(true);
  }
});

test("a home that is no longer listed can still be opened, named and bid for by whoever has saved it", async () => {
  // Index 34 also leaves 2 when divided by 4, so openingListings drops this home while ownHomes
  // keeps it for findListing.
  const ref = "ZQ-2135";
  expect((await page(`q=${ref}`)).total).toBe(0);
  expect((await house.get(`${homes}/${ref}`, layla)).body.ref).toBe(ref);
  const named = await house.get(`/ai/capabilities/resolve-entity?kind=property&q=${ref}`, layla);
  expect(named.body.match).toMatchObject({ ref });
  expect((await house.post(`${homes}/${ref}/interest`, { note: "Is it still there?" }, layla)).status).toBe(200);
  expect((await house.atDesk(`/homes/${ref}/sell`, {})).status).toBe(200);
  // The sale shows here because findListing lays the standings over unlisted homes too.
  expect((await house.get(`${homes}/${ref}`, layla)).body.availability).toBe("Sold");
});
