/*
 * Drives a client's property book over HTTP, from entering homes by form, file, deed or purchase
 * to letting, valuing and selling them. Most tests act as Daniel, whose book starts empty, so that
 * totals can be worked out by hand from flat and tower; the tests on Layla use the homes, rooms
 * and sales that the test house gives her. Changes go in through one route and are read back
 * through others, which is how the tests notice when two views of the same book disagree. Desk
 * calls stand for the House's side: they move the clock, the rooms and the sales on.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clientRealEstateApi } from "../../src/portfolio/book/realEstateApi";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { addDays } from "../../src/ui/formats/houseTime";
import { openTestHouse, type TestHouse } from "../testHouse";
import { today } from "./managedProperties";

let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
// The fetch that the spreadsheet test puts in place is global, so it is taken away here before
// another test can meet it. The promise of close is returned so that the runner waits for it.
afterEach(() => {
  vi.unstubAllGlobals();
  return house.close();
});

/**
 * The figures are picked to be reckoned by hand: 400,000 dirhams of gain on 2,000,000, and 5 per
 * cent on a debt of 600,000, which makes 30,000 of interest a year. Tests that need another home
 * spread this one and change single fields.
 */
const flat = {
  title: "The corner flat",
  project_name: "Heron Tower",
  area: "Dubai Marina",
  unit_number: "1204",
  category: "completed",
  size_sqft: 1000,
  bedrooms: 2,
  acquisition_price_aed: 2_000_000,
  current_valuation_aed: 2_400_000,
  occupancy_status: "vacant",
  financing: {
    mortgaged: true,
    debt_outstanding_aed: 600_000,
    lender_name: "Gulf Crescent Bank",
    interest_rate_pct: 5,
  },
};
/**
 * It has no valuation of its own and an empty title, so the tests can see what the House puts in
 * place of each.
 */
const tower = {
  ...{ title: "", project_name: "Quay", area: "Business Bay", unit_number: "9", category: "off_plan" },
  ...{ size_sqft: 800, acquisition_price_aed: 1_000_000, construction_progress_pct: 40 },
};

/**
 * Hands back the body without looking at the status. A refused home therefore comes back as an
 * object with a detail and no id.
 */
const enter = async (home: object) => (await house.post("/client/re/properties", home, daniel)).body;
const bookOf = async (token: string, query = "") =>
  asList((await house.get(`/client/re/properties?${query}`, token)).body.properties).map(asRecord);
/** A reply that is a bare list. */
const listed = async (path: string, token: string) => {
  const reply = await house.app.inject({ url: `/api${path}`, headers: { authorization: `Bearer ${token}` } });
  return asList(reply.json()).map(asRecord);
};
const sendSheet = (payload: FormData) =>
  house.app.inject({
    method: "POST",
    url: "/api/client/re/properties/import-csv",
    headers: { authorization: `Bearer ${daniel}` },
    payload,
  });
const importing = (csv: string) => {
  const form = new FormData();
  form.append("file", new File([csv], "book.csv", { type: "text/csv" }));
  return sendSheet(form);
};

