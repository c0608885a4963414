import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { ClientPortfolioPanel } from "./ClientPortfolioPanel";
import { DisposalOffersPanel } from "./DisposalOffersPanel";

// Two sends get two bad endings. The first is refused with 409, so nothing was recorded and the
// figure must stay. The second is recorded but its answer is lost, and the offers, read again,
// show "countered", which proves that the counter arrived.
test("a counter keeps what was typed until the House has it, also where only its answer is lost", async () => {
  const OFFERS = "/client/disposals/DP-1/offers";
  // 21:00 UTC on the 20th is 01:00 on the 21st at UTC+4, and the panel is expected to name the
  // 21st.
  const terms = { amount_aed: 900, expires_at: "2027-01-20T21:00:00Z" };
  const offer = { ref: "DR-1-1", ...terms, status: "proposed", actionable: true };
  // Taken from the front, one for each instruction that is posted.
  const replies = [
    () => refused(409, "The buyer is away."),
    () => {
      // The record changes before the throw: the House has the counter, and the page gets what
      // fetch rejects with when the network fails.
      Object.assign(offer, { actionable: false, status: "countered" });
      throw new TypeError("Failed to fetch");
    },
  ];
  const sent = standInHouse({
    // A copy at each request, so that a later change to the offer can't reach into an answer that
    // the page already holds.
    [`GET ${OFFERS}`]: () => ({ items: [{ ...offer }] }),
    // Once both replies are used up, a further post would succeed with an empty answer. The
    // comparison of the bodies below would still catch it.
    [`POST ${OFFERS}/DR-1-1/instruction`]: () => replies.shift()?.() ?? {},
  });
  // The sale's own line is read again: it says whether an offer waits.
  const told = vi.fn();
  // Hearing starts before the first send and ends after the second, so the single call counted
  // below covers both: the refusal raises nothing, the proven counter raises one event.
  const stop = hear("zq:disposals-updated", told);
  const instructions = () => sent.filter(({ route }) => route.startsWith("POST")).map(({ body }) => body);
  const screen = await render(<DisposalOffersPanel disposalId="DP-1" />);
  await expect.element(screen.getByText("valid to 2027-01-21")).toBeVisible();
  await screen.getByRole("button", { name: "Counter…" }).click();
  const figure = screen.getByLabelText("Counter figure (AED)");
  const send = screen.getByRole("button", { name: "Send counter" });
  // Zero is no counter figure: the member is told so, and no request leaves the page.
  await figure.fill("0");
  await send.click();
  await expect.element(screen.getByText("Enter the counter figure in AED before sending.")).toBeVisible();
  expect(instructions()).toEqual([]);

  // The comma is dropped and the figure rounded to whole dirhams: "1,250.5" is 1250.5 and goes out
  // as 1251.
  await figure.fill("1,250.5");
  await send.click();
  await expect.element(screen.getByText("The buyer is away.")).toBeVisible();
  // Sent again without filling the field. The second body can equal the first only if the refused
  // figure was still there.
  await send.click();
  await expect.element(screen.getByText(/^COUNTER instruction sent/)).toBeVisible();
  expect(told).toHaveBeenCalledOnce();
  stop();
  const counter = { instruction: "counter", counter_price_aed: 1251 };
  expect(instructions()).toEqual([counter, counter]);

  // "Instruction sent" belongs to the state that the counter left behind. Once the House reports a
  // further one, the line has to go.
  offer.status = "accepted";
  raise("zorv:house-news");
  await expect.element(screen.getByText("ACCEPTED", { exact: true })).toBeVisible();
  expect(screen.getByText(/instruction sent/).elements()).toEqual([]);
});

