/*
 * Lets a client list, open, shortlist and answer the invitations of their own seat. Opening and
 * answering first run `invitationsOf`, which expires what is past its time, then fetch the record
 * for the seat and move it on. The desk's moves work on the same records, so both sides must agree
 * on what each status allows.
 */
import { asText } from "../../src/session/requests/replyFields";
import type { Kept } from "../jsonRecords";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import { createRoom, findOpenRoom } from "../rooms/rooms";
import type { Routes } from "../routes";
import { INTEREST, type Invitation, invitations, invitationsOf, moveInvitation, pending } from "./invitations";

/**
 * Takes out four members and passes on the rest, so a member added to Invitation reaches the
 * client unless it is named here.
 */
const shown = ({
  account_id: _account,
  created_at: _created,
  ref: _ref,
  word: _word,
  ...invitation
}: Kept<Invitation>) => invitation;

/** What the private desk offers a client alone, and how they answer. */
export const invitationRoutes: Routes = ({ members }, { store }) => {
  members.get("/client/invitations/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return invitationsOf(store, seat).map(shown);
  });

  members.get("/client/invitation/:id", ({ seat, id }) => {
    // Called for its effect: an invitation past its expiry is written as expired before it is
    // fetched. Without this, a late first reading would mark it viewed.
    invitationsOf(store, seat);
    const invitation = invitations.require(store, id, seat);
    if (invitation.status !== "sent") return shown(invitation);
    return shown(moveInvitation(store, invitation, "viewed", { status: "viewed" }));
  });

  members.post("/client/invitation/:id/shortlist", ({ seat, id, given }) => {
    if (typeof given.saved !== "boolean") throw new Refusal(422, "Say whether it is on the shortlist.");
    // `change` doesn't check the seat, so `require` has to come first.
    const { saved } = invitations.change(store, invitations.require(store, id, seat).id, { saved: given.saved });
    return { saved };
  });

  members.post("/client/invitation/:id/respond", ({ seat, id, given }) => {
    invitationsOf(store, seat);
    const invitation = invitations.require(store, id, seat);
    const word = asText(given.note).trim();
    // Checked before the action, so a settled invitation answers 409 whatever the body asks.
    if (!pending.includes(invitation.status)) {
      throw new Refusal(409, `This invitation takes no answer: ${standing[invitation.status] ?? "it is closed."}`);
    }
    switch (given.action) {
      case "interested": {
        if (given.confirm !== true) throw new Refusal(422, "Confirm that you are interested.");
        // The room comes first because its id goes into the record. An open room for the same home
        // is used again.
        const { id: room_id } =
          findOpenRoom(store, seat, invitation.ref) ?? createRoom(store, seat, invitation.ref, INTEREST);
        moveInvitation(store, invitation, "interested", { status: "interested", room_id });
        return { note: `Your interest is on record. Your transaction room is ${room_id}.` };
      }
      case "information_requested":
        if (!word) throw new Refusal(422, "Write what you would like to know.");
        moveInvitation(store, invitation, "information_requested", { status: "information_requested", word });
        return { note: "Your question is with the desk." };
      case "passed":
        // A pass needs no note, and an empty one replaces an earlier question in `word`.
        moveInvitation(store, invitation, "passed", { status: "passed", word });
        return {};
      default:
        throw new Refusal(422, "Answer with your interest, a question or a pass.");
    }
  });
};

/**
 * Covers the five statuses outside `pending`.
 */
const standing: Partial<Record<Invitation["status"], string>> = {
  stale: "the desk is refreshing it.",
  interested: "your interest is on record.",
  passed: "you have passed on it.",
  expired: "it has expired.",
  revoked: "the desk has withdrawn it.",
};
