/*
 * Fills the first client's list with invitations that look as if they had been sent over the past
 * weeks. Each draft is paired by position with a private home, created in the usual way and then
 * overwritten with its past dates and final status. The drafts run from oldest to newest, so the
 * numbers rise with time and a list with the newest first comes out right.
 */
import { findSeatByCode } from "../accounts";
import { privateListings } from "../homes/openingListings";
import { createRoom } from "../rooms/rooms";
import { isoIn, type Store } from "../store";
import { A_DAY, createInvitation, INTEREST, type Invitation, invitations, type Offered } from "./invitations";

/**
 * `kinds` are the events after "created", in order, and the last of them becomes the status.
 * `saved` is either true or left out.
 */
type Draft = [daysAgo: number, kinds: readonly Invitation["status"][], offered: Offered, saved?: true];

const opened = ["sent", "viewed"] as const;

/** One for each of the first private homes, the oldest first. */
const drafts: readonly Draft[] = [
  [
    38,
    [...opened, "revoked"],
    {
      match_reasons: ["A house on the beach, as you asked in the spring"],
      key_risks: ["The seller has yet to move out"],
    },
  ],
  [
    31,
    [...opened, "expired"],
    { match_reasons: ["Five bedrooms on the fairway"], key_risks: ["The roof is fifteen years old"] },
  ],
  [
    24,
    [...opened, "passed"],
    { match_reasons: ["The highest floor by the creek"], key_risks: ["Handover may move by a season"] },
  ],
  [
    17,
    [...opened, "interested"],
    {
      match_reasons: ["A second home by the sea, in Abu Dhabi", "Sold with its staff house"],
      key_risks: ["The beach is shared with four neighbours"],
      projected_yield: 4.1,
    },
    true,
  ],
  [
    11,
    [...opened, "stale"],
    {
      match_reasons: ["Terrace over the fountains"],
      key_risks: ["The price is being talked over with the seller"],
    },
  ],
  [
    8,
    [...opened, "information_requested"],
    {
      match_reasons: ["On the lake, three minutes from your own house", "Room for the whole family"],
      key_risks: ["The pool needs new tiles", "Two bidders are known to the desk"],
    },
  ],
  [
    5,
    opened,
    {
      match_reasons: ["Penthouse with a sea view below AED 16 million", "Completes within eighteen months"],
      key_risks: ["Paid for while it is built", "The service charge isn’t set yet"],
      projected_yield: 5.4,
    },
    true,
  ],
  [
    2,
    ["sent"],
    {
      match_reasons: ["Three bedrooms on the Palm with the beach at the door", "The owner sells to members alone"],
      key_risks: ["Let until the end of March"],
      projected_yield: 6.5,
    },
  ],
  [
    1,
    ["sent"],
    {
      match_reasons: ["A house for the horses that you spoke of"],
      key_risks: ["The stables have no permit of their own"],
    },
  ],
];

/** What the private desk has offered the first client so far: an invitation for every way in which one can stand. */
export function seedInvitations(store: Store): void {
  // Without this seat there is nobody to offer anything to, and nothing is written.
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  for (const [index, [daysAgo, kinds, offered, saved = false]] of drafts.entries()) {
    const home = privateListings()[index];
    // With fewer private homes than drafts, the remaining drafts are skipped.
    if (!home) return;
    const { id, ref } = createInvitation(store, layla, home, offered);
    // The last kind: sent, viewed, passed gives "passed".
    const [status = "sent"] = kinds.slice(-1);
    // Written with `change` because `moveInvitation` would stamp the events with the present time.
    // A draft of 31 days ago expires at 21 - 31, ten days in the past, while one of 8 days ago has
    // 13 days left and so doesn't lapse when first listed. Events lie a day apart: for 5 days ago,
    // created falls 6 days back, sent 5 and viewed 4. Members that are undefined drop out of the
    // stored JSON.
    invitations.change(store, id, {
      status,
      saved,
      expiry: isoIn((21 - daysAgo) * A_DAY),
      word: status === "information_requested" ? "Who are the neighbours?" : undefined,
      room_id: status === "interested" ? createRoom(store, layla, ref, INTEREST).id : undefined,
      events: (["created", ...kinds] as const).map((kind, at) => ({ ts: isoIn((at - 1 - daysAgo) * A_DAY), kind })),
    });
  }
}
