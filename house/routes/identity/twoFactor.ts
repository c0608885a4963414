import { asRecord, asText } from "../../../src/session/replyFields";
import { Refusal } from "../../refusal";
import { type Routes, requireMember } from "../../sessions";
import { spendToken } from "../../tokens";
import {
  acceptSecondFactor,
  addAuthenticator,
  backupCodesLeft,
  confirmAuthenticator,
  hasTwoFactor,
  removeAuthenticator,
} from "./authenticator";
import { enterHouse, pendingEntry } from "./deskEntry";
import { logSecurity } from "./securityLog";

const WRONG_CODE = "That code is wrong or was already used. Please enter the next one.";

export const twoFactorRoutes: Routes = (app, house) => {
  const { store } = house;

  app.post("/auth/mfa/verify", async (request) => {
    const body = asRecord(request.body);
    const ticket = asText(body.mfa_challenge_id);
    const { member, method, wish } = pendingEntry(store, "two-factor", ticket);
    if (!(await acceptSecondFactor(store, member.id, asText(body.code)))) {
      logSecurity(store, request, {
        member,
        event_kind: "Wrong two-factor code",
        risk_level: "high",
        auth_method: method,
      });
      throw new Refusal(400, WRONG_CODE);
    }
    if (!spendToken(store, "two-factor", ticket)) throw new Refusal(400, "That sign-in is already complete.");
    return enterHouse(store, request, member, { method: `${method} and two-factor`, wish }, { secondFactor: true });
  });

  app.get("/auth/mfa/status", (request) => {
    const { member } = requireMember(house, request);
    const on = hasTwoFactor(store, member.id);
    return { mfa_enabled: on, totp_verified: on, recovery_codes_remaining: backupCodesLeft(store, member.id) };
  });

  app.post("/auth/mfa/totp/enroll", (request) => {
    const { member } = requireMember(house, request);
    if (hasTwoFactor(store, member.id)) throw new Refusal(400, "Two-factor is already on. Switch it off first.");
    const label = asText(asRecord(request.body).label);
    const { id, secret } = addAuthenticator(store, member.id, { label: label || undefined });
    return { factor_id: id, secret };
  });

  app.post("/auth/mfa/totp/confirm", async (request) => {
    const signedIn = requireMember(house, request);
    const { member } = signedIn;
    const body = asRecord(request.body);
    const codes = await confirmAuthenticator(store, member.id, asText(body.factor_id), asText(body.code).trim());
    if (!codes)
      throw new Refusal(400, "That code is wrong. Please check the time on your device and try the next one.");
    logSecurity(store, request, { ...signedIn, event_kind: "Two-factor switched on" });
    return { backup_codes: codes };
  });

  app.post("/auth/mfa/disable", async (request) => {
    const signedIn = requireMember(house, request);
    const { member } = signedIn;
    if (!hasTwoFactor(store, member.id)) throw new Refusal(400, "Two-factor is already off.");
    if (!(await acceptSecondFactor(store, member.id, asText(asRecord(request.body).code)))) {
      throw new Refusal(400, WRONG_CODE);
    }
    removeAuthenticator(store, member.id);
    logSecurity(store, request, { ...signedIn, event_kind: "Two-factor switched off", risk_level: "high" });
    return {};
  });
};
