import { isHouseRole } from "../../../session/houseRoles";

const CLIENT_BOOKS = ["agent.clients.open", "broker.clients.open", "house.clients.open"];

const unique = (ids: string[]) => [...new Set(ids)];

/** The client books, the seat's own one first. */
export function clientBookCapabilityIds(role: string): string[] {
  const seat = role.toLowerCase();
  if (seat === "agent") return ["agent.clients.open", "house.clients.open", "broker.clients.open"];
  if (seat === "broker") return ["broker.clients.open", "agent.clients.open", "house.clients.open"];
  return unique([...(isHouseRole(seat) ? ["house.clients.open"] : []), ...CLIENT_BOOKS]);
}

const listingsOf = (...seats: string[]) =>
  ["zorv_listings", "zqlistings"].flatMap((panel) => seats.map((seat) => `${seat}.${panel}.open`));

/** The House's listings as the seats open them, and what stands in for them. */
export const LISTINGS_CAPABILITY_IDS = [
  ...listingsOf("agent", "partner", "client", "capital", "house"),
  "agent.stock.open",
  "house.book.open",
];

const LISTINGS_SEATS = new Map([
  ["agent", "agent"],
  ["broker", "partner"],
  ["developer", "partner"],
  ["partner", "partner"],
  ["client", "client"],
  ["investor", "capital"],
  ["capital", "capital"],
]);

/** The House's listings, the seat's own ones first. Without a role it is the House. */
export function listingsCapabilityIds(role: string, preferHouseBook = false): string[] {
  const isHouse = !role || isHouseRole(role);
  const seat = isHouse ? "house" : LISTINGS_SEATS.get(role.toLowerCase());
  return unique([
    ...(preferHouseBook && isHouse ? ["house.book.open"] : []),
    ...(seat ? listingsOf(seat) : []),
    ...LISTINGS_CAPABILITY_IDS,
  ]);
}

/** What a listing filter narrows. */
export const LISTING_FILTER_CAPABILITY_IDS = [
  "partner.inventory.open",
  "agent.stock.open",
  "partner.zorv_listings.open",
  "client.zorv_listings.open",
  "capital.zorv_listings.open",
  "house.book.open",
  "agent.listings.open",
];

/** The House's people who research rather than buy; the model answers what the others' words would open. */
export const isResearchingRole = (role: string) => ["staff", "mlro", "admin"].includes(role.toLowerCase());
