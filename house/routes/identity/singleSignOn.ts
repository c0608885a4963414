import { createHash } from "node:crypto";
import { asRecord, asText } from "../../../src/session/replyFields";
import { findMember, findSeat, portalOf, seatsOf } from "../../accounts";
import { Refusal } from "../../refusal";
import { type Routes, requireMember } from "../../sessions";
import { makeToken, spendToken } from "../../tokens";
import { openDesk, readEntryWish } from "./deskEntry";

const HAND_OVER = "single sign-on";

/** Carries a signed-in member to another of their desks (PKCE, RFC 7636). */
export const singleSignOnRoutes: Routes = (app, house) => {
  const { store } = house;

  app.post("/auth/sso/authorize", (request) => {
    const { member } = requireMember(house, request);
    const body = asRecord(request.body);
    const challenge = asText(body.code_challenge);
    if (body.code_challenge_method !== "S256" || !/^[\w-]{43}$/.test(challenge)) {
      throw new Refusal(400, "This hand-over needs a code challenge of the kind S256.");
    }
    const accountId = asText(body.target_account_id);
    const seat = seatsOf(store, member.id).find(
      (each) => portalOf(each) === body.target_portal && (!accountId || each.account_id === accountId),
    );
    if (!seat) throw new Refusal(403, "You have no such desk. Please choose one of yours.");
    return { sso_code: makeToken(store, HAND_OVER, { subject: seat.account_id, data: { challenge }, minutes: 2 }) };
  });

  app.post("/auth/sso/exchange", (request) => {
    const body = asRecord(request.body);
    const facts = spendToken<{ challenge: string }>(store, HAND_OVER, asText(body.sso_code));
    const seat = facts && findSeat(store, facts.subject);
    const member = seat && findMember(store, seat.member_id);
    const digest = createHash("sha256").update(asText(body.code_verifier)).digest("base64url");
    if (!member || digest !== facts.data.challenge || portalOf(seat) !== body.target_portal) {
      throw new Refusal(400, "That hand-over has expired or was already used. Please open the desk again.");
    }
    return openDesk(store, request, { seat, member, method: "Single sign-on", wish: readEntryWish(body) });
  });
};
