import { asRecord, asText } from "../../../src/session/replyFields";
import { findMember, findMemberByEmail, findSeat, seatsOf } from "../../accounts";
import { Refusal } from "../../refusal";
import { endSessionsOf, type Routes, requireMember } from "../../sessions";
import { forgetAttempts } from "./attempts";
import { hasTwoFactor } from "./authenticator";
import { chosenSeat, enterHouse, readEntryWish, seatChoice } from "./deskEntry";
import { checkProof, mailProof } from "./mailedProof";
import { checkNewPassword, passwordAttempts, setPassword } from "./passwords";
import { logSecurity } from "./securityLog";

const staffRoles = ["staff", "mlro", "admin"];

export const recoveryRoutes: Routes = (app, house) => {
  const { store } = house;

  app.post("/auth/recovery/start", (request) => {
    const email = asText(asRecord(request.body).email);
    if (!email.includes("@")) throw new Refusal(400, "Please enter your e-mail address.");
    const member = findMemberByEmail(store, email);
    if (member) mailProof(store, member, "recovery");
    return {};
  });

  app.post("/auth/recovery/complete", async (request) => {
    const body = asRecord(request.body);
    const wish = readEntryWish(body);
    const password = asText(body.new_password);
    const { member, spend } = checkProof(store, "recovery", {
      token: asText(body.reset_token),
      email: asText(body.email),
      code: asText(body.recovery_code),
    });
    if (password) checkNewPassword(password);
    const wantsSession = body.issue_session === true;
    // The proof comes again with the chosen desk, so it must still work then.
    if (wantsSession && !hasTwoFactor(store, member.id)) {
      const seats = seatsOf(store, member.id);
      if (!chosenSeat(seats, wish)) return { requires_seat_choice: true, seats: seats.map(seatChoice) };
    }
    spend();
    if (password) await setPassword(store, member.id, password);
    forgetAttempts(store, passwordAttempts(member.email));
    endSessionsOf(store, member.id);
    logSecurity(store, request, {
      member,
      event_kind: "Sign-in recovered",
      risk_level: "high",
      auth_method: "Recovery",
    });
    return wantsSession ? enterHouse(store, request, member, { method: "Recovery", wish }) : {};
  });

  app.post("/auth/recovery/admin-assist", (request) => {
    const { seat: own } = requireMember(house, request);
    if (!staffRoles.includes(own.role)) throw new Refusal(403, "Only House staff can start a recovery for a member.");
    const seat = findSeat(store, asText(asRecord(request.body).account_id));
    const member = seat && findMember(store, seat.member_id);
    if (!member) throw new Refusal(404, "There is no such seat.");
    mailProof(store, member, "recovery");
    return {};
  });
};