// A withdrawn offer is as little actionable as an accepted one, so the end of "actionable" is no
// proof. The status has to fit the instruction that was sent; here it doesn't, and the failure
// stands.
test("an offer that its buyer has withdrawn doesn't prove that a lost acceptance has arrived", async () => {
  const offer = { ref: "DR-1-1", amount_aed: 900, status: "proposed", actionable: true };
  standInHouse({
    "GET /client/disposals/DP-1/offers": () => ({ items: [{ ...offer }] }),
    "POST /client/disposals/DP-1/offers/DR-1-1/instruction": () => {
      // The same lost answer as in the counter's test, but with a status that the buyer brought
      // about.
      Object.assign(offer, { actionable: false, status: "withdrawn" });
      throw new TypeError("Failed to fetch");
    },
  });
  const screen = await render(<DisposalOffersPanel disposalId="DP-1" />);
  await screen.getByRole("button", { name: "Instruct the Desk: Accept" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(/^The House did not answer\./);
  await expect.element(screen.getByText("WITHDRAWN")).toBeVisible();
  expect(screen.getByText(/instruction sent/).elements()).toEqual([]);
});

// Scrolling depends on how the member got here. A higher openSeq means that they were led to the
// sale and brings the waiting offer into view; a refresh of an open dossier or a press in the list
// leaves the page where it is.
test("an offer comes into sight for who is led to its home, not for who has it open or finds it in the list", async () => {
  const offer = (ref: string, actionable: boolean) => ({ ref, amount_aed: 900, status: "proposed", actionable });
  // The first offer isn't actionable, so there is no Accept button until the second one joins.
  const items = [offer("DR-1-1", false)];
  const sale = { id: "DP-1", status: "listed", active: true, community: "Palm", building: "Tide" };
  standInHouse({
    "GET /client/rooms/CL-1": [],
    "GET /client/disposals/CL-1": [sale],
    "GET /client/disposals/DP-1/offers": () => ({ items: [...items] }),
  });
  // Just the count differs between two calls, so a rerender stands for the same place being asked
  // for once more.
  const panel = (openSeq: number) => (
    <ClientPortfolioPanel embedded client={{ id: "CL-1" }} initialEntityId="DP-1" openSeq={openSeq} />
  );
  const screen = await render(panel(1));
  await expect.element(screen.getByText("DR-1-1")).toBeInTheDocument();
  // The offer arrives while the dossier is open, and the event has the offers read again.
  items.push(offer("DR-1-2", true));
  raise("zorv:house-news");
  const accept = screen.getByRole("button", { name: "Instruct the Desk: Accept" });
  // Waits for the button first: a check that it is out of view means something only once it is
  // rendered.
  await expect.element(accept).toBeInTheDocument();
  await expect.element(accept).not.toBeInViewport();

  await screen.rerender(panel(2));
  await expect.element(accept).toBeInViewport();
  await screen.getByRole("button", { name: "← Back to Portfolio" }).click();
  await screen.getByRole("button", { name: /Tide/ }).click();
  await expect.element(accept).toBeInTheDocument();
  await expect.element(accept).not.toBeInViewport();
});

// The form that is open holds typed words, so neither way may replace it or change its fields. The
// second request is kept and opens its own form after the first was discarded.
test.each(["a message", "its row"])(
  "another home to sell, asked for by %s, waits until the form that is being written has closed",
  async (way) => {
    // The title lies in Palm, as does the message's prefill, so both ways end in the same
    // expectation.
    const title = { id: "DR-2", status: "signed", community: "Palm", project: "Tide" };
    standInHouse({ "GET /client/rooms/CL-1": () => Response.json([title]), "GET /client/disposals/CL-1": [] });
    const panel = (community: string, openSeq: number) => (
      <ClientPortfolioPanel
        embedded
        initialSell
        client={{ id: "CL-1" }}
        openSeq={openSeq}
        command={{ prefill: { community } }}
      />
    );
    // Opens straight into the form, prefilled with Marina. The building is then typed by hand,
    // which makes closing ask before it discards.
    const screen = await render(panel("Marina", 1));
    const building = screen.getByLabelText(/^Building/);
    await building.fill("Reach");
    if (way === "a message") await screen.rerender(panel("Palm", 2));
    else await screen.getByRole("listitem").getByRole("button", { name: "Sell through the House" }).click();
    await expect.element(building).toHaveValue("Reach");
    await screen.getByRole("button", { name: "Close" }).click();
    await screen.getByRole("button", { name: "Discard" }).click();
    await expect.element(screen.getByLabelText("Community")).toHaveValue("Palm");
  },
);

// The two titles differ in nothing but their id. A form told apart by its address would be taken
// for the same one and keep "701".
test("another home of the building that is being sold has a form of its own", async () => {
  const titles = ["DR-1", "DR-2"].map((id) => ({ id, status: "signed", community: "Palm", project: "Tide" }));
  standInHouse({ "GET /client/rooms/CL-1": () => Response.json(titles), "GET /client/disposals/CL-1": [] });
  const screen = await render(<ClientPortfolioPanel embedded client={{ id: "CL-1" }} />);
  const sell = screen.getByRole("listitem").getByRole("button", { name: "Sell through the House" });
  await sell.nth(0).click();
  const unit = screen.getByLabelText(/^Unit number/);
  await unit.fill("701");
  // Pressed while the first home's form is still open, so the second form has to wait for Close
  // and Discard.
  await sell.nth(1).click();
  await screen.getByRole("button", { name: "Close" }).click();
  await screen.getByRole("button", { name: "Discard" }).click();
  await expect.element(unit).toHaveValue("");
});

// After the form closes, focus must land on the new sale's row, so that a screen reader reads that
// row and not the button that opened the form.
test("who only hears the page hears of the sale that they have begun, not its button again", async () => {
  const sales: object[] = [];
  standInHouse({
    "GET /client/rooms/CL-1": [],
    "GET /client/disposals/CL-1": () => sales,
    "POST /client/disposals": () => {
      // The sale joins the list before it is returned, so a reading that follows the answer finds
      // its row.
      const sale = { id: "DP-7", status: "submitted", community: "Marina", building: "Reach", unit_no: "12" };
      sales.push(sale);
      return sale;
    },
  });
  const screen = await render(<ClientPortfolioPanel client={{ id: "CL-1" }} initialTab="disposals" />);
  await screen.getByRole("button", { name: "Sell through the House" }).click();
  for (const [field, text] of [
    [/^Community/, "Marina"],
    [/^Building/, "Reach"],
    [/^Unit number/, "12"],
    [/^Title deed reference/, "14-1"],
  ] as const)
    await screen.getByLabelText(field).fill(text);
  await screen.getByRole("button", { name: "Submit to the House" }).click();
  await expect.element(screen.getByRole("listitem").filter({ hasText: "DP-7" })).toHaveFocus();
});

// This button sends the instruction without a form, so the row must state the price and point to
// Withdraw. The price is the asking price where there is one, else the expectation.
test("one press has a home sold: the member reads at which price, and what takes it back", async () => {
  // An older sale that can be withdrawn too. Its expectation of 1 would show if the words were put
  // on the wrong row.
  const sales: object[] = [{ id: "DP-1", status: "listed", active: true, withdrawable: true, expectation_aed: 1 }];
  standInHouse({
    "GET /client/re/properties": { properties: [{ id: "P-1", title: "Quay 9", category: "completed" }] },
    "GET /client/rooms/CL-1": [],
    "GET /client/disposals/CL-1": () => [...sales],
    "POST /client/re/properties/P-1/initiate-disposal": () => {
      // The answer is empty and names no sale, so the page has to find DP-2 in the list that it
      // reads afterwards.
      sales.push({ id: "DP-2", status: "submitted", active: true, withdrawable: true, expectation_aed: 4_180_000 });
      return {};
    },
  });
  const screen = await render(<ClientPortfolioPanel client={{ id: "CL-1" }} />);
  await screen.getByRole("button", { name: "Sell / Dispose" }).click();
  const begun = screen
    .getByRole("listitem")
    .filter({ hasText: /instruction to sell at AED 4,180,000\. “Withdraw” below/ });
  await expect.element(begun).toHaveTextContent("DP-2");
  await expect.element(begun.getByRole("button", { name: "Withdraw" })).toBeVisible();
  expect(screen.getByText(/instruction to sell/).elements()).toHaveLength(1);
  // The last sale is taken out and put back as a copy with an asking price. Its expectation is
  // still 4,180,000, so reading 4,000,000 shows which of the two comes first.
  sales.push({ ...sales.pop(), asking_price_aed: 4_000_000 });
  await screen.getByRole("button", { name: "REFRESH" }).click();
  await expect.element(screen.getByText(/instruction to sell at AED 4,000,000\./)).toBeVisible();
});

// Cancel must put the question away entirely: the next Withdraw asks again, and the request goes
// out on Confirm alone.
test("one press ends no sale: a withdrawal is asked about first", async () => {
  const WITHDRAW = "POST /client/disposals/DP-1/withdraw";
  const sale = { id: "DP-1", status: "listed", active: true, withdrawable: true, community: "Palm" };
  const sent = standInHouse({ "GET /client/rooms/CL-1": [], "GET /client/disposals/CL-1": [sale], [WITHDRAW]: {} });
  const screen = await render(<ClientPortfolioPanel embedded client={{ id: "CL-1" }} />);
  // An exact name keeps "Withdraw" from also matching a longer label that contains it.
  const press = (name: string) => screen.getByRole("button", { name, exact: true }).click();
  await press("Withdraw");
  await expect.element(screen.getByText("Confirm withdrawal of DP-1?")).toBeVisible();
  await press("Cancel");
  await press("Withdraw");
  expect(sent.filter(({ route }) => route === WITHDRAW)).toEqual([]);
  await press("Confirm");
  await expect.poll(() => sent.filter(({ route }) => route === WITHDRAW)).toHaveLength(1);
});

// A coordinate may come as a number or as text, and both are needed for a map. The null case
// matters because Number(null) is 0, which would put the home on the prime meridian.
test.each([
  ["DR-2", { lat: 24.497, lng: "54.607" }, 1],
  ["DP-1", { lat: "24.497", lng: 54.607 }, 1],
  ["DR-2", { lat: 24.497, lng: null }, 0],
  ["DP-1", {}, 0],
])("the dossier of %s has a map only where the House says where it lies: %o", async (id, place, maps) => {
  standInHouse({
    "GET /client/rooms/CL-1": () => Response.json([{ id: "DR-2", status: "signed", project: "Canal Bend", ...place }]),
    "GET /client/disposals/CL-1": [{ id: "DP-1", status: "submitted", active: true, building: "Tide", ...place }],
  });
  const screen = await render(<ClientPortfolioPanel embedded client={{ id: "CL-1" }} initialEntityId={id} />);
  // Waits for the dossier itself: on a page that is still empty, the count of 0 maps would hold
  // without proving anything.
  await expect.element(screen.getByText("PROPERTY SPECIFICATIONS")).toBeInTheDocument();
  await expect.poll(() => screen.getByText("SPATIAL LOCATION & CONNECTIVITY").elements()).toHaveLength(maps);
});