test("header, cash flow and lab tell the same of one book, to the dirham", async () => {
  const { id } = await enter(flat);
  // It counts at its price: nobody has said how far it is built.
  const built = await enter({ ...tower, construction_progress_pct: null });
  expect(built).toMatchObject({ title: "Quay 9" });
  const start = addDays(today(), 10);
  // The odd dirham shows how cheques are rounded. Each is the difference of two rounded running
  // totals: of 150,001 in four parts the first is 37,500 and the second 75,001 - 37,500 = 37,501,
  // so together they still make the whole rent.
  const lease = { tenant_name: "Tidal Gym", annual_rent_aed: 150_001, ejari_number: "EJ-1", lease_start: start };
  const terms = { ...lease, lease_expiry: addDays(start, 365), cheques_count: 4, generate_cheques: true };
  expect((await house.post(`/client/re/properties/${id}/leases`, terms, daniel)).body).toMatchObject({
    occupancy_status: "tenanted",
    lease_info: lease,
  });
  const instalment = { milestone_name: "Roof", percentage_of_spa: 10, amount_aed: 100_000, status: "upcoming" };
  // Sent as upcoming with a day that has passed; the reply has to call it overdue.
  const late = { ...instalment, due_date: addDays(today(), -3) };
  const { milestones } = (await house.post(`/client/re/properties/${built.id}/milestones`, late, daniel)).body;
  expect(milestones).toMatchObject([{ status: "overdue" }]);

  const summary = (await house.get("/client/re/summary", daniel)).body;
  // Worth is 2,400,000 + 1,000,000, and the gain is that less the 3,000,000 paid: 400,000, or
  // 13.33 per cent. The debt of 600,000 is 17.65 per cent of the worth. Only one cheque is listed,
  // because the next falls three months after a start ten days ahead, beyond the ninety days.
  expect(summary).toMatchObject({
    total_gav_aed: 3_400_000,
    unrealized_gain_aed: 400_000,
    unrealized_gain_pct: 13.33,
    net_equity_aed: 2_800_000,
    blended_ltv_pct: 17.65,
    upcoming_90d: [
      { kind: "outflow", title: "Roof, Quay 9 (overdue)", amount_aed: 100_000 },
      { kind: "inflow", due_date: start, title: "Rent cheque, The corner flat", amount_aed: 37_500 },
    ],
  });
  const year = (await house.get("/client/re/cashflow/waterfall?period=annual", daniel)).body;
  // The coming lease already counts, as no other is running. Off the rent go 6,000 for voids,
  // 16,000 for service on 1,000 square feet, 7,500 for management and 3,000 for the reserve, which
  // leaves 117,501 before interest and 87,501 after it. The unfinished home adds neither service
  // nor a place to let, so occupancy is one of one.
  expect(year).toMatchObject({
    gross_rental_income_aed: 150_001,
    annual_debt_service_aed: 30_000,
    occupancy_rate_pct: 100,
  });
  const amount = (name: string) => Number(year[name]);
  const costs = ["void_allowance_aed", "service_charges_aed", "management_fees_aed", "maintenance_reserve_aed"];
  const income = costs.reduce((left, name) => left - amount(name), amount("gross_rental_income_aed"));
  expect([year.net_operating_income_aed, year.net_cashflow_aed]).toEqual([income, income - 30_000]);
  expect(summary.weighted_net_yield_pct).toBeCloseTo((income / 3_400_000) * 100, 2);

  const lab = async (asked: object) => (await house.post("/client/re/analytics/simulate", asked, daniel)).body;
  // With no growth, no shock and a single year, the lab has nothing of its own to add and must
  // arrive at the waterfall's cash and the summary's equity.
  const kept = { eibor_shock_bps: 0, horizon_years: 1, annual_capital_growth_pct: 0 };
  expect(await lab(kept)).toMatchObject({
    current_valuation_aed: 3_400_000,
    hold_scenario: { accumulated_net_cashflow_aed: year.net_cashflow_aed, terminal_equity_aed: 2_800_000 },
  });
  // Two per cent more on 600,000 dirhams for three years.
  const home = { ...kept, property_id: id, horizon_years: 3 };
  const cash = (reply: ReplyRecord) => Number(asRecord(reply.hold_scenario).accumulated_net_cashflow_aed);
  // The shock lifts 5 per cent to 7, so interest goes from 30,000 to 42,000 a year, and three
  // years of 12,000 make the difference.
  expect(cash(await lab(home)) - cash(await lab({ ...home, eibor_shock_bps: 200 }))).toBe(36_000);

  // A handover pays for nothing.
  await house.call("PATCH", `/client/re/properties/${built.id}`, { transition_to_completed: true }, daniel);
  // The roof instalment is still owed after the handover. Only marking it as paid takes it off the
  // list, and the rent cheque is what remains.
  expect((await house.get("/client/re/summary", daniel)).body).toMatchObject({ upcoming_90d: summary.upcoming_90d });
  const [paid] = asList(milestones).map(asRecord);
  await house.call("PATCH", `/client/re/milestones/${paid?.id}`, { status: "paid" }, daniel);
  expect((await house.get("/client/re/summary", daniel)).body.upcoming_90d).toHaveLength(1);
  expect((await house.get("/offplan/portfolio", daniel)).body.contracts).toEqual([]);
});

