import { asList, asNumber, asText, type ReplyRecord } from "../requests/replyFields";
import { authRequest } from "./authRequest";
import {
  type DeviceSession,
  type MfaStatus,
  type PasskeyRecord,
  readDeviceSession,
  readMfaStatus,
  readPasskey,
  readSeatChoice,
  readSecurityEvent,
  readTotpEnrollment,
  type SeatChoice,
  type SecurityEvent,
  type TotpEnrollment,
} from "./identityRecords";

/** The path of one record; ids are outside input and must not reach beyond their place. */
const recordPath = (list: string, id: string, action = "") => `${list}/${encodeURIComponent(id)}${action}`;

export async function fetchPasskeys(apiBase: string, token: string): Promise<{ passkeys: PasskeyRecord[] }> {
  const reply = await authRequest(apiBase, "/auth/passkeys", { token });
  return { passkeys: asList(reply.passkeys).map(readPasskey) };
}

export function renamePasskeyApi(apiBase: string, token: string, id: string, label: string): Promise<ReplyRecord> {
  return authRequest(apiBase, recordPath("/auth/passkeys", id), { method: "PATCH", token, body: { label } });
}

export function revokePasskeyApi(apiBase: string, token: string, id: string): Promise<ReplyRecord> {
  return authRequest(apiBase, recordPath("/auth/passkeys", id), { method: "DELETE", token });
}

export interface PasswordChange {
  currentPassword?: string;
  newPassword: string;
  mfaCode?: string;
  revokeOtherSessions?: boolean;
}

export function setAccountPassword(apiBase: string, token: string, change: PasswordChange): Promise<ReplyRecord> {
  return authRequest(apiBase, "/auth/password/set", {
    method: "POST",
    token,
    body: {
      current_password: change.currentPassword || undefined,
      new_password: change.newPassword,
      mfa_code: change.mfaCode || undefined,
      revoke_other_sessions: change.revokeOtherSessions ?? true,
    },
  });
}

/** House staff start a recovery for a member who can't. */
export function adminAssistAccountRecovery(
  apiBase: string,
  token: string,
  { accountId }: { accountId: string },
): Promise<ReplyRecord> {
  return authRequest(apiBase, "/auth/recovery/admin-assist", {
    method: "POST",
    token,
    body: { account_id: accountId },
  });
}

export async function fetchMfaStatus(apiBase: string, token: string): Promise<MfaStatus> {
  return readMfaStatus(await authRequest(apiBase, "/auth/mfa/status", { token }));
}

export async function enrollTotpMfa(
  apiBase: string,
  token: string,
  { label = "Authenticator" }: { label?: string } = {},
): Promise<TotpEnrollment> {
  return readTotpEnrollment(
    await authRequest(apiBase, "/auth/mfa/totp/enroll", { method: "POST", token, body: { label } }),
  );
}

/** Switches two-factor on. The backup codes are given this once. */
export async function confirmTotpMfa(
  apiBase: string,
  token: string,
  { factorId, code }: { factorId: string; code: string },
): Promise<{ backup_codes: string[] }> {
  const reply = await authRequest(apiBase, "/auth/mfa/totp/confirm", {
    method: "POST",
    token,
    body: { factor_id: factorId, code },
  });
  return { backup_codes: asList(reply.backup_codes).map(asText).filter(Boolean) };
}

export function disableAccountMfa(apiBase: string, token: string, { code }: { code: string }): Promise<ReplyRecord> {
  return authRequest(apiBase, "/auth/mfa/disable", { method: "POST", token, body: { code } });
}

export async function fetchIdentitySeats(apiBase: string, token: string): Promise<{ seats: SeatChoice[] }> {
  const reply = await authRequest(apiBase, "/auth/seats", { token });
  return { seats: asList(reply.seats).map(readSeatChoice) };
}

export async function fetchActiveSessions(apiBase: string, token: string): Promise<{ sessions: DeviceSession[] }> {
  const reply = await authRequest(apiBase, "/auth/sessions", { token });
  return { sessions: asList(reply.sessions).map(readDeviceSession) };
}

export function revokeSessionApi(apiBase: string, token: string, id: string): Promise<ReplyRecord> {
  return authRequest(apiBase, recordPath("/auth/sessions", id, "/revoke"), { method: "POST", token });
}

export async function revokeOtherSessionsApi(apiBase: string, token: string): Promise<{ revoked_count: number }> {
  const reply = await authRequest(apiBase, "/auth/sessions/revoke-others", { method: "POST", token });
  return { revoked_count: asNumber(reply.revoked_count) ?? 0 };
}

export function trustSessionDeviceApi(apiBase: string, token: string, id: string): Promise<ReplyRecord> {
  return authRequest(apiBase, recordPath("/auth/sessions", id, "/trust"), { method: "POST", token });
}

export function logoutSessionApi(apiBase: string, token: string): Promise<ReplyRecord> {
  return authRequest(apiBase, "/auth/logout", { method: "POST", token });
}

export async function fetchSecurityEvents(
  apiBase: string,
  token: string,
  limit = 25,
): Promise<{ events: SecurityEvent[] }> {
  const reply = await authRequest(apiBase, `/auth/security-events?limit=${encodeURIComponent(limit)}`, { token });
  return { events: asList(reply.events).map(readSecurityEvent) };
}
