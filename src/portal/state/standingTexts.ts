/*
 * Puts a client's standing into words, once as a phrase for the concierge and once as a header
 * badge, both from `standingState`, `tier` and `kyc`.
 */
import type { ClientProfile } from "../../session/clientProfile";

/**
 * Any other value, a missing one included, reads as still in review.
 */
const isVerified = ({ kyc }: ClientProfile) => kyc === "VERIFIED";

/** How the client stands with the House, as the concierge is told. */
export function standingPhrase(client: ClientProfile): string {
  const { standingState, tier } = client;
  if (standingState === "on_file" && tier) {
    return isVerified(client) ? `verified Tier ${tier}` : `Tier ${tier}, verification in review`;
  }
  return standingState === "none"
    ? "standing not on file with the House"
    : "standing not confirmed right now — do not state their tier or verification";
}

/** The same in the header. */
export function standingBadgeLabel(client: ClientProfile): string {
  const { standingState, tier } = client;
  if (standingState === "loading") return "STANDING …";
  if (standingState === "error") return "STANDING UNAVAILABLE";
  // Stands after the loading and error checks, because a client without a tier would otherwise be
  // shown as not on file in those states too.
  if (standingState === "none" || !tier) return "STANDING NOT ON FILE";
  return `TIER ${tier} · ${isVerified(client) ? "VERIFIED" : "IN REVIEW"}`;
}
