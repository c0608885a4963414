import type { FastifyRequest } from "fastify";
import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { findMember, type Member, portalOf, type Seat, seatsOf } from "../../accounts";
import { Refusal } from "../../refusal";
import { type Session, startSession } from "../../sessions";
import { isoIn, type Store } from "../../store";
import { makeToken, readToken } from "../../tokens";
import { hasTwoFactor } from "./authenticator";
import { logSecurity } from "./securityLog";

/** What a sign-in says besides its proof. */
export interface SignInWish {
  accountId: string;
  portalHint: string;
  trustDevice: boolean;
  deviceId: string;
  deviceLabel: string;
}

export function readSignInWish(body: ReplyRecord): SignInWish {
  return {
    accountId: asText(body.account_id),
    portalHint: asText(body.portal_hint),
    trustDevice: body.trust_device === true,
    deviceId: asText(body.device_id),
    deviceLabel: asText(body.device_label),
  };
}

const browsers = [
  [/Edg\//, "Edge"],
  [/Firefox\//, "Firefox"],
  [/Chrom(e|ium)\//, "Chrome"],
  [/Safari\//, "Safari"],
] as const;
const systems = [
  [/iPhone/, "iPhone"],
  [/iPad/, "iPad"],
  [/Android/, "Android"],
  [/Windows/, "Windows"],
  [/Mac OS X/, "Mac"],
  [/Linux/, "Linux"],
] as const;

/** Reads as "Chrome on Windows". */
export function deviceLabelOf(userAgent = ""): string {
  const named = (list: typeof browsers | typeof systems) => list.find(([mark]) => mark.test(userAgent))?.[1];
  return [named(browsers) ?? "Browser", named(systems)].filter(Boolean).join(" on ");
}

type Device = Pick<Session, "device_id" | "device_label" | "ip_addr">;

/** Whether the member signed in from this device in the last 30 days and didn't leave it marked as unrecognised. */
function isKnownDevice(store: Store, memberId: string, device: Device): boolean {
  const earlier = store.all<Device & { recognised: number }>(
    `select device_id, device_label, ip_addr, (suspicious = 0 and last_seen_at > ?) as recognised from sessions
      where account_id in (select account_id from seats where member_id = ?)`,
    isoIn(-30 * 24 * 60),
    memberId,
  );
  if (!earlier.length) return true;
  const known = earlier.filter((session) => session.recognised);
  // An access code comes without the device's id; until one is known, the browser and the address must do.
  if (device.device_id && known.some((session) => session.device_id)) {
    return known.some((session) => session.device_id === device.device_id);
  }
  return known.some(({ device_label, ip_addr }) => device_label === device.device_label && ip_addr === device.ip_addr);
}

/** Opens a session at a seat and answers as every sign-in does. */
export function openSession(
  store: Store,
  request: FastifyRequest,
  { seat, member, method, wish = {} }: { seat: Seat; member: Member; method: string; wish?: Partial<SignInWish> },
): ReplyRecord {
  const portal = portalOf(seat);
  const device = {
    device_id: wish.deviceId ?? "",
    device_label: wish.deviceLabel || deviceLabelOf(request.headers["user-agent"]),
    ip_addr: request.ip,
  };
  const known = isKnownDevice(store, member.id, device);
  const token = startSession(store, seat, { ...device, auth_method: method, suspicious: !known && !wish.trustDevice });
  logSecurity(store, {
    request,
    member,
    seat,
    event_kind: known ? "Signed in" : "Signed in from a new device",
    risk_level: known ? "low" : "medium",
    auth_method: method,
  });
  return { token, role: seat.role, ref: seat.ref, name: member.name, portal };
}

/** The seat a sign-in leads to; undefined when the member has to choose. */
export function chosenSeat(seats: Seat[], { accountId, portalHint }: SignInWish): Seat | undefined {
  if (!seats.length) throw new Refusal(403, "No desk is open to you yet. The House will write to you.");
  if (accountId) {
    const named = seats.find((seat) => seat.account_id === accountId);
    if (!named) throw new Refusal(403, "That desk isn't one of yours. Please choose another.");
    return named;
  }
  if (seats.length === 1) return seats[0];
  const hinted = seats.filter((seat) => portalOf(seat) === portalHint);
  return hinted.length === 1 ? hinted[0] : undefined;
}

export const seatChoice = (seat: Seat) => ({
  account_id: seat.account_id,
  portal: portalOf(seat),
  org_name: seat.org_name,
  role: seat.role,
});

/** A sign-in that waits for its two-factor code or for the choice of a desk. */
interface PendingSignIn {
  method: string;
  wish: SignInWish;
}

type Waiting = "two-factor" | "desk choice";

const keepPendingSignIn = (store: Store, waitsFor: Waiting, memberId: string, pending: PendingSignIn) =>
  makeToken(store, waitsFor, { subject: memberId, data: pending, minutes: 10 });

/** Goes on once a member has proved who they are: by a two-factor code and a choice of desks where needed. */
export function continueSignIn(
  store: Store,
  request: FastifyRequest,
  member: Member,
  { method, wish }: PendingSignIn,
  { secondFactor = false } = {},
): ReplyRecord {
  if (!secondFactor && hasTwoFactor(store, member.id)) {
    return {
      requires_mfa: true,
      mfa_challenge_id: keepPendingSignIn(store, "two-factor", member.id, { method, wish }),
    };
  }
  const seats = seatsOf(store, member.id);
  const seat = chosenSeat(seats, wish);
  if (seat) return openSession(store, request, { seat, member, method, wish });
  return {
    requires_seat_choice: true,
    seats: seats.map(seatChoice),
    seat_selection_token: keepPendingSignIn(store, "desk choice", member.id, { method, wish }),
  };
}

/** The sign-in that a ticket stands for. The ticket stays usable until `spendToken`. */
export function pendingSignIn(store: Store, waitsFor: Waiting, ticket: string): PendingSignIn & { member: Member } {
  const facts = readToken<PendingSignIn>(store, waitsFor, ticket);
  const member = facts && findMember(store, facts.subject);
  if (!member) throw new Refusal(400, "That sign-in took too long. Please start again.");
  return { ...facts.data, member };
}
