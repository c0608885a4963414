import { asRecord, asText, firstId } from "../replyFields";

/** One desk that a member may enter. */
export interface SeatChoice {
  account_id: string;
  portal: string;
  org_name: string;
  role: string;
  /** Only the account's own list of desks tells. */
  is_current?: boolean;
}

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
  /** A recovery may answer its new session in here. */
  session?: SignInResult;
}

export interface PasskeyRecord {
  id: string;
  label: string;
  /** The domain that the passkey belongs to. */
  rp_id: string;
  /** Synced between the member's devices, not bound to one. */
  backed_up: boolean;
  last_used_at: string;
  /** Set once the passkey no longer signs anyone in. */
  revoked_at: string;
}

export interface DeviceSession {
  id: string;
  device_label: string;
  is_current: boolean;
  /** A sign-in that the House doesn't recognise. */
  suspicious: boolean;
  portal: string;
  auth_method: string;
  ip_addr: string;
  last_seen_at: string;
}

export interface MfaStatus {
  mfa_enabled: boolean;
  totp_verified: boolean;
  recovery_codes_remaining: number;
}

export interface TotpEnrollment {
  factor_id: string;
  /** The Base32 key that the member adds to an authenticator app. */
  secret: string;
}

export interface SecurityEvent {
  id: string;
  event_kind: string;
  portal: string;
  auth_method: string;
  ip_addr: string;
  /** "critical", "high", "medium" or a lower level. */
  risk_level: string;
  created_at: string;
}

export function readSeatChoice(value: unknown): SeatChoice {
  const seat = asRecord(value);
  return {
    account_id: firstId(seat, "account_id"),
    portal: asText(seat.portal),
    org_name: asText(seat.org_name),
    role: asText(seat.role),
    is_current: seat.is_current === true,
  };
}

export function readSignInResult(value: unknown): SignInResult {
  const reply = asRecord(value);
  const text = (name: string) => asText(reply[name]) || undefined;
  return {
    token: text("token"),
    role: text("role"),
    ref: text("ref"),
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
    mfa_challenge_id: text("mfa_challenge_id"),
    session: reply.session ? readSignInResult(reply.session) : undefined,
  };
}
