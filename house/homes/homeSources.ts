import { chance, pick } from "../chance";
import type { Listing } from "./openingListings";

const others = [
  { org_kind: "brokerage", org_name: "Saffron Gate Realty", source_seat: "BR-2001", channel: "broker" },
  { seller_name: "Karim Mansour", channel: "client_disposal" },
  { seller_name: "Elena Marchetti", channel: "investor_disposal" },
  { is_zorv_qent_owned: true, channel: "desk" },
] as const;

/** Who brought a home to the House, and whose it is. It reaches none but the House's own people. */
export function sourceOf({ ref, tenure, project }: Listing) {
  const developer = { org_kind: "developer", org_name: `${project} Developments`, channel: "partner_portal" };
  const source = tenure === "offplan" ? developer : pick(others, chance(`source ${ref}`));
  return { ...source, source, withheld: null };
}
