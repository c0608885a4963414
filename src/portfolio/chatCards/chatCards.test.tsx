import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { standInHouse } from "../../session/standInHouse";
import { hear } from "../../shell/houseEvents";
import { HoldVsDisposeCard } from "./HoldVsDisposeCard";
import { ObligationsCard } from "./ObligationsCard";
import { PortfolioBriefCard } from "./PortfolioBriefCard";
import { isBookOperation, PortfolioOperationCard } from "./PortfolioOperationCard";

/**
 * The keys are the first column of the table below; the values are also rendered together in the
 * test of the buttons.
 */
const cards = { brief: PortfolioBriefCard, dues: ObligationsCard, matrix: HoldVsDisposeCard };

// Each case is a kind of card, the card as sent, and the texts that must be visible. The first one
// also shows the writing of figures: the text "1250000.5" is read as a number and rounded to AED
// 1,250,001, and 4.06 becomes 4.1%.
test.each([
  // A figure of 0 that is there counts; the next one is for those that aren't.
  [
    "brief",
    { data: { total_gav_aed: 0, total_valuation_aed: 9, equity_aed: "1250000.5", net_yield_pct: 4.06 } },
    ["AED 0", "AED 1,250,001", "4.1%", "0 Properties Active", "No Active Assets"],
  ],
  ["brief", { property_count: 2 }, ["2 Properties Active", "Managed Asset"]],
  // What stands beside a card's type stays there, and only what is common to all cards is repeated in its data.
  ["brief", { data: {}, property_count: 3, total_gav_aed: 7 }, ["3 Properties Active", "AED 7"]],
  ["brief", { data: { property_count: null }, property_count: 4 }, ["4 Properties Active", "Managed Asset"]],
  [
    "matrix",
    { data: { community: "Quay" }, community: "Quay", title: "Quay 9", total_hold_wealth_aed: 900 },
    ["Quay 9 (5Y Horizon)", "AED 900"],
  ],
  [
    "dues",
    {
      data: {
        obligations: [
          { title: "Rent", date: "", due_date: "2027-01-10", type: "inflow", kind: "outflow", amount: 5000 },
          { title: "Roof", amount_aed: 70_000 },
        ],
      },
    },
    ["+AED 5,000", "2027-01-10", "-AED 70,000", "Scheduled"],
  ],
  ["dues", { obligations: "none" }, [/^No upcoming off-plan installments or scheduled cashflows/]],
  [
    "matrix",
    { data: { title: "Quay 9", horizon_years: 0, net_disposal_proceeds_aed: 800, recommendation: "hold" } },
    ["Quay 9 (5Y Horizon)", "STRATEGY: HOLD 5Y", "AED 800", "Net Proceeds Today: AED 800", "HOLD"],
  ],
] as const)("the %s card of %j", async (kind, card, texts) => {
  // Needs its capital letter, or JSX would take it for an HTML element.
  const Card = cards[kind];
  const screen = await render(<Card card={card} />);
  // Exact, because "AED 800" would otherwise also be found within "Net Proceeds Today: AED 800".
  for (const text of texts) await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
});

test("each card opens the tab that its button names", async () => {
  const tabs: unknown[] = [];
  // Collects the id and the tab of each event until stop is called, so that later tests don't add
  // to it.
  const stop = hear("zq:open-panel", ({ id, subTab }) => tabs.push([id, subTab]));
  // The cards are empty on purpose: without a property_id the matrix card opens the lab and not
  // the comparison.
  const screen = await render(Object.values(cards).map((Card) => <Card key={Card.name} card={{}} />));
  for (const name of ["Real Estate Workspace", "Tenancy & Cashflows", "Investment Lab & Disposals"]) {
    await screen.getByRole("button", { name: `Open ${name} →` }).click();
  }
  stop();
  // In the order of the clicks; the brief names no tab, hence undefined.
  expect(tabs).toEqual([undefined, "tenancy", "lab"].map((tab) => ["re_intelligence", tab]));
});

test("the operation's own id decides whose card it is", () => {
  // The first card has just a capability_id and counts as the book's. The second also has an
  // operation_id from elsewhere, which goes first and rules it out.
  const card = { card_type: "operation_confirmation", capability_id: "client.re.lease.record" };
  expect([card, { ...card, operation_id: "client.mandate.create" }].map(isBookOperation)).toEqual([true, false]);
});

test("an operation that was refused by a newer book can be confirmed again, and each time the book is read anew", async () => {
  const path = "POST /ai/capabilities/execute";
  const args = { property_id: "PRP-7", dedup_key: "k1" };
  const card = { card_type: "operation_confirmation", operation_id: "client.re.lease.record", args };
  // The House refuses with 409 and a sentence of its own, which the card must show instead of its
  // general words.
  standInHouse({ [path]: { status: 409, detail: { message: "That home is sold." } } });
  let changes = 0;
  const stop = hear("zq:re-portfolio-updated", () => changes++);
  const screen = await render(<PortfolioOperationCard card={card} />);
  const confirm = screen.getByRole("button", { name: "Confirm Operation" });
  await confirm.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("That home is sold.");
  // One announcement although nothing was changed: a refused operation has the book read anew as
  // well.
  expect(changes).toBe(1);

  // Answers the second attempt with a success. It records what is sent from here on, so the list
  // at the end holds one request and not the refused one.
  const sent = standInHouse({ [path]: {} });
  await confirm.click();
  await expect.element(screen.getByText("✓ Operation executed and live portfolio state updated.")).toBeVisible();
  // Confirm is gone after the success, and Cancel wasn't there, as no onDismiss was given.
  await expect.element(screen.getByRole("button")).not.toBeInTheDocument();
  stop();
  expect(changes).toBe(2);
  const { operation_id } = card;
  // The arguments must arrive unaltered under both names, dedup_key included.
  const body = { operation_id, capability_id: operation_id, arguments: args, args, confirmed: true };
  expect(sent).toEqual([{ route: path, body }]);
});
