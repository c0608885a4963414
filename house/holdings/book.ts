import type { Seat } from "../accounts";
import type { Kept } from "../jsonRecords";
import { findArea } from "../places/areas";
import type { Store } from "../store";
import type { HoldingTerms } from "./holdingTerms";
import { leasesOf, type ManagedProperty, managedProperties, today } from "./managedProperties";
import { askRegister, registerRent } from "./registerValue";

type Holding = Kept<ManagedProperty>;

/** What counts: all that the client still has. */
export const heldBy = (store: Store, seat: Pick<Seat, "account_id">) =>
  managedProperties.of(store, seat).filter(({ archived }) => !archived);

/** A property as its client reads it. Nobody's valuation is said of one that counts at its price. */
export function shownHolding(property: Holding) {
  const { account_id: _account, created_at: _created, cashflows: _entries, valuation_date: _day, ...known } = property;
  const { running_lease: _running, ...shown } = known;
  const [lease_info, next_lease] = leasesOf(property);
  return { ...shown, lease_info, next_lease, current_valuation_aed: property.current_valuation_aed ?? undefined };
}

/** With what such a home is let for there. */
export const holdingDossier = (property: Holding) => ({
  ...shownHolding(property),
  market_rent_aed: (property.category === "completed" && registerRent(property.area, property.size_sqft)) || undefined,
});

const plain = (text: string) => text.trim().toLowerCase().replace(/\s+/g, " ");

/** By what two records tell that they mean the same home, whichever of its names the community goes by. */
export function homeKey({
  area,
  project_name,
  unit_number,
  title,
}: Pick<ManagedProperty, "area" | "project_name" | "unit_number" | "title">): string {
  const home = unit_number ? [project_name || title, unit_number.replace(/^plot /i, "")] : [project_name, title];
  return [findArea(area)?.name ?? area, ...home].map(plain).join("|");
}

/** The same home in its client's book, if they still have it there. */
export function findHolding(store: Store, seat: Pick<Seat, "account_id">, terms: HoldingTerms): Holding | undefined {
  const key = homeKey(terms);
  return heldBy(store, seat).find((each) => homeKey(each) === key);
}

/** Enters a property into its client's book; one that they still have there stays as it is. */
export const enterHolding = (...[store, seat, terms, more]: Parameters<typeof createHolding>): Holding =>
  findHolding(store, seat, terms) ?? createHolding(store, seat, terms, more);

export function createHolding(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  terms: HoldingTerms,
  more: Partial<Pick<ManagedProperty, "lease_info" | "room_id">> = {},
): Holding {
  const { category, occupancy_status = "vacant" } = terms;
  const isHome = category === "completed";
  const registered = terms.current_valuation_aed ?? askRegister(terms);
  const current_valuation_aed = typeof registered === "string" ? null : registered;
  return managedProperties.create(store, {
    ...terms,
    occupancy_status: isHome ? (more.lease_info ? "tenanted" : occupancy_status) : undefined,
    current_valuation_aed,
    valuation_date: current_valuation_aed === null ? "" : today(),
    milestones: [],
    cashflows: [],
    ...more,
    account_id,
  });
}
