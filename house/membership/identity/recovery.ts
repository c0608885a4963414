/*
 * Gets a member back in with a mailed proof, asked for by themselves or by staff on their behalf.
 * Completing checks the proof without using it up, settles what can still be refused or asked, and
 * then spends it. After that come the new password, if one is given, the end of the member's
 * sessions, and a new sign-in if wanted.
 */
import { asText } from "../../../src/session/requests/replyFields";
import { findMember, findMemberByEmail, findSeat, seatsOf } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { endSessionsOf } from "../../sessions";
import { forgetAttempts } from "./attempts";
import { hasTwoFactor } from "./authenticator";
import { checkProof, mailProof } from "./mailedProof";
import { checkNewPassword, passwordAttempts, setPassword } from "./passwords";
import { logSecurity } from "./securityLog";
import { chosenSeat, continueSignIn, readSignInWish, seatChoice } from "./signInSteps";

const staffRoles = ["staff", "mlro", "admin"];

export const recoveryRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  anyone.post("/auth/recovery/start", ({ given }) => {
    const email = asText(given.email);
    if (!email.includes("@")) throw new Refusal(400, "Please enter your e-mail address.");
    const member = findMemberByEmail(store, email);
    // An unknown address gets the same empty reply, so it doesn't tell who is a member.
    if (member) mailProof(store, member, "recovery");
    return {};
  });

  anyone.post("/auth/recovery/complete", async ({ given, request }) => {
    const wish = readSignInWish(given);
    const password = asText(given.new_password);
    const { member, spend } = checkProof(store, "recovery", {
      token: asText(given.reset_token),
      email: asText(given.email),
      code: asText(given.recovery_code),
    });
    if (password) checkNewPassword(password);
    // With two-factor on, the desk question is left until the code has been entered.
    const wantsSession = given.issue_session === true;
    // The proof comes again with the chosen desk, so it must still work then.
    if (wantsSession && !hasTwoFactor(store, member.id)) {
      const seats = seatsOf(store, member.id);
      if (!chosenSeat(seats, wish)) return { requires_seat_choice: true, seats: seats.map(seatChoice) };
    }
    // No await lies between the check and this, so two requests can't both use one proof while the
    // password is being hashed.
    spend();
    if (password) await setPassword(store, member.id, password);
    forgetAttempts(store, passwordAttempts(member.email));
    // Must come before continueSignIn, or the session opened there would end with the rest.
    endSessionsOf(store, member.id);
    logSecurity(store, {
      request,
      member,
      event_kind: "Sign-in recovered",
      risk_level: "high",
      auth_method: "Recovery",
    });
    return wantsSession ? continueSignIn(store, request, member, { method: "Recovery", wish }) : {};
  });

  members.post("/auth/recovery/admin-assist", ({ seat: own, given }) => {
    if (!staffRoles.includes(own.role)) throw new Refusal(403, "Only House staff can start a recovery for a member.");
    const seat = findSeat(store, asText(given.account_id));
    const member = seat && findMember(store, seat.member_id);
    if (!member) throw new Refusal(404, "There is no such seat.");
    // The proof goes to the member's mailbox; the reply to the staff member carries nothing of it.
    mailProof(store, member, "recovery");
    return {};
  });
};
