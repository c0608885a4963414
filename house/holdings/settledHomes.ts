import { toHouseTime } from "../../src/ui/formats/houseTime";
import { listingBehind } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { sellerOf } from "../mandates/disposals";
import { agreedOffer } from "../requests/offers";
import type { Room } from "../rooms/rooms";
import type { Store } from "../store";
import { enterHolding, heldBy } from "./book";
import { readHolding } from "./holdingTerms";
import { type ManagedProperty, managedProperties } from "./managedProperties";
import { isSaleOf } from "./sale";

type Holding = Kept<ManagedProperty>;

const takenInFrom = (store: Store, room: Kept<Room>) =>
  managedProperties.of(store, room).find(({ room_id }) => room_id === room.id);

/** Enters the home that a client has bought in a room; once only, also where they entered it by hand before. */
export function takeInRoom(store: Store, room: Kept<Room>): Holding {
  const known = takenInFrom(store, room);
  if (known) return known;
  const home = listingBehind(store, room.ref);
  const isPlot = home.asset_class === "land";
  const terms = readHolding({
    title: [home.building, home.unit_no].filter(Boolean).join(" "),
    project_name: home.building,
    area: home.community,
    unit_number: home.unit_no,
    category: isPlot ? "land" : home.tenure === "offplan" ? "off_plan" : "completed",
    size_sqft: home.size_sqft,
    bedrooms: home.beds,
    acquisition_price_aed: agreedOffer(store, room)?.price_aed ?? home.price,
    acquisition_date: toHouseTime(room.updated).dateKey,
    anticipated_handover_date: home.handover,
  });
  const entered = enterHolding(store, room, terms, { room_id: room.id });
  return entered.room_id === room.id ? entered : managedProperties.change(store, entered.id, { room_id: room.id });
}

/** A completed purchase stands in its buyer's book, with its lease, and no longer in that of the member who sold. */
export function changeHands(store: Store, room: Kept<Room>): void {
  const sale = sellerOf(store, room.ref);
  const sold = sale && heldBy(store, sale).find((property) => isSaleOf(property, sale));
  if (sold) managedProperties.change(store, sold.id, { archived: true });
  const bought = takeInRoom(store, room);
  if (!sold?.lease_info || bought.lease_info) return;
  const { lease_info, running_lease, occupancy_status } = sold;
  managedProperties.change(store, bought.id, { lease_info, running_lease, occupancy_status });
}

/** A purchase that has come to nothing leaves nothing in the book that counts. */
export function giveUpHome(store: Store, room: Kept<Room>): void {
  const taken = takenInFrom(store, room);
  if (taken) managedProperties.change(store, taken.id, { archived: true });
}
