/*
 * Opens a session from an access code, tells a signed-in seat about itself, ends a session, and
 * mails replacement links for lost codes. A code leads to a seat and the seat to its member;
 * openSession turns both into the reply. The recovery route opens no session and words its reply
 * alike for known and unknown addresses.
 */
import { asText } from "../../../src/session/requests/replyFields";
import {
  allowsPrivate,
  findMember,
  findMemberByEmail,
  findSeatByCode,
  firstClientSeat,
  portalOf,
  seatsOf,
} from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { endSession, findSignedIn, isAccessGateOff } from "../../sessions";
import { mailRevealLink } from "../membershipLinks";
import { countAttempt } from "./attempts";
import { openSession } from "./signInSteps";

/** Access codes, and the session they open. */
export const sessionRoutes: Routes = ({ newcomers, anyone }, house) => {
  const { store } = house;

  anyone.post("/auth/login", ({ given, request }) => {
    const code = asText(given.code);
    const gateOff = isAccessGateOff(store);
    // A code that fits still opens its own seat when the gate is off; the first client seat stands
    // in only for one that doesn't.
    const seat = findSeatByCode(store, code) ?? (gateOff ? firstClientSeat(store) : undefined);
    const member = seat && findMember(store, seat.member_id);
    if (!member) throw new Refusal(401, "That code is not recognised.");
    const reply = openSession(store, request, { seat, member, method: "Access code" });
    return gateOff ? { ...reply, gate: "disabled" } : reply;
  });

  newcomers.get("/auth/me", ({ seat, member }) => ({
    role: seat.role,
    ref: seat.ref,
    name: member.name,
    org: seat.org_id ? { allow_private: allowsPrivate(store, seat.org_id) } : undefined,
    // Only members who buy for themselves ask the local House about its homes.
    partner_buyer_paths_closed: portalOf(seat) === "broker",
    platform_terms: { required: house.termsRequired(seat.account_id) },
  }));

  // A closing page signs out too, perhaps from a session that has ended already: there is nothing to refuse.
  anyone.post("/auth/logout", ({ request }) => {
    const signedIn = findSignedIn(store, request);
    if (signedIn) endSession(store, signedIn.session.id);
    return {};
  });

  anyone.post("/auth/recover", ({ given }) => {
    const email = asText(given.email).trim().toLowerCase();
    if (!/^\S+@\S+$/.test(email)) throw new Refusal(400, "Please enter a valid email address.");
    // Counted before the look-up, so an unknown address reaches the limit just as a member's does.
    countAttempt(store, `lost code ${email}`, 429, "Too many recovery requests. Please wait 15 minutes.");
    const member = findMemberByEmail(store, email);
    // One link for each seat, as an access code belongs to a seat and not to a member.
    for (const seat of member ? seatsOf(store, member.id) : []) mailRevealLink(store, seat, "recover");
    return {
      message: "If an active account is registered to that email address, a one-time recovery link has been sent.",
    };
  });
};
