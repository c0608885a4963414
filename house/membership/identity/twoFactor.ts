/*
 * Finishes sign-ins that wait for a two-factor code, and lets members see, set up, confirm and
 * switch off their authenticator. A waiting sign-in arrives as a ticket that `continueSignIn`
 * handed out; verifying the code spends the ticket and goes back into `continueSignIn` for the
 * choice of a desk. Setting up takes two calls: enrolling returns the secret, and confirming with
 * a first code returns the backup codes.
 */
import { asText } from "../../../src/session/requests/replyFields";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { spendToken } from "../../tokens";
import {
  acceptSecondFactor,
  addAuthenticator,
  backupCodesLeft,
  confirmAuthenticator,
  hasTwoFactor,
  removeAuthenticator,
} from "./authenticator";
import { logSecurity } from "./securityLog";
import { continueSignIn, pendingSignIn } from "./signInSteps";

const WRONG_CODE = "That code is wrong or was already used. Please enter the next one.";

export const twoFactorRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  anyone.post("/auth/mfa/verify", async ({ given, request }) => {
    const ticket = asText(given.mfa_challenge_id);
    const { member, method, wish } = pendingSignIn(store, "two-factor", ticket);
    // The ticket is still unspent here, so a mistyped code can be followed by another try with the
    // same ticket.
    if (!(await acceptSecondFactor(store, member.id, asText(given.code)))) {
      logSecurity(store, {
        request,
        member,
        event_kind: "Wrong two-factor code",
        risk_level: "high",
        auth_method: method,
      });
      throw new Refusal(400, WRONG_CODE);
    }
    // Two requests may both get past the awaited check above; the one that spends the ticket goes
    // on, and the other is refused.
    if (!spendToken(store, "two-factor", ticket)) throw new Refusal(400, "That sign-in is already complete.");
    // Without `secondFactor` the member would be asked for a code again and get a new ticket.
    return continueSignIn(store, request, member, { method: `${method} and two-factor`, wish }, { secondFactor: true });
  });

  members.get("/auth/mfa/status", ({ member }) => {
    const on = hasTwoFactor(store, member.id);
    return { mfa_enabled: on, totp_verified: on, recovery_codes_remaining: backupCodesLeft(store, member.id) };
  });

  members.post("/auth/mfa/totp/enroll", ({ member, given }) => {
    if (hasTwoFactor(store, member.id)) throw new Refusal(400, "Two-factor is already on. Switch it off first.");
    const label = asText(given.label);
    // An empty label is passed on as undefined, so it counts as not given.
    const { id, secret } = addAuthenticator(store, member.id, { label: label || undefined });
    return { factor_id: id, secret };
  });

  members.post("/auth/mfa/totp/confirm", async (asked) => {
    const { member, given } = asked;
    const codes = await confirmAuthenticator(store, member.id, asText(given.factor_id), asText(given.code).trim());
    if (!codes)
      throw new Refusal(400, "That code is wrong. Please check the time on your device and try the next one.");
    logSecurity(store, { ...asked, event_kind: "Two-factor switched on" });
    return { backup_codes: codes };
  });

  members.post("/auth/mfa/disable", async (asked) => {
    const { member, given } = asked;
    if (!hasTwoFactor(store, member.id)) throw new Refusal(400, "Two-factor is already off.");
    // A session alone isn't enough to switch two-factor off; it takes a current code as well.
    if (!(await acceptSecondFactor(store, member.id, asText(given.code)))) {
      throw new Refusal(400, WRONG_CODE);
    }
    removeAuthenticator(store, member.id);
    logSecurity(store, { ...asked, event_kind: "Two-factor switched off", risk_level: "high" });
    return {};
  });
};
