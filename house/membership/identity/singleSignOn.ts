/*
 * Hands a signed-in member over to another of their desks by a code that works once, for two
 * minutes. The authorize route picks the seat and stores its account id with the caller's
 * challenge. The exchange route spends that code, checks the verifier against the stored challenge
 * and opens the session at the seat.
 */
import { createHash } from "node:crypto";
import { asText } from "../../../src/session/requests/replyFields";
import { findMember, findSeat, portalOf, seatsOf } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { makeToken, spendToken } from "../../tokens";
import { openSession, readSignInWish } from "./signInSteps";

const HAND_OVER = "single sign-on";

/** Carries a signed-in member to another of their desks (PKCE, RFC 7636). */
export const singleSignOnRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  members.post("/auth/sso/authorize", ({ member, given }) => {
    const challenge = asText(given.code_challenge);
    // A SHA-256 digest has 32 bytes, which base64url without padding writes in 43 characters.
    if (given.code_challenge_method !== "S256" || !/^[\w-]{43}$/.test(challenge)) {
      throw new Refusal(400, "This hand-over needs a code challenge of the kind S256.");
    }
    const accountId = asText(given.target_account_id);
    // Without an account id, the first seat in the wanted portal is taken.
    const seat = seatsOf(store, member.id).find(
      (each) => portalOf(each) === given.target_portal && (!accountId || each.account_id === accountId),
    );
    if (!seat) throw new Refusal(403, "You have no such desk. Please choose one of yours.");
    return { sso_code: makeToken(store, HAND_OVER, { subject: seat.account_id, data: { challenge }, minutes: 2 }) };
  });

  anyone.post("/auth/sso/exchange", ({ given, request }) => {
    // Spending comes before the checks, so a wrong verifier or portal uses up the code too.
    const facts = spendToken<{ challenge: string }>(store, HAND_OVER, asText(given.sso_code));
    const seat = facts && findSeat(store, facts.subject);
    const member = seat && findMember(store, seat.member_id);
    const digest = createHash("sha256").update(asText(given.code_verifier)).digest("base64url");
    // `!member` also covers a missing token or seat, so it has to stand first.
    if (!member || digest !== facts.data.challenge || portalOf(seat) !== given.target_portal) {
      throw new Refusal(400, "That hand-over has expired or was already used. Please open the desk again.");
    }
    return openSession(store, request, { seat, member, method: "Single sign-on", wish: readSignInWish(given) });
  });
};