test("of two homes that are told alike the second isn't entered, and isn't told as entered", async () => {
  // Without a unit number a home is told by area, project and title. Marsa Dubai and Dubai Marina
  // are two names of one area and give the same key, and the price is no part of it, so both
  // repeats below are refused.
  const studio = { ...flat, title: "", area: "Marsa Dubai", unit_number: "", bedrooms: 0 };
  await enter(studio);
  for (const again of [studio, { ...studio, area: "Dubai Marina", acquisition_price_aed: 900_000 }]) {
    const { status, body } = await house.post("/client/re/properties", again, daniel);
    const detail = "Your book has this home already. Give another one its unit number, or a title of its own.";
    expect([status, body]).toEqual([409, { detail }]);
  }
  // Either change is enough for a key of its own: a unit number takes the title's place in it,
  // while a new title counts where there is no unit.
  for (const other of [{ unit_number: "1204" }, { title: "The upper studio" }]) await enter({ ...studio, ...other });
  expect((await bookOf(daniel)).map(({ title }) => title)).toEqual([
    "Heron Tower",
    "Heron Tower 1204",
    "The upper studio",
  ]);
});

test("the price that the form sends for want of a valuation isn't told as the register's", async () => {
  const bought = { ...flat, acquisition_price_aed: 3_850_000, current_valuation_aed: 3_850_000 };
  const { id, current_valuation_aed } = await enter(bought);
  const valued = (await house.post(`/client/re/properties/${id}/refresh-valuation`, {}, daniel)).body;
  // A valuation equal to the price is treated as not given, so entering the home and refreshing
  // its valuation must both end at the register's figure.
  expect(current_valuation_aed).toBe(valued.current_valuation_aed);
  expect(current_valuation_aed).not.toBe(3_850_000);
  // Where the register has no answer the valuation is stored as null and shown as undefined, which
  // JSON leaves out. The field is therefore missing, not zero.
  expect(await enter({ ...bought, area: "Como" })).not.toHaveProperty("current_valuation_aed");
});

test("it refuses in words what can't be, and another's property", async () => {
  const { id } = await enter(flat);
  const plot = await enter({ ...tower, category: "land", title: "The plot", unit_number: "" });
  const abroad = await enter({ ...flat, title: "The house by the lake", area: "Como", unit_number: "" });
  const built = await enter(tower);
  // Terms are read before the home is looked at. That is why the lease for the unfinished home
  // carries a rent of 9: with a rent of 0 it would be refused for the rent, and the rule about
  // finished homes would go untested.
  const refusals: [path: string, body: object, said: RegExp][] = [
    [`${id}/leases`, { annual_rent_aed: 0 }, /needs its yearly rent/],
    [
      `${id}/leases`,
      { annual_rent_aed: 9, lease_start: "2027-02-01", lease_expiry: "2027-01-31" },
      /check the two dates/,
    ],
    [`${built.id}/leases`, { annual_rent_aed: 9 }, /Only finished homes/],
    [`${plot.id}/refresh-valuation`, {}, /not of plots/],
    [`${abroad.id}/refresh-valuation`, {}, /too few sales in Como/],
  ];
  for (const [path, body, said] of refusals) {
    const reply = await house.post(`/client/re/properties/${path}`, body, daniel);
    expect([reply.status >= 400, reply.body.detail]).toEqual([true, expect.stringMatching(said)]);
  }
  expect((await enter({ ...flat, acquisition_price_aed: "-5" })).detail).toMatch(/can’t take -5 for the price/);
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  // Another member's home answers as if it weren't there. The owner's own refresh succeeds on the
  // next line, so it is the seat that makes the difference.
  expect((await house.get(`/client/re/properties/${id}`, layla)).status).toBe(404);
  expect((await house.post(`/client/re/properties/${id}/refresh-valuation`, {}, daniel)).status).toBe(200);
});

