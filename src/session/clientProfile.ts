import { asList, asText } from "./requests/replyFields";
import { asCount, asTrue, maybeId, maybeText, record } from "./requests/replyRecords";
import type { MemberProfile } from "./sessionStore";

/** How the client stands with the House, and what they prefer. */
export const readClientStanding = record({
  on_file: asTrue,
  tier: maybeId,
  /** "VERIFIED"; anything else is in review. */
  kyc: maybeText,
  /** Whole AED. */
  ceiling: asCount,
  market: maybeText,
  /** A market that the House keeps in words of its own. */
  market_on_file: maybeText,
  autonomy: maybeText,
  channels: (value) => asList(value).map(asText).filter(Boolean),
});
export type ClientStanding = ReturnType<typeof readClientStanding>;

export interface ClientProfile {
  id: string;
  name: string;
  tier: string | null;
  kyc: string | null;
  ceiling: number;
  standingState: "on_file" | "loading" | "error" | "none";
}

/** The client as views show them. Tier, verification and ceiling are the House's word alone. */
export function clientProfile(
  clientId: string,
  member: MemberProfile | null,
  standing: ClientStanding | { error: string } | undefined,
): ClientProfile {
  const profile = { id: clientId, name: member?.name || "Client" };
  if (standing && "on_file" in standing && standing.on_file) {
    const { tier = null, kyc = null, ceiling } = standing;
    return { ...profile, tier, kyc, ceiling, standingState: "on_file" };
  }
  const standingState = !standing ? "loading" : "error" in standing ? "error" : "none";
  return { ...profile, tier: null, kyc: null, ceiling: 0, standingState };
}
