/*
 * Answers a client's questions about homes under construction and about the launches they follow.
 * Both routes read the store by the seat that asks, so no parameter can widen what is returned.
 * The portfolio turns each property into a contract with contractOf and computes its totals
 * separately, from the valued homes alone.
 */
import { asNumber } from "../../src/session/requests/replyFields";
import type { Kept } from "../jsonRecords";
import { requireOwnClient } from "../ownClient";
import type { Routes } from "../routes";
import { gainOn, type ManagedProperty, nextMilestone, offplanOf, trackedLaunches } from "./managedProperties";

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/**
 * A null valuation leaves out the worth, gain and date altogether and says so in valuation_state.
 * Null progress and an empty due date become undefined, which JSON drops.
 */
function contractOf(property: Kept<ManagedProperty>) {
  const { acquisition_price_aed, current_valuation_aed, valuation_date, construction_progress_pct } = property;
  const milestone = nextMilestone(property);
  return {
    id: property.id,
    project_name: property.project_name,
    unit_number: property.unit_number,
    size_sqft: property.size_sqft,
    community: property.area,
    developer_name: property.developer_name,
    purchase_price_aed: acquisition_price_aed,
    ...(current_valuation_aed === null
      ? { valuation_state: "insufficient_evidence" }
      : {
          valuation_state: "available",
          current_valuation_aed,
          capital_gain_pct: gainOn(acquisition_price_aed, current_valuation_aed),
          last_valuation_date: valuation_date,
        }),
    construction_progress_pct: construction_progress_pct ?? undefined,
    next_milestone: milestone && { ...milestone, due_date: milestone.due_date || undefined },
    escrow_bank: property.escrow_bank,
    escrow_account: property.escrow_account,
  };
}

/** The homes that are being built for a client, and the launches that they follow. */
export const offplanRoutes: Routes = ({ members }, { store }) => {
  members.get("/offplan/portfolio", ({ seat, given }) => {
    // The id is only checked against the seat; it doesn't select whose homes are read.
    if (given.customer_id) requireOwnClient(seat, given.customer_id);
    const held = offplanOf(store, seat);
    // Only null counts as unvalued, so a valuation of 0 would stay in the sums.
    const valued = held.flatMap(({ acquisition_price_aed: paid, current_valuation_aed: worth }) =>
      worth === null ? [] : [{ paid, worth }],
    );
    // Price and worth must cover the same homes. With 1,480,000 paid for an unvalued home left
    // out, 5,820,000 less 5,540,000 gives a gain of 280,000.
    const [paid, worth] = [sum(valued.map((each) => each.paid)), sum(valued.map((each) => each.worth))];
    // The limit cuts the contracts but not the totals, which still count every home held. With
    // nothing valued, the percentage is 0 without a division by a price of 0.
    return {
      contracts: held.slice(0, asNumber(given.limit) ?? held.length).map(contractOf),
      totals: {
        contract_count: held.length,
        total_valuation_aed: worth,
        total_capital_gain_aed: worth - paid,
        total_capital_gain_pct: paid ? gainOn(paid, worth) : 0,
      },
    };
  });

  members.get("/offplan/watchlist", ({ seat }) =>
    trackedLaunches.of(store, seat).map(({ account_id: _account, created_at: _created, ...launch }) => launch),
  );
};
