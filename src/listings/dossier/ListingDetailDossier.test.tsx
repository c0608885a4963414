/*
 * Renders the whole dossier in a real browser against a stubbed House, and follows it from the row
 * that stands in to the loaded listing, its evidence, its requests and its commands. Held answers
 * let a test decide which reply comes first, and routes given as functions are worked out at each
 * request, so a reply can change between two presses. Several tests unmount or rerender the view
 * on purpose, to tell what is kept outside it from what lives in its state. A token is stored
 * before each test, and the stubs are removed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { readHomeWish } from "../../chat/intents/homeWish";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { readListing } from "../listingRecord";
import { ListingDetailDossier } from "./ListingDetailDossier";

const base = "/client/zorv-listings";
const opened = { base, refId: "ZQ-1", role: "client" };
const listing = { ref: "ZQ-1", title: "Frond K 14", community: "Palm Jumeirah", price: 8_000_000, size_sqft: 4000 };
/**
 * With `exact` a name given as text must match in full; a regular expression still matches a part.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const tab = (name: string) => page.getByRole("tab", { name });

beforeEach(() => storeToken("a.b.c"));
afterEach(() => vi.unstubAllGlobals());

test("the row stands in until the listing is there, and the page learns of the home as more is known", async () => {
  // The listing and its evidence are held apart, so that the evidence can be given first.
  const record = heldAnswer();
  const intel = heldAnswer();
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: record.answer, [`GET ${base}/ZQ-1/intel`]: intel.answer });
  const told = vi.fn();
  const stop = hear("zq:active-property-context", told);
  // This row belongs to ZQ-2 while ZQ-1 is opened: it must not stand in, so the loading line is
  // expected and its title is not.
  const other = readListing({ ref: "ZQ-2", title: "Garden Homes 7" });
  const view = await render(<ListingDetailDossier {...opened} initialSummary={other} />);
  await expect.element(page.getByText("LOADING…")).toBeVisible();
  expect(page.getByText("Garden Homes 7").elements()).toEqual([]);

  // The evidence may come first: there is a reference then, but no home to speak of.
  intel.give({ institutional_intel: { valuation: { estimated_value_aed: 7_900_000 }, advertising_permit_no: "7118" } });
  await expect.element(page.getByText("7118")).toBeVisible();
  // The evidence is on the page already, but without a listing there is no title or price to put
  // into a context.
  expect(told).not.toHaveBeenCalled();
  record.give(listing);
  // 8,000,000 for 4,000 sqft comes to 2,000 per sqft. The permit number checked next shows that
  // the listing hasn't pushed out the evidence that came before it.
  await expect.element(page.getByText("AED 2,000/sqft").first()).toBeVisible();
  await expect.element(page.getByText("7118")).toBeVisible();
  // The context may be told more than once while things load, so the last call is polled. A call
  // is the list of its arguments, hence the array around the one object.
  await expect
    .poll(() => told.mock.lastCall)
    .toMatchObject([{ ref: "ZQ-1", title: "Frond K 14", estimated_value_aed: 7_900_000 }]);
  stop();
  await view.unmount();
});

test("a row that stands in doesn't pass for a home without pictures", async () => {
  let record = heldAnswer();
  // The arrow looks up `record` at each request. Passing `record.answer` itself would tie the
  // retry to the first answer, which is used up by then.
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: () => record.answer() });
  // The row says 0 pictures, yet only the listing itself may settle that. Until it is there, the
  // gallery has its heading but no word about missing pictures.
  await render(<ListingDetailDossier {...opened} initialSummary={readListing({ ...listing, media_count: 0 })} />);
  await expect.element(page.getByText("PROPERTY IMAGE GALLERY")).toBeVisible();
  expect(page.getByText(/not yet published/).elements()).toEqual([]);
  record.give(refused(500, "Later."));
  await expect.element(page.getByRole("alert")).toHaveTextContent("Later.");
  // After a failure the pictures are unknown, which isn't the same as none.
  expect(page.getByText(/not yet published/).elements()).toEqual([]);
  // Must be replaced before the press, since the retry asks at once.
  record = heldAnswer();
  await button("Retry").click();
  record.give(listing);
  // Once under the photos and once under the floor plans, as the section "all" shows both.
  await expect.poll(() => page.getByText(/not yet published/).elements()).toHaveLength(2);
});

test("a note to the House outlasts its view; after a lost answer one sees how one stands, and the same note written anew goes out", async () => {
  const mine: object[] = [];
  const sent = standInHouse({
    [`GET ${base}/ZQ-1?include_intel=false`]: listing,
    // Answers with the live array, so an interest pushed by a post shows at the next reading.
    [`GET ${base}/interests/mine`]: () => mine,
    [`POST ${base}/ZQ-1/interest`]: () => {
      // Recorded before the answer is lost: the House has the first interest although the member
      // sees a failure. The second post finds two entries and is answered.
      mine.push({ ref: "ZQ-1", status: "open" });
      return mine.length === 1 ? Promise.reject(new TypeError("Failed to fetch")) : {};
    },
  });
  const onInterestChange = vi.fn(async () => {});
  const view = await render(<ListingDetailDossier {...opened} onInterestChange={onInterestChange} />);
  const note = page.getByRole("textbox", { name: "Note for Zorv Qent" });
  await note.fill("Call me");
  await button("Register interest").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  // A lost answer may still have been an accepted request, so the interests are read again after
  // it too.
  expect(onInterestChange).toHaveBeenCalledOnce();
  // With the view its state is gone; the words found in the next one must have been kept
  // elsewhere.
  await view.unmount();
  await render(<ListingDetailDossier {...opened} />);
  await expect.element(note).toHaveValue("Call me");
  // Emptied first, so that the same words are written anew and not merely left standing.
  await note.fill("");
  await note.fill("Call me");
  await button("Register interest").click();
  await expect.element(page.getByText(/^Interest registered/)).toBeVisible();
  // Two posts, the lost one and the new one: the second wasn't taken for a repetition.
  expect(sent.filter(({ route }) => route.endsWith("/interest"))).toHaveLength(2);
});

test("closed buyer paths close every way to ask, also for the next home", async () => {
  standInHouse({
    [`GET ${base}/ZQ-1?include_intel=false`]: listing,
    [`GET ${base}/ZQ-2?include_intel=false`]: { ...listing, ref: "ZQ-2", title: "Garden Homes 7" },
    [`POST ${base}/ZQ-1/interest`]: refused(403, "partner_buyer_paths_closed"),
  });
  // The dossier hands the closed state to both the action centre and the interest form, and two
  // banners are expected.
  const banners = () => page.getByText(/^Direct buyer enquiries from partner portals/).elements();
  const view = await render(<ListingDetailDossier {...opened} />);
  await button("Register interest").click();
  await expect.poll(banners).toHaveLength(2);
  // A rerender keeps the component and its memory of the refusal, while the parts keyed by
  // reference start afresh. A new render would prove nothing here.
  await view.rerender(<ListingDetailDossier {...opened} refId="ZQ-2" />);
  await expect.element(page.getByRole("heading", { name: /^Garden Homes 7/ })).toBeVisible();
  expect(banners()).toHaveLength(2);
  expect(button("Register interest").elements()).toEqual([]);
});

test("whoever registers their interest stays where it is confirmed", async () => {
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: listing, [`POST ${base}/ZQ-1/interest`]: {} });
  await render(<ListingDetailDossier {...opened} />);
  await button("Register interest").click();
  // The pressed button may go with the form, so the focus has to land on the confirmation instead
  // of being lost.
  await expect.element(page.getByText(/^Interest registered/)).toHaveFocus();
});

test("a refusal is told and can be tried again", async () => {
  let isOpen = false;
  standInHouse({
    // Reads `isOpen` at each request, so the retry meets a listing where the first attempt met a
    // refusal.
    [`GET ${base}/ZQ-1?include_intel=false`]: () => (isOpen ? listing : refused(404, "No such listing.")),
    [`GET ${base}/ZQ-1/intel`]: refused(500, "No evidence"),
  });
  await render(<ListingDetailDossier {...opened} />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("No such listing.");
  // One failure is told, not two: the evidence's own refusal stays unsaid, and nothing claims to
  // be loading still.
  expect(page.getByText(/No evidence|LOADING|HYDRATING/).elements()).toEqual([]);
  isOpen = true;
  await button("Retry").click();
  await expect.element(page.getByRole("heading", { name: "Frond K 14 · ZORV QENT LISTING" })).toBeVisible();
});

test("what is said in the conversation moves the dossier, and never drops a saved home", async () => {
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: listing });
  // The order of these keys is the order of the call lists compared at the end.
  const calls = { onSave: vi.fn(), onToggleSave: vi.fn(), onCompare: vi.fn(), onBack: vi.fn() };
  await render(<ListingDetailDossier {...opened} savedRefs={["ZQ-1"]} {...calls} />);
  await expect.element(tab("Full Listing Dossier")).toHaveAttribute("aria-selected", "true");
  // This command comes as `action` and those in the loop as `section`; the dossier takes either.
  raise("zq:listings-detail-command", { action: "floor_plans" });
  await expect.element(tab("Floor Plans")).toHaveAttribute("aria-selected", "true");
  expect(page.getByText("PROPERTY IMAGE GALLERY").elements()).toEqual([]);
  for (const section of ["overview", "save_property", "compare", "back"])
    raise("zq:listings-detail-command", { section });
  await expect.element(tab("Floor Plans")).toHaveAttribute("aria-selected", "true");
  // Saving and comparing each got the reference once, going back got no argument, and the toggle,
  // which would have dropped the saved home, was never called.
  expect(Object.values(calls).map((call) => call.mock.calls)).toEqual([[["ZQ-1"]], [], [["ZQ-1"]], [[]]]);
});

test("its button brings the whole dossier into sight", async () => {
  // Low enough for the sections to begin out of sight, which is checked before the press;
  // otherwise the scroll would prove nothing.
  await page.viewport(390, 500);
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: listing });
  await render(<ListingDetailDossier {...opened} initialSection="floor_plans" />);
  const sections = page.getByRole("tablist", { name: "Property listing sections" });
  await expect.element(sections).not.toBeInViewport();
  await button("View Property Dossier").click();
  await expect.element(sections).toBeInViewport();
  // The view began at the floor plans, so this shows that the press changes the section as well as
  // the position.
  await expect.element(tab("Full Listing Dossier")).toHaveAttribute("aria-selected", "true");
});

test("matches are counted and shown, and the search is left to the House where it can look for that", async () => {
  standInHouse({ [`GET ${base}/ZQ-1?include_intel=false`]: listing });
  // Twelve homes, ZQ-1 to ZQ-12, at one price: more than the list shows as buttons.
  const rows = Array.from({ length: 12 }, (_, at) => readListing({ ref: `ZQ-${at + 1}`, price: 1e6 }));
  const onSelectMatch = vi.fn();
  const shown = {
    ...opened,
    matchedRows: rows.filter((row) => row !== null),
    wish: readHomeWish({ community: "Palm Jumeirah", bedrooms: 0, budget_max: 9e6 }),
    onSelectMatch,
    onFileRequirement: () => {},
  };
  const view = await render(<ListingDetailDossier {...shown} />);
  // The heading counts all 12 matches, though only 8 get a button. The 0 bedrooms must stay in it
  // as "0 BR" and not drop out as an empty value.
  await expect
    .element(
      page.getByRole("heading", { name: "CHAT REQUIREMENT MATCHES (12) · PALM JUMEIRAH · 0 BR · ≤ AED 9,000,000" }),
    )
    .toBeVisible();
  expect(button(/· AED 1,000,000/).elements()).toHaveLength(8);
  await button("ZQ-2 · AED 1,000,000").click();
  expect(onSelectMatch).toHaveBeenCalledExactlyOnceWith("ZQ-2");
  await expect.element(button("Submit Requirement to House Desk")).toBeVisible();
  await view.rerender(<ListingDetailDossier {...shown} reqFilingState="busy" />);
  await expect.element(button("Filing with Desk…")).toBeDisabled();
  // Both wordings of the button contain "Desk", so this finds neither the idle nor the busy one.
  await view.rerender(<ListingDetailDossier {...shown} onFileRequirement={undefined} />);
  expect(button(/Desk/).elements()).toEqual([]);
});
