import { asRecord, asText } from "../requests/replyFields";
import { asCount, asId, asTrue, maybeId, record } from "../requests/replyRecords";

/** One desk that a member may enter. */
export const readSeatChoice = record({
  account_id: asId,
  portal: asText,
  org_name: asText,
  role: asText,
  /** Only the account's own list of desks tells. */
  is_current: asTrue,
});
export type SeatChoice = ReturnType<typeof readSeatChoice>;

export const readPasskey = record({
  id: asId,
  label: asText,
  /** The domain that the passkey belongs to. */
  rp_id: asText,
  /** Synced between the member's devices, not bound to one. */
  backed_up: asTrue,
  last_used_at: asText,
  /** Set once the passkey no longer signs anyone in. */
  revoked_at: asText,
});
export type PasskeyRecord = ReturnType<typeof readPasskey>;

export const readDeviceSession = record({
  id: asId,
  device_label: asText,
  is_current: asTrue,
  /** A sign-in that the House doesn't recognise. */
  suspicious: asTrue,
  portal: asText,
  auth_method: asText,
  ip_addr: asText,
  last_seen_at: asText,
});
export type DeviceSession = ReturnType<typeof readDeviceSession>;

export const readMfaStatus = record({
  mfa_enabled: asTrue,
  totp_verified: asTrue,
  recovery_codes_remaining: asCount,
});
export type MfaStatus = ReturnType<typeof readMfaStatus>;

export const readTotpEnrollment = record({
  factor_id: asId,
  /** The Base32 key that the member adds to an authenticator app. */
  secret: asText,
});
export type TotpEnrollment = ReturnType<typeof readTotpEnrollment>;

export const readSecurityEvent = record({
  id: asId,
  event_kind: asText,
  portal: asText,
  auth_method: asText,
  ip_addr: asText,
  /** "critical", "high", "medium" or a lower level. */
  risk_level: asText,
  created_at: asText,
});
export type SecurityEvent = ReturnType<typeof readSecurityEvent>;

/**
 * What every sign-in step answers: a session (`token`), or the next step that the House asks for. A member that the
 * reply lacks is undefined.
 */
export interface SignInResult {
  token?: string;
  role?: string;
  ref?: string;
  name?: string;
  portal?: string;
  /** "disabled" where members are admitted without an access code. */
  gate?: string;
  requires_seat_choice?: boolean;
  seats?: SeatChoice[];
  seat_selection_token?: string;
  requires_email_code?: boolean;
  email_code_ticket?: string;
  message?: string;
  requires_mfa?: boolean;
  mfa_challenge_id?: string;
  /** A recovery may answer its new session in here, and whose it is here or beside it. */
  session?: SignInResult;
}

export function readSignInResult(value: unknown): SignInResult {
  const reply = asRecord(value);
  const text = (name: string) => asText(reply[name]) || undefined;
  const { role, ref, name, portal } = reply;
  return {
    token: text("token"),
    role: text("role"),
    ref: maybeId(reply.ref),
    name: text("name"),
    portal: text("portal"),
    gate: text("gate"),
    requires_seat_choice: reply.requires_seat_choice === true,
    seats: Array.isArray(reply.seats) ? reply.seats.map(readSeatChoice) : undefined,
    seat_selection_token: text("seat_selection_token") ?? text("seat_selector_token"),
    requires_email_code: reply.requires_email_code === true,
    email_code_ticket: text("email_code_ticket"),
    message: text("message"),
    requires_mfa: reply.requires_mfa === true,
    mfa_challenge_id: maybeId(reply.mfa_challenge_id),
    session: reply.session ? readSignInResult({ role, ref, name, portal, ...asRecord(reply.session) }) : undefined,
  };
}
