import { useEffect } from "react";
import { takeFromAddress } from "../takeFromAddress";

/** Opens the listing that a shared link to the terminal names. */
export function useLinkedListing(open: (ref: string) => void): void {
  useEffect(() => {
    const ref = takeFromAddress("listing_id");
    if (ref) open(ref);
  }, [open]);
}
