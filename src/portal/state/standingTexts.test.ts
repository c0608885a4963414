/*
 * Runs the phrase told to the concierge and the header's badge over the same standings, so that
 * both wordings are checked side by side, including a failed answer and one still awaited.
 */
import { expect, test } from "vitest";
import { type ClientStanding, clientProfile } from "../../session/clientProfile";
import { standingBadgeLabel, standingPhrase } from "./standingTexts";

const standing = (given: Partial<ClientStanding>): ClientStanding => ({
  on_file: true,
  ceiling: 0,
  channels: [],
  ...given,
});
const unconfirmed = "standing not confirmed right now — do not state their tier or verification";

// The third row is on file but has no tier: the phrase then calls the standing unconfirmed, while
// the badge says it isn't on file.
test.each([
  [standing({ tier: "II", kyc: "VERIFIED" }), "verified Tier II", "TIER II · VERIFIED"],
  [standing({ tier: "II", kyc: "PENDING" }), "Tier II, verification in review", "TIER II · IN REVIEW"],
  [standing({ kyc: "VERIFIED" }), unconfirmed, "STANDING NOT ON FILE"],
  [standing({ on_file: false, tier: "II" }), "standing not on file with the House", "STANDING NOT ON FILE"],
  [{ error: "HTTP 503" }, unconfirmed, "STANDING UNAVAILABLE"],
  [undefined, unconfirmed, "STANDING …"],
])("a standing of %j is told as “%s” and shown as “%s”", (given, phrase, badge) => {
  const client = clientProfile("CL-1", null, given);
  expect([standingPhrase(client), standingBadgeLabel(client)]).toEqual([phrase, badge]);
});
