import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { type ListingInterest, readInterests } from "../actions/listingInterest";
import { type ListingRecord, readListing } from "../listingRecord";
import { BuyPropertyDrawer } from "./BuyPropertyDrawer";

const base = "/client/zorv-listings";
const OFFERS = `POST ${base}/ZQ-1/offers`;
const button = (name: string) => page.getByRole("button", { name, exact: true });
const seat = { base, role: "client" };
const calls = { onClose: vi.fn(), onSubmitted: vi.fn(async () => {}), onPathsClosed: vi.fn() };

const listing = readListing({ ref: "ZQ-1", price: 2_000_000 }) as ListingRecord;
const open = (interest: ListingInterest | null = null) =>
  render(<BuyPropertyDrawer {...seat} interest={interest} listing={listing} {...calls} />);

beforeEach(() => {
  storeToken("a.b.c");
  sessionStorage.clear();
  vi.clearAllMocks();
});
afterEach(() => vi.unstubAllGlobals());

test("a second request for the same home asks before it replaces the first", async () => {
  const receipt = { room_id: "DR-1", room_status: "under_offer", existing_room: true };
  let answer: object = refused(409, "You have a live offer on this home.");
  const sent = standInHouse({
    "GET /client/kyc-documents": {
      items: [],
      readiness: { ready: false, missing_mandatory: ["passport", "corporate_kyc"] },
    },
    [OFFERS]: () => answer,
  });
  await open();
  await expect.element(page.getByTestId("buy-kyc-readiness")).toHaveTextContent("Passport / Corporate KYC missing");
  // 100.5 is over the limit and fails before anything is sent, which is why two bodies are
  // expected at the end although the button is pressed three times.
  await page.getByRole("spinbutton", { name: "Deposit percentage" }).fill("100.5");
  await button("Submit Purchase Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Deposit must be between 0 and 100%.");

  // An empty deposit passes the check and goes out as null, not as 0.
  await page.getByRole("spinbutton", { name: "Deposit percentage" }).fill("");
  await button("Submit Purchase Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("You have a live offer on this home.");
  // The box is on the form once the 409 has come back; ticking it puts replace_live into the next
  // body.
  await page.getByRole("checkbox", { name: "Replace my live offer on this property with this request" }).click();
  answer = receipt;
  await button("Submit Purchase Request").click();
  await expect.element(page.getByTestId("buy-request-confirmation")).toHaveTextContent("Submitted — under offer");
  await expect.element(page.getByText(/your request for AED 2,000,000.*existing Deal Room/)).toBeVisible();

  const bodies = sent.filter(({ route }) => route === OFFERS).map(({ body }) => body);
  expect(bodies).toMatchObject([{ deposit_pct: null, price_aed: 2_000_000 }, { replace_live: true }]);
  // toMatchObject passes over extra keys, so the absence of replace_live from the first body needs
  // a check of its own.
  expect(bodies[0]).not.toHaveProperty("replace_live");
  // The deposit fault is thrown before readAgainAfter is reached, which leaves the 409 and the
  // accepted request to account for the two calls.
  expect(calls.onSubmitted).toHaveBeenCalledTimes(2);
});

test("once an offer is agreed or countered, the asking price isn't taken for the agreed one", async () => {
  standInHouse();
  const [accepted = null] = readInterests([{ ref: "ZQ-1", offer_status: "accepted" }]);
  // That may only become known once the form is open.
  const { rerender } = await open();
  // No price has been typed, so the field follows the proposal: 2,000,000 while there is no
  // interest, blank once the accepted offer arrives.
  const price = page.getByRole("textbox", { name: "Purchase price in AED" });
  await expect.element(price).toHaveValue("2,000,000");
  await rerender(<BuyPropertyDrawer {...seat} interest={accepted} listing={listing} {...calls} />);
  await expect.element(price).toHaveValue("");
  await button("Submit Purchase Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Enter a valid purchase price in AED.");
});

// The columns are the answer, the words of the alert, and how often onPathsClosed and onSubmitted
// are called. An empty reply holds no receipt and counts as no answer (0, 1); the 403 closes the
// buying paths and nothing is read again (1, 0).
test.each([
  // How the member stands is read again, for the House may have it all the same.
  [{}, "The House did not answer. It may have taken this", 0, 1],
  [refused(403, "Not for you."), "", 1, 0],
])("%j is no purchase request", async (answer, text, closed, read) => {
  // The KYC read fails in both rows, which shows that the form can be sent without it.
  standInHouse({ [OFFERS]: answer, "GET /client/kyc-documents": refused(500, "Away.") });
  await open();
  await expect
    .element(page.getByTestId("buy-kyc-readiness"))
    .toHaveTextContent("KYC status could not be read right now");
  await button("Submit Purchase Request").click();
  if (text) await expect.element(page.getByRole("alert")).toHaveTextContent(text);
  else await expect.element(page.getByText(/currently closed/)).toBeVisible();
  expect(calls.onPathsClosed).toHaveBeenCalledTimes(closed);
  expect(calls.onSubmitted).toHaveBeenCalledTimes(read);
});

test("a purchase request is answered with its room, be it known by a number", async () => {
  const sent = standInHouse({ [OFFERS]: { room_id: 8 } });
  await open();
  await button("Submit Purchase Request").click();
  // The word boundary keeps 8 from matching the start of a longer number such as 80.
  await expect.element(page.getByText(/your request for AED 2,000,000.*reference 8\b/)).toBeVisible();
  expect(sent.filter(({ route }) => route === OFFERS)).toHaveLength(1);
});

test.each(["DR-8", 8])(
  "a purchase request whose answer was lost counts as sent once the House has it in room %s",
  async (room_id) => {
    // Shared by both routes: the POST adds the offer here before its reply is lost, so a later
    // read of the member's interests finds it.
    const mine: object[] = [];
    const sent = standInHouse({
      [`GET ${base}/interests/mine`]: () => mine,
      [OFFERS]: () => {
        mine.push({ ref: "ZQ-1", status: "open", offer_status: "proposed", room_id });
        return Promise.reject(new TypeError("Failed to fetch"));
      },
    });
    await open();
    await button("Submit Purchase Request").click();
    await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
    // This press ends in a receipt with still one POST sent. That POST never answered, so the room
    // comes from the member's interests.
    await button("Submit Purchase Request").click();
    await expect.element(page.getByText(/your request for AED 2,000,000.*reference (DR-)?8\b/)).toBeVisible();
    expect(sent.filter(({ route }) => route === OFFERS)).toHaveLength(1);
  },
);

test("a purchase request that was countered before it counts as sent doesn't pass for one that waits", async () => {
  const countered = { ref: "ZQ-1", offer_status: "countered", room_id: "DR-8" };
  // The first read finds nothing and the second the countered offer; a further one would get an
  // empty list.
  const answers = [[], [countered]];
  standInHouse({ [`GET ${base}/interests/mine`]: () => answers.shift() ?? [], [OFFERS]: () => Promise.reject() });
  const { rerender } = await open();
  await button("Submit Purchase Request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  // Plays the parent, whose reading brings a new interest while the second press is still under
  // way. It is set after the first press, which could otherwise use up the one-time
  // implementation.
  calls.onSubmitted.mockImplementationOnce(async () => {
    const [interest = null] = readInterests([countered]);
    await rerender(<BuyPropertyDrawer {...seat} interest={interest} listing={listing} {...calls} />);
  });
  await button("Submit Purchase Request").click();
  await expect.element(page.getByText("Countered by Zorv Qent")).toBeVisible();
  // elements() looks once and doesn't wait, so this has to come after the awaited text.
  expect(page.getByText(/Pending House Acceptance/).elements()).toEqual([]);
});