test("the running lease counts, and its rent falls due, until the next one begins", async () => {
  const yusuf = await house.signIn("ZQ-YUSUF-FAMILY");
  const { id } = (await house.post("/client/re/properties", { ...flat, title: "The let flat" }, yusuf)).body;
  const rentOut = (annual_rent_aed: number, start: number, until: number) => {
    // The offsets count from today() at the moment of the call. After pass-time the same numbers
    // mean later days.
    const days = { lease_start: addDays(today(), start), lease_expiry: addDays(today(), until) };
    const terms = { tenant_name: "Tidal Gym", annual_rent_aed, cheques_count: 4, ...days };
    return house.post(`/client/re/properties/${id}/leases`, terms, yusuf);
  };
  const rents = async () =>
    asList((await house.get("/client/re/summary", yusuf)).body.upcoming_90d)
      .map(asRecord)
      .flatMap(({ title, amount_aed }) => (title === "Rent cheque, The let flat" ? [amount_aed] : []));
  /** The rent that the dossier shows, the one that follows, and the one that the figures are made of. */
  const counted = async () => {
    const { lease_info, next_lease } = (await house.get(`/client/re/properties/${id}`, yusuf)).body;
    const year = (await house.get("/client/re/cashflow/waterfall?period=annual", yusuf)).body;
    return [asRecord(lease_info).annual_rent_aed, asRecord(next_lease).annual_rent_aed, year.gross_rental_income_aed];
  };
  await rentOut(100_000, -60, 305);
  // The lease began sixty days ago, so its first cheque is past, the second falls about a month
  // from now and the third after the ninety days. One cheque of 100,000 / 4 is left.
  expect(await rents()).toEqual([25_000]);
  // Two leases from the same future day: the second replaces the first, which hasn't begun, and
  // the one of 100,000 is carried along as the running lease. If the first of them were taken for
  // the running one, the tenant of today would be lost from the figures.
  for (const rent of [110_000, 120_000]) expect((await rentOut(rent, 305, 670)).status).toBe(200);
  expect(await rents()).toEqual([25_000]);
  expect(await counted()).toEqual([100_000, 120_000, 100_000]);
  await house.atDesk("/pass-time", { days: 305 });
  // On its first day the new lease is the running one, and nothing is left to follow it.
  expect(await counted()).toEqual([120_000, undefined, 120_000]);
  // A lease that has begun already gives way to nobody: no running lease is kept beside it, so the
  // cheques of the 120,000 one are gone and a quarter of 80,000 is due.
  await rentOut(80_000, -10, 355);
  expect(await rents()).toEqual([20_000]);
  // A home that was empty counts with what comes next.
  await house.atDesk("/pass-time", { days: 400 });
  await rentOut(90_000, 20, 385);
  // The lease of 80,000 ran out 45 days ago. It is still stored as the running one, with its own
  // earlier expiry, yet it must neither be shown nor counted.
  expect(await counted()).toEqual([90_000, undefined, 90_000]);
});

const columns =
  "title,project_name,area,unit_number,category,size_sqft,bedrooms,acquisition_price_aed,current_valuation_aed,annual_rent_aed,debt_outstanding_aed,spv_entity";

test("a file of properties enters the book once, and as a whole or not at all", async () => {
  // The first row has doubled quotes inside a quoted title, a price with commas for thousands and
  // an owner's name with a comma. The empty string at the end gives the file a last line break,
  // which must not count as a property.
  const good = [
    columns,
    '"Villa 7, ""the old one""",Frond House,Palm Jumeirah,7,completed,6900,5,"30,000,000",31000000,1200000,0,"Coast, Ltd"',
    "Quay 9,Quay,Business Bay,9,off_plan,800,1,1000000,1000000,0,200000,",
    "",
  ];
  // The heading is row 1, so the row after two good ones is told as row 4. The book has to stay
  // empty afterwards: the good rows before it don't go in either.
  const broken = await importing([...good.slice(0, 3), "Flat,Quay,Business Bay,10,castle,800,1,1,1,0,0,"].join("\n"));
  expect(broken.statusCode).toBe(422);
  expect(asText(broken.json().detail)).toMatch(/^Row 4 \(Flat\): Say whether it is completed.*Nothing was imported\.$/);
  expect((await importing(columns)).json().detail).toMatch(/names no property/);
  expect(await bookOf(daniel)).toEqual([]);

  // Begins with a byte order mark and ends its lines with CRLF. If the mark stayed on, the first
  // column would no longer be called title.
  const file = `\uFEFF${good.join("\r\n")}`;
  expect((await importing(file)).json()).toEqual({ imported_count: 2, skipped_count: 0 });
  expect((await importing(file)).json()).toEqual({ imported_count: 0, skipped_count: 2 });
  // Two things follow from plain numbers here: a yearly rent above zero makes the home tenanted,
  // and a debt above zero makes it mortgaged, though the file has no column for either.
  expect(await bookOf(daniel)).toMatchObject([
    {
      title: 'Villa 7, "the old one"',
      acquisition_price_aed: 30_000_000,
      occupancy_status: "tenanted",
      lease_info: { annual_rent_aed: 1_200_000 },
      spv_entity: "Coast, Ltd",
    },
    {
      category: "off_plan",
      // Written there on purpose, though it is the price.
      current_valuation_aed: 1_000_000,
      financing: { mortgaged: true, debt_outstanding_aed: 200_000 },
    },
  ]);
  expect(await bookOf(daniel, "category=off_plan&search=quay")).toHaveLength(1);
});

