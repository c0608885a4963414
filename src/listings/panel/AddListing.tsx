import { raise } from "../../shell/houseEvents";
import { PortalButton } from "../../ui/primitives/PortalButton";

/** Leads to where agents and developers enter homes of their own; nobody else does. */
export function AddListing({ role }: { role: string }) {
  if (role !== "agent" && role !== "developer") return null;
  const add = () =>
    role === "agent"
      ? raise("zq:open-panel", { id: "listings", title: "My Listings", openNewListing: true })
      : raise("zq:open-dev-listing-modal", { mode: "listing" });
  return (
    <PortalButton small primary onClick={add}>
      + Add Listing
    </PortalButton>
  );
}
