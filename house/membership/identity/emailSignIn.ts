/*
 * Signs a member in with a mailed code or link. The start route mails the proof and the verify
 * route checks it and hands over to continueSignIn. Verify also takes a desk ticket in place of
 * the proof, for a sign-in that still waited for the choice of a desk.
 */
import { asText } from "../../../src/session/requests/replyFields";
import { findMemberByEmail } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { spendToken } from "../../tokens";
import { forgetAttempts } from "./attempts";
import { checkProof, mailProof } from "./mailedProof";
import { EMAIL_CODE_TICKET, passwordAttempts } from "./passwords";
import { continueSignIn, pendingSignIn, readSignInWish } from "./signInSteps";

export const emailSignInRoutes: Routes = ({ anyone }, { store }) => {
  anyone.post("/auth/email/start", ({ given }) => {
    const email = asText(given.email);
    if (!email.includes("@")) throw new Refusal(400, "Please enter your e-mail address.");
    const member = findMemberByEmail(store, email);
    // An unknown address gets the same empty reply as a known one, so the reply does not tell who
    // is a member.
    if (!member) return {};
    const ticket = spendToken(store, EMAIL_CODE_TICKET, asText(given.email_code_ticket));
    // The ticket changes the method when it belongs to this very member. Without one, or with
    // another member's, the mail counts as an e-mail sign-in.
    mailProof(store, member, "sign-in", {
      method: ticket?.subject === member.id ? "Password and e-mail" : "E-mail",
      portalHint: asText(given.portal_hint),
    });
    return {};
  });

  anyone.post("/auth/email/verify", ({ given, request }) => {
    const wish = readSignInWish(given);
    const deskTicket = asText(given.seat_selector_token);
    if (deskTicket) {
      const { member, method } = pendingSignIn(store, "desk choice", deskTicket);
      if (!wish.accountId) throw new Refusal(400, "Please choose a desk.");
      const reply = continueSignIn(store, request, member, { method, wish }, { secondFactor: true });
      // Spent after continueSignIn has returned, so a refusal, such as for a missing desk, leaves
      // the ticket usable for another try.
      spendToken(store, "desk choice", deskTicket);
      return reply;
    }
    const proven = checkProof(store, "sign-in", {
      token: asText(given.magic_token),
      email: asText(given.email),
      code: asText(given.otp),
    });
    // Here the proof is used up before the sign-in goes on, so it cannot serve twice even if the
    // next step refuses.
    proven.spend();
    // Whoever has proven the address starts afresh with their password attempts.
    forgetAttempts(store, passwordAttempts(proven.member.email));
    return continueSignIn(store, request, proven.member, { method: proven.method, wish });
  });
};