/** A file as a spreadsheet saves it in the charset of its country. */
function savedSheet(text: string, charset: string): File {
  // TextEncoder writes nothing but UTF-8, so the charset is turned round by hand: all 256 bytes
  // are decoded once, and the place of a letter in that string is its byte. A letter that the
  // charset lacks would be found at -1 and stored as byte 255 without an error, so the samples
  // must keep to letters of their charset.
  const letters = new TextDecoder(charset).decode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
  return new File([Uint8Array.from(text, (letter) => letters.indexOf(letter))], "book.csv", { type: "text/csv" });
}

// The same price of 950,000 is written with a no-break space, with points and decimals, plain, and
// with a point alone. The Spanish size of 1.125 keeps its point as a decimal one, and the unit
// 1.204 has to stay text. Cells are joined without quotes, so none may contain the separator of
// its row.
test.each([
  ["French", "windows-1252", "Maison d'été", "Île Verte", "1100,5", "950\u00a0000", ";"],
  ["German", "windows-1252", "Haus am Fluß", "Grüne Höfe", "1100,5", "950.000,00", ";"],
  ["Arabic", "windows-1256", "شقة البحر", "نخلة جميرا", "1100,5", "950000", ";"],
  ["Spanish", "windows-1252", "Casa del Río", "Jardín Alto", "1.125", "950.000", ","],
])(
  "a list of homes that a %s spreadsheet saved stands in the book letter by letter",
  async (_, charset, title, area, size, price, separator) => {
    // Stands in for the network between the browser's client and the test house. The form that the
    // client built is passed on as it is, so whatever importCsv does to the file before sending is
    // tested together with the route that reads it.
    vi.stubGlobal("fetch", async (_address: string, { body }: { body: FormData }) => {
      const reply = await sendSheet(body);
      return new Response(reply.body, { status: reply.statusCode });
    });
    const row = [title, "Harbour Gate", area, "1.204", "completed", size, "2", price, price, "", "", ""].join(
      separator,
    );
    const file = savedSheet(`${columns.replaceAll(",", separator)}\r\n${row}\r\n`, charset);
    expect(await clientRealEstateApi.importCsv(file)).toMatchObject({ imported_count: 1 });
    expect(await bookOf(daniel)).toMatchObject([
      { title, area, unit_number: "1.204", size_sqft: Number(size.replace(",", ".")), acquisition_price_aed: 950_000 },
    ]);
  },
);

test("a deed in the Vault fills the form; a paper about something else is refused", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const read = async (name: string) => {
    // The id is looked up in the store by the paper's name. A name that isn't there leaves it
    // undefined, and the expectations on the reply then fail.
    const { id } = house.house.store.first<{ id: string }>("select id from documents where name = ?", name) ?? {};
    return (await house.post("/client/re/properties/extract-from-vault", { node_id: id }, layla)).body;
  };
  expect(await read("title-deed-heron-tower-1204.pdf")).toMatchObject({
    fields: { title: "Heron Tower 1204", area: "Dubai Marina", size_sqft: 1275, bedrooms: 2, category: "completed" },
  });
  expect(await read("purchase-agreement-creek-lanterns-1804.pdf")).toMatchObject({
    fields: {
      ...{ category: "off_plan", purchase_price_aed: 3_850_000 },
      ...{ escrow_bank: "First Dune Bank", escrow_account: "204-88" },
    },
  });
  expect((await read("trade-licence-haddad-family-office.pdf")).detail).toMatch(/reads no property/);
});

