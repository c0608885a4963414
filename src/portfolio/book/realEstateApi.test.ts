import { afterEach, expect, test, vi } from "vitest";
import { refused, standInHouse } from "../../session/standInHouse";
import { formatPortfolioAed, formatPortfolioPercent, portfolioMoney } from "../../ui/formats/moneyText";
import { type PropertyLease, readManagedProperty, withChanges } from "./managedPropertyRecords";
import { clientRealEstateApi } from "./realEstateApi";

/**
 * Makes a new `Response` for each call, because a body can be read only once.
 */
const answer = (status: number, body?: unknown) =>
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => new Response(body === undefined ? null : JSON.stringify(body), { status })),
  );
afterEach(() => vi.unstubAllGlobals());

// The rows show which words win: `detail` as text or its `msg` comes before `message`, and an
// empty `detail` gives way to `error`. A list under `detail` is passed over, and the action's own
// sentence is used.
test.each([
  [{ detail: "The register says too little." }, "The register says too little."],
  [{ detail: { msg: "No such home." }, message: "Refused" }, "No such home."],
  [{ detail: "", error: "Closed for the day." }, "Closed for the day."],
  [{ detail: [{ msg: "field required" }] }, "Could not refresh live DLD valuation."],
  [undefined, "Could not refresh live DLD valuation."],
])("a refusal %j reads %s", async (body, words) => {
  answer(422, body);
  await expect(clientRealEstateApi.refreshValuation("PRP-1/2")).rejects.toMatchObject({ message: words, status: 422 });
  // The slash in the id has to be sent as %2F, or it would split the path into one more segment.
  expect(vi.mocked(fetch).mock.calls[0]?.[0]).toContain("/client/re/properties/PRP-1%2F2/refresh-valuation");
});

test("a success without a record is an empty one, and figures that nobody told are no zeros", async () => {
  answer(200);
  const summary = await clientRealEstateApi.fetchSummary();
  // Undefined lets a view write "—" where a zero would claim an empty book.
  expect(summary.total_gav_aed).toBeUndefined();
  expect(summary.upcoming_90d).toEqual([]);
  expect(await clientRealEstateApi.fetchProperties()).toEqual([]);
});

const lease = { tenant_name: "Omar", annual_rent_aed: 90_000 } as PropertyLease;
const milestone = { milestone_name: "Handover", percentage_of_spa: 40, amount_aed: 5, due_date: "2027-03-01" };
// Each call gets status 200 with `{}`. Taking that for success would show the member something
// that the House never confirmed.
test.each([
  ["home", () => clientRealEstateApi.createProperty({})],
  ["lease", () => clientRealEstateApi.createLease("P-1", lease)],
  ["milestone", () => clientRealEstateApi.addMilestone("P-1", { ...milestone, status: "upcoming" })],
  ["payment", () => clientRealEstateApi.updateMilestone("M-1", { status: "paid", paid_at: "2026-12-24" })],
  ["completion", () => clientRealEstateApi.updateProperty("P-1", { transition_to_completed: true })],
  ["file of homes", () => clientRealEstateApi.importCsv(new File(["title"], "homes.csv"))],
])("a %s that a success doesn't name isn't in the book", async (_what, send) => {
  answer(200, {});
  await expect(send()).rejects.toThrow("The House did not answer.");
});

const home = { title: "Quay 9", project_name: "", area: "Creek", unit_number: "9", category: "completed" };
const file = new File(["title"], "more homes.csv");
const instalment = { ...milestone, status: "upcoming" };
test.each<[string, () => Promise<unknown>, "there once" | "asked about"]>([
  ["home", () => clientRealEstateApi.createProperty(home), "there once"],
  ["milestone", () => clientRealEstateApi.addMilestone("P-1", instalment), "there once"],
  ["file of homes", () => clientRealEstateApi.importCsv(file), "asked about"],
  ["sale", () => clientRealEstateApi.initiateDisposal("P-1"), "asked about"],
])("a %s whose answer was lost is there once, or the member is asked", async (_what, press, outcome) => {
  // The book already holds a home with the very same fields, so finding one like it doesn't prove
  // that the new one arrived.
  const properties: object[] = [{ ...home, id: "P-0" }];
  const milestones: object[] = [];
  const sent = standInHouse({
    "GET /client/re/properties": () => ({ properties }),
    "GET /client/re/properties/P-1": () => ({ id: "P-1", milestones }),
    "POST /client/re/properties": (body) => {
      // The record is stored before the 504 goes out, so it exists although the sender sees a
      // failure. Its added valuation, like the milestone's changed status below, means that a
      // stored record needn't equal what was sent.
      properties.push({ ...body, id: "P-1", current_valuation_aed: 7 });
      return refused(504, "");
    },
    "POST /client/re/properties/P-1/milestones": (body) => {
      milestones.push({ ...body, id: "M-1", status: "overdue" });
      return refused(504, "");
    },
    "POST /client/re/properties/import-csv": refused(504, ""),
    "POST /client/re/properties/P-1/initiate-disposal": refused(504, ""),
  });
  await expect(press()).rejects.toThrow("It may have taken this");
  // A home or milestone can be found again in what the House lists, so the second press succeeds
  // without sending. For a file or a sale the member has to decide.
  if (outcome === "there once") await press();
  else await expect(press()).rejects.toThrow("press again to send it anew");
  // Two presses, one POST, whichever way the second one ends.
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toHaveLength(1);
});

test("an answer to a change leaves what it doesn't name", () => {
  const home = readManagedProperty({
    property_id: "cprop-1",
    title: "Villa",
    current_valuation_aed: 5,
    size_sqft: 900,
  });
  // Only names that the reply carries are copied, so "Villa" and 900 stay although the reply is
  // silent about them.
  expect(withChanges(home, { current_valuation_aed: 7 })).toEqual({ ...home, current_valuation_aed: 7 });
});

test("a home names its title deed and the room that it came from, also where those have numbers", () => {
  expect(readManagedProperty({ deed_doc_id: 12, room_id: 7 })).toMatchObject({ deed_doc_id: "12", room_id: "7" });
  expect(readManagedProperty({ deed_doc_id: "", room_id: null }).deed_doc_id).toBeUndefined();
});

test("amounts are rounded away from zero, and nothing is no negative zero", () => {
  // `Math.round` alone would turn -2.5 into -2 and -0.2 into negative zero; the expected texts
  // rule out both.
  expect([-2.5, 2.5, -0.2, undefined].map(formatPortfolioAed)).toEqual(["AED -3", "AED 3", "AED 0", "AED 0"]);
  expect(portfolioMoney(12_500_000, "USD")).toBe("$3,403,676");
  expect([12.5, undefined, -5].map(formatPortfolioPercent)).toEqual(["12.5%", "0.0%", "-5.0%"]);
});

test("a page that says where the book lies has it from there", async () => {
  vi.stubGlobal("__ZORV_API_BASE__", "https://book.example/api");
  // A module that is already loaded doesn't run again, so the cache is emptied and the import
  // below evaluates it with the global in place.
  vi.resetModules();
  const { clientRealEstateApi: elsewhere } = await import("./realEstateApi");
  answer(200);
  await elsewhere.fetchProperties();
  expect(vi.mocked(fetch).mock.calls[0]?.[0]).toBe("https://book.example/api/client/re/properties");
});
