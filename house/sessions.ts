import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import type { FastifyRequest } from "fastify";
import { asRecord, asText } from "../src/session/requests/replyFields";
import { findMember, findSeat, type Member, portalOf, type Seat } from "./accounts";
import type { Domain } from "./domain";
import { Refusal } from "./refusal";
import { isoIn, isoNow, newId, type Store } from "./store";

const SESSION_MINUTES = 30 * 24 * 60;

export interface Session {
  id: string;
  account_id: string;
  auth_method: string;
  device_id: string;
  device_label: string;
  ip_addr: string;
  /** 1 until the member has recognised the device that the session came from. */
  suspicious: number;
  created_at: string;
  last_seen_at: string;
}

export interface SignedIn {
  session: Session;
  seat: Seat;
  member: Member;
}

/** What every domain's routes get. */
export interface House {
  store: Store;
  /** Whether a seat must accept the platform terms before anything else. The terms' routes set it. */
  termsRequired: (accountId: string) => boolean;
  domains: readonly Domain[];
  /** By what they are for; see orders.ts. */
  orders: Map<string, unknown[]>;
  /** Forgets everything and starts with the demo members again. */
  beginAgain: () => void;
}

/** While the access gate is off, an empty code opens the terminal. */
export const isAccessGateOff = (store: Store) => store.readSetting("access gate") === "off";
export const switchAccessGate = (store: Store, to: "on" | "off") => store.writeSetting("access gate", to);

export function sessionTables(store: Store): void {
  store.createTables(`
    create table if not exists sessions (
      id text primary key, account_id text not null references seats(account_id), auth_method text not null,
      device_id text not null, device_label text not null, ip_addr text not null, suspicious integer not null,
      created_at text not null, last_seen_at text not null, expires_at text not null, ended_at text);
    create index if not exists sessions_of_seat on sessions(account_id);
  `);
  if (!store.readSetting("token key")) store.writeSetting("token key", randomBytes(32).toString("base64url"));
}

const sign = (store: Store, text: string) =>
  createHmac("sha256", store.readSetting("token key")).update(text).digest("base64url");

const encode = (record: object) => Buffer.from(JSON.stringify(record)).toString("base64url");

/** The bearer token of a new session at a seat. */
export function startSession(
  store: Store,
  seat: Seat,
  from: Pick<Session, "auth_method" | "device_id" | "device_label" | "ip_addr"> & { suspicious?: boolean },
): string {
  const id = newId("session");
  const now = isoNow();
  store.insert("sessions", {
    suspicious: false,
    ...from,
    id,
    account_id: seat.account_id,
    created_at: now,
    last_seen_at: now,
    expires_at: isoIn(SESSION_MINUTES),
  });
  const claims = { sub: seat.account_id, role: seat.role, ref: seat.ref, org_id: seat.org_id, sid: id };
  const body = `${encode({ alg: "HS256", typ: "JWT" })}.${encode(claims)}`;
  return `${body}.${sign(store, body)}`;
}

/** The id of the session that a token of ours names, "" for any other text. */
function sessionIdOf(store: Store, token: string): string {
  const [head, claims, signature = ""] = token.split(".");
  const expected = Buffer.from(sign(store, `${head}.${claims}`));
  const given = Buffer.from(signature);
  if (!claims || given.length !== expected.length || !timingSafeEqual(given, expected)) return "";
  return asText(asRecord(JSON.parse(Buffer.from(claims, "base64url").toString())).sid);
}

const sessionFields =
  "id, account_id, auth_method, device_id, device_label, ip_addr, suspicious, created_at, last_seen_at";
const isOpen = "ended_at is null and expires_at > ?";

/** Who sends a request; undefined without a valid bearer token. */
export function findSignedIn(store: Store, request: FastifyRequest): SignedIn | undefined {
  const token = /^Bearer (\S+)$/.exec(request.headers.authorization ?? "")?.[1];
  if (!token) return undefined;
  const now = isoNow();
  const session = store.first<Session>(
    `select ${sessionFields} from sessions where id = ? and ${isOpen}`,
    sessionIdOf(store, token),
    now,
  );
  const seat = session && findSeat(store, session.account_id);
  const member = seat && findMember(store, seat.member_id);
  if (!member) return undefined;
  try {
    store.run("update sessions set last_seen_at = ? where id = ?", now, session.id);
  } catch {
    // On a full disk members still read what the House has; when they were last here can wait.
  }
  return { session, seat, member };
}

/** For sign-in and terms routes; every other signed-in route uses `requireMember`. */
export function requireSession(house: House, request: FastifyRequest): SignedIn {
  const signedIn = findSignedIn(house.store, request);
  if (!signedIn) throw new Refusal(401, "Your session has ended. Please sign in again.");
  return signedIn;
}

export function requireMember(house: House, request: FastifyRequest): SignedIn {
  const signedIn = requireSession(house, request);
  if (house.termsRequired(signedIn.seat.account_id)) {
    throw new Refusal(428, "Please accept the platform terms first.");
  }
  return signedIn;
}

/** The member's open sessions at all their desks, the latest used first. */
export function openSessionsOf(store: Store, memberId: string): (Session & { portal: string })[] {
  const sessions = store.all<Session>(
    `select ${sessionFields} from sessions
      where account_id in (select account_id from seats where member_id = ?) and ${isOpen}
      order by last_seen_at desc, rowid desc`,
    memberId,
    isoNow(),
  );
  return sessions.map((session) => {
    const seat = findSeat(store, session.account_id);
    return { ...session, portal: seat ? portalOf(seat) : "" };
  });
}

export function endSession(store: Store, id: string): void {
  store.run("update sessions set ended_at = ? where id = ? and ended_at is null", isoNow(), id);
}

/** Signs a member out everywhere, or everywhere but in one session, and tells how many ended. */
export function endSessionsOf(store: Store, memberId: string, exceptSessionId = ""): number {
  const others = openSessionsOf(store, memberId).filter((session) => session.id !== exceptSessionId);
  for (const session of others) endSession(store, session.id);
  return others.length;
}

/** Signs everyone out. */
export function endAllSessions(store: Store): number {
  return store.run(`update sessions set ended_at = ? where ${isOpen}`, isoNow(), isoNow());
}