test("what is bought enters the book once, what comes to nothing or is sold leaves it", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const takeIn = (room_id: unknown) => house.post("/client/re/properties/from-acquisition", { room_id }, layla);
  const worth = async () => Number((await house.get("/client/re/summary", layla)).body.total_gav_aed);
  const rooms = await listed("/client/rooms/CL-1001", layla);
  const inStatus = (wanted: string) => rooms.filter(({ status }) => status === wanted).map(({ id }) => id);
  // Two signed rooms are needed: one goes on to completion and the other falls through. A room
  // that is still signing is refused on the next line.
  const [kept, lost] = inStatus("signed");
  expect((await takeIn(inStatus("signing")[0])).status).toBe(409);
  const before = await worth();
  const { body: home } = await takeIn(kept);
  expect(home).toMatchObject({ room_id: kept, archived: false });
  expect((await takeIn(kept)).body.id).toBe(home.id);
  const withOne = await worth();
  expect(withOne).toBe(before + Number(home.current_valuation_aed));
  await takeIn(lost);
  await house.atDesk(`/rooms/${lost}/decline`, {});
  await house.atDesk(`/rooms/${kept}/next`, { until: "completed" });
  // Two things have to hold for the sum to stay the same: the home of the declined room has left
  // the book, and completing the other room hasn't entered its home a second time.
  expect(await worth()).toBe(withOne);

  // Her office is with the House already; the flat isn't.
  const [office] = await bookOf(layla, "search=Ironwood");
  const [flatToSell] = await bookOf(layla, "search=Coral");
  const selling = (await listed("/client/disposals/CL-1001", layla)).length;
  const sell = (home: unknown) => house.post(`/client/re/properties/${asRecord(home).id}/initiate-disposal`, {}, layla);
  const onSale = "The House has this property on record for sale already, as DP-1001.";
  expect(await sell(office)).toMatchObject({ status: 409, body: { detail: onSale } });
  // The renewal begins while the present lease of 420,000 is running, so the sale's tenancy has to
  // name both rents in order, first the running one and then the one that follows.
  const renewal = { annual_rent_aed: 450_000, lease_start: addDays(today(), 300), lease_expiry: addDays(today(), 665) };
  await house.post(`/client/re/properties/${flatToSell?.id}/leases`, renewal, layla);
  expect([(await sell(flatToSell)).status, (await sell(flatToSell)).status]).toEqual([200, 409]);
  const instructed = await listed("/client/disposals/CL-1001", layla);
  // Two requests were sent and one sale was added: the second got a 409 and left nothing behind.
  expect(instructed).toHaveLength(selling + 1);
  expect(instructed.at(-1)).toMatchObject({
    property_id: flatToSell?.id,
    building: "Coral Terraces",
    status: "submitted",
    tenancy: expect.stringMatching(/ for AED 420,000 a year, then until .* for AED 450,000 a year$/),
  });
});

