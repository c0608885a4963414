import { asList, asNumber, asRecord, asText, firstId, type ReplyRecord } from "../replyFields";
import { authRequest } from "./authRequest";
import {
  type DeviceSession,
  type MfaStatus,
  type PasskeyRecord,
  readSeatChoice,
  type SeatChoice,
  type SecurityEvent,
  type TotpEnrollment,
} from "./identityRecords";

/** The path of one record; ids are outside input and must not reach beyond their place. */
const recordPath = (list: string, id: string, action = "") => `${list}/${encodeURIComponent(id)}${action}`;

function readPasskey(value: unknown): PasskeyRecord {
  const passkey = asRecord(value);
  return {
    id: firstId(passkey, "id"),
    label: asText(passkey.label),
    rp_id: asText(passkey.rp_id),
    backed_up: passkey.backed_up === true,
    last_used_at: asText(passkey.last_used_at),
    revoked_at: asText(passkey.revoked_at),
  };
}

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
  const reply = await authRequest(apiBase, "/auth/mfa/status", { token });
  return {
    mfa_enabled: reply.mfa_enabled === true,
    totp_verified: reply.totp_verified === true,
    recovery_codes_remaining: asNumber(reply.recovery_codes_remaining) ?? 0,
  };
}

export async function enrollTotpMfa(
  apiBase: string,
  token: string,
  { label = "Authenticator" }: { label?: string } = {},
): Promise<TotpEnrollment> {
  const reply = await authRequest(apiBase, "/auth/mfa/totp/enroll", { method: "POST", token, body: { label } });
  return { factor_id: firstId(reply, "factor_id"), secret: asText(reply.secret) };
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

function readDeviceSession(value: unknown): DeviceSession {
  const session = asRecord(value);
  return {
    id: firstId(session, "id"),
    device_label: asText(session.device_label),
    is_current: session.is_current === true,
    suspicious: session.suspicious === true,
    portal: asText(session.portal),
    auth_method: asText(session.auth_method),
    ip_addr: asText(session.ip_addr),
    last_seen_at: asText(session.last_seen_at),
  };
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

function readSecurityEvent(value: unknown): SecurityEvent {
  const event = asRecord(value);
  return {
    id: firstId(event, "id"),
    event_kind: asText(event.event_kind),
    portal: asText(event.portal),
    auth_method: asText(event.auth_method),
    ip_addr: asText(event.ip_addr),
    risk_level: asText(event.risk_level),
    created_at: asText(event.created_at),
  };
}

export async function fetchSecurityEvents(
  apiBase: string,
  token: string,
  limit = 25,
): Promise<{ events: SecurityEvent[] }> {
  const reply = await authRequest(apiBase, `/auth/security-events?limit=${encodeURIComponent(limit)}`, { token });
  return { events: asList(reply.events).map(readSecurityEvent) };
}
