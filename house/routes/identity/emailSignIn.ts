import { asRecord, asText } from "../../../src/session/replyFields";
import { findMemberByEmail } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../sessions";
import { spendToken } from "../../tokens";
import { forgetAttempts } from "./attempts";
import { enterHouse, pendingEntry, readEntryWish } from "./deskEntry";
import { checkProof, mailProof } from "./mailedProof";
import { EMAIL_CODE_TICKET, passwordAttempts } from "./passwords";

export const emailSignInRoutes: Routes = (app, { store }) => {
  app.post("/auth/email/start", (request) => {
    const body = asRecord(request.body);
    const email = asText(body.email);
    if (!email.includes("@")) throw new Refusal(400, "Please enter your e-mail address.");
    const member = findMemberByEmail(store, email);
    if (!member) return {};
    const ticket = spendToken(store, EMAIL_CODE_TICKET, asText(body.email_code_ticket));
    mailProof(store, member, "sign-in", {
      method: ticket?.subject === member.id ? "Password and e-mail" : "E-mail",
      portalHint: asText(body.portal_hint),
    });
    return {};
  });

  app.post("/auth/email/verify", (request) => {
    const body = asRecord(request.body);
    const wish = readEntryWish(body);
    const deskTicket = asText(body.seat_selector_token);
    if (deskTicket) {
      const { member, method } = pendingEntry(store, "desk choice", deskTicket);
      if (!wish.accountId) throw new Refusal(400, "Please choose a desk.");
      const reply = enterHouse(store, request, member, { method, wish }, { secondFactor: true });
      spendToken(store, "desk choice", deskTicket);
      return reply;
    }
    const proven = checkProof(store, "sign-in", {
      token: asText(body.magic_token),
      email: asText(body.email),
      code: asText(body.otp),
    });
    proven.spend();
    forgetAttempts(store, passwordAttempts(proven.member.email));
    return enterHouse(store, request, proven.member, { method: proven.method, wish });
  });
};