test("a buyer's offer reaches the member who sells, and her answer is the House's; then the home changes books", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  await house.atDesk("/disposals/DP-1001/value", {});
  await house.atDesk("/disposals/DP-1001/send_mandate", {});
  const hers = async () => (await listed("/client/disposals/CL-1001", layla)).find(({ id }) => id === "DP-1001");
  const mandate = (await hers())?.mandate_sign_request_id;
  const signature = {
    signer_name: "Layla Haddad",
    signature_kind: "typed",
    signature_data: "Layla Haddad",
    consent: true,
  };
  expect(await hers()).toMatchObject({ next_step: expect.stringMatching(/^Once you have signed/) });
  await house.post(`/esign/requests/${mandate}/sign`, signature, layla);
  expect(await hers()).toMatchObject({ next_step: expect.stringMatching(/^Your mandate is signed/) });
  await house.atDesk("/disposals/DP-1001/list", {});
  const offer = { financing_type: "cash", deposit_pct: 10, offer_kind: "buy_request", buyer_entity_type: "individual" };
  const buy = (more: object) => house.post("/client/zorv-listings/ZQ-8001/offers", { ...offer, ...more }, daniel);
  /** The offers that her bell asks her about. */
  const asked = async () =>
    asList((await house.get("/notifications/unified", layla)).body.notifications)
      .map(asRecord)
      .flatMap(({ action_required, body }) =>
        action_required ? (/^AED [\d,]+(?= for )/.exec(asText(body)) ?? []) : [],
      );
  await buy({ price_aed: 2_900_000 });
  const bought = await buy({ price_aed: 3_000_000, replace_live: true });
  // The second offer replaces the first, so her bell asks about the higher one alone, and the
  // first is listed as withdrawn further down.
  expect(await asked()).toEqual(["AED 3,000,000"]);
  const offersOn = async () => asList((await house.get("/client/disposals/DP-1001/offers", layla)).body.items);
  const [first] = (await offersOn()).map(asRecord);
  expect(first).toMatchObject({ amount_aed: 3_000_000, status: "proposed", actionable: true });
  expect(await hers()).toMatchObject({ next_step: "An offer waits for your answer." });
  const answer = (body: object) =>
    house.post(`/client/disposals/DP-1001/offers/${first?.ref}/instruction`, body, layla);
  expect((await answer({ instruction: "counter", counter_price_aed: 0 })).status).toBe(400);
  // The note names a figure below the counter price. It is meant for the House, and the buyer's
  // room is searched for it afterwards.
  const counter = { instruction: "counter", counter_price_aed: 3_050_000, note: "I would go to 3,020,000." };
  expect((await answer(counter)).status).toBe(200);
  // An offer takes one instruction. Once countered it can't be accepted as well, while the refused
  // counter of 0 above didn't use up her answer.
  expect((await answer({ instruction: "accept" })).status).toBe(409);
  // He reads the House's price, and nothing of hers.
  const read = await house.get(`/client/room/${bought.body.room_id}`, daniel);
  // Prices in the room are in hundredths of a dirham: 3,050,000 * 100 = 305,000,000.
  expect(asList(read.body.offers).at(-1)).toMatchObject({ side: "house", price_minor: 305_000_000 });
  expect(JSON.stringify(read.body)).not.toMatch(/Layla|3,020,000/);
  expect(await offersOn()).toMatchObject([{ status: "countered", actionable: false }, { status: "withdrawn" }]);
  expect(await asked()).toEqual([]);
  const taken = asRecord(asList(read.body.offers).at(-1));
  await house.post(`/client/room/${bought.body.room_id}/offers/${taken.id}/accept`, { confirm: true }, daniel);
  expect((await house.atDesk(`/rooms/${bought.body.room_id}/next`, { until: "completed" })).status).toBe(200);
  // The price in the buyer's book is the countered one that he accepted, not his own offer of
  // 3,000,000. The seller keeps her record, but archived, so it shows only when archived homes are
  // asked for.
  expect(await bookOf(daniel)).toMatchObject([{ title: "Ironwood Court 1108", acquisition_price_aed: 3_050_000 }]);
  expect(await bookOf(layla, "search=Ironwood")).toEqual([]);
  expect(await bookOf(layla, "search=Ironwood&include_archived=true")).toMatchObject([{ archived: true }]);
  const [sale] = await listed("/client/disposals/CL-1001", layla);
  expect(sale).toMatchObject({ status: "delisted", active: false, next_step: "It is sold." });
});

test("the first client's book has something of everything, her second seat and her neighbours none", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const book = await bookOf(layla);
  const has = (wanted: object) => expect(book).toContainEqual(expect.objectContaining(wanted));
  for (const occupancy_status of ["tenanted", "vacant", "owner_occupied"]) has({ occupancy_status });
  for (const category of ["off_plan", "land"]) has({ category });
  has({ archived: true });
  has({ financing: expect.objectContaining({ mortgaged: true }) });
  // Her Vault has the deed of a home in this tower, but the book must not have the home itself.
  expect(book.filter(({ project_name }) => project_name === "Heron Tower")).toEqual([]);
  expect(new Set(book.map(({ spv_entity }) => spv_entity).filter(Boolean)).size).toBe(2);
  // Matching a list also fixes its length and order: these six and no more, by due date. The
  // deposit belongs to a home that she doesn't hold yet, the cheque is a quarter of 420,000, and
  // the end of a lease moves no money, hence its 0.
  expect((await house.get("/client/re/summary", layla)).body.upcoming_90d).toMatchObject([
    { title: "Podium complete, Acacia Rise 907 (overdue)" },
    { title: "Deposit, Harbour Steps in Dubai Creek Harbour, unit 1401" },
    { title: "Rent cheque, Coral Terraces 703", amount_aed: 105_000 },
    { title: "Structure complete, Creek Lanterns 1804" },
    { title: "Lease ends, Opera Court 2406", amount_aed: 0 },
    { title: "Façade closed, Acacia Rise 907" },
  ]);
  expect(await bookOf(await house.signIn("ZQ-LAYLA-COAST"))).toEqual([]);
  expect(await bookOf(daniel)).toEqual([]);
});
