import { createHash, randomInt } from "node:crypto";
import { PORTAL_LABELS, type PortalName } from "../src/shell/portalNames";
import { isoNow, newId, type Store } from "./store";

export type SeatRole = "client" | "broker" | "developer" | "agent" | "investor" | "staff" | "mlro" | "admin";

/** A person. Whatever proves who they are (password, passkeys, two-factor, mailbox) is theirs, not a seat's. */
export interface Member {
  id: string;
  name: string;
  email: string;
  phone: string;
  /** Argon2id; "" without a password. */
  password_hash: string;
}

/** A member's place at one desk. Its access code opens it alone. */
export interface Seat {
  account_id: string;
  member_id: string;
  role: SeatRole;
  ref: string;
  org_id: string;
  org_name: string;
}

export function accountTables(store: Store): void {
  store.createTables(`
    create table if not exists members (
      id text primary key, name text not null, email text not null unique, phone text not null default '',
      password_hash text not null default '', created_at text not null);
    create table if not exists organisations (id text primary key, name text not null);
    create table if not exists seats (
      account_id text primary key, member_id text not null references members(id), role text not null,
      ref text not null unique, org_id text references organisations(id), access_code_hash text unique,
      created_at text not null);
    create index if not exists seats_of_member on seats(member_id);
  `);
}

const portalsByRole: Record<SeatRole, PortalName> = {
  client: "client",
  broker: "broker",
  developer: "broker",
  agent: "broker",
  investor: "capital",
  staff: "desk",
  mlro: "desk",
  admin: "desk",
};

export const portalOf = (seat: Pick<Seat, "role">): PortalName => portalsByRole[seat.role];

/** Reads as "Private Client, Haddad Family Office". */
export const deskName = (seat: Seat) => [PORTAL_LABELS[portalOf(seat)], seat.org_name].filter(Boolean).join(", ");

const memberFields = "id, name, email, phone, password_hash";
const normalEmail = (email: string) => email.trim().toLowerCase();

export function findMember(store: Store, id: string): Member | undefined {
  return store.first(`select ${memberFields} from members where id = ?`, id);
}

export function findMemberByEmail(store: Store, email: string): Member | undefined {
  return store.first(`select ${memberFields} from members where email = ?`, normalEmail(email));
}

/** Adds a person; the address must not be another member's. */
export function createMember(
  store: Store,
  { name, email, phone = "", password_hash = "" }: Pick<Member, "name" | "email"> & Partial<Member>,
): Member {
  const member = { id: newId("member"), name: name.trim(), email: normalEmail(email), phone, password_hash };
  store.insert("members", { ...member, created_at: isoNow() });
  return member;
}

export function createOrganisation(store: Store, name: string): { id: string; name: string } {
  const organisation = { id: newId("org"), name };
  store.insert("organisations", { id: organisation.id, name });
  return organisation;
}

/** The first of that name: anyone can put it into an application. */
export const findOrganisation = (store: Store, name: string) =>
  store.first<{ id: string; name: string }>(
    "select id, name from organisations where name = ? order by rowid limit 1",
    name,
  );

/** Whether a firm lets its members keep conversations and documents to themselves. */
export const allowsPrivate = (store: Store, orgId: string) => store.readSetting(`firm ${orgId} private`) !== "off";
export const forbidPrivate = (store: Store, orgId: string) => store.writeSetting(`firm ${orgId} private`, "off");

const seatQuery = `
  select account_id, member_id, role, ref, coalesce(org_id, '') as org_id, coalesce(organisations.name, '') as org_name
  from seats left join organisations on organisations.id = org_id`;

export function findSeat(store: Store, accountId: string): Seat | undefined {
  return store.first(`${seatQuery} where account_id = ?`, accountId);
}

export function seatsOf(store: Store, memberId: string): Seat[] {
  return store.all(`${seatQuery} where member_id = ? order by seats.rowid`, memberId);
}

/** Every seat with the name of its member. */
export const listSeats = (store: Store): (Seat & { name: string })[] =>
  store
    .all<Seat>(`${seatQuery} order by seats.rowid`)
    .map((seat) => ({ ...seat, name: findMember(store, seat.member_id)?.name ?? "" }));

/** Where others know a seat from: its firm, else its desk. */
export const placeOf = (seat: Seat) => seat.org_name || deskName(seat);

/** The seats of everybody else whose name or firm holds what is searched for. */
export function findOthers(store: Store, { id }: Pick<Member, "id">, query: string) {
  const words = query.trim().toLowerCase();
  return listSeats(store)
    .filter(({ member_id }) => member_id !== id)
    .map((seat) => ({ ...seat, label: placeOf(seat) }))
    .filter(({ name, label }) => `${name} ${label}`.toLowerCase().includes(words));
}

/** The seat that stands in for everyone while the access gate is off. */
export function firstClientSeat(store: Store): Seat | undefined {
  return store.first(`${seatQuery} where role = 'client' order by seats.rowid limit 1`);
}

/** Gives a member a place at a desk. It has no access code until `issueAccessCode`. */
export function createSeat(
  store: Store,
  {
    memberId,
    role,
    orgId,
    ref = `${role.slice(0, 2).toUpperCase()}-${randomCode(6)}`,
  }: { memberId: string; role: SeatRole; orgId?: string; ref?: string },
): Seat {
  const seat = { account_id: newId("seat"), member_id: memberId, role, ref };
  store.insert("seats", { ...seat, org_id: orgId ?? null, created_at: isoNow() });
  return { ...seat, org_id: orgId ?? "", org_name: "" };
}

// Without the characters that people mix up: 0 and O, 1 and I.
const codeLetters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";

/** Random text that is easy to read out and type. */
const randomCode = (length: number) =>
  Array.from({ length }, () => codeLetters[randomInt(codeLetters.length)]).join("");

/** People type codes with and without dashes, in any case. A code is long and random, so a plain digest keeps it. */
const accessCodeHash = (code: string) =>
  createHash("sha256").update(code.toUpperCase().replace(/[\s-]/g, "")).digest("base64url");

/** Gives a seat a new access code, to be shown once. The former code stops working; sessions go on. */
export function issueAccessCode(
  store: Store,
  accountId: string,
  code = `ZQ-${randomCode(4)}-${randomCode(4)}-${randomCode(4)}`,
): string {
  store.run("update seats set access_code_hash = ? where account_id = ?", accessCodeHash(code), accountId);
  return code;
}

export function findSeatByCode(store: Store, code: string): Seat | undefined {
  return store.first(`${seatQuery} where access_code_hash = ?`, accessCodeHash(code));
}

/** The seat that each nature of business is given. */
export const seatRoles = {
  private_investor: "investor",
  family_office: "investor",
  fund: "investor",
  brokerage: "broker",
  developer: "developer",
  corporate_client: "client",
} as const satisfies Record<string, SeatRole>;

export type Nature = keyof typeof seatRoles;

export const isNature = (value: unknown): value is Nature =>
  typeof value === "string" && Object.hasOwn(seatRoles, value);

/** The organisation of that name, which the House itself wrote; a new one the first time. */
export const organisationNamed = (store: Store, name: string) =>
  findOrganisation(store, name) ?? createOrganisation(store, name);

/** Gives a person a seat, beside those they may already hold. */
export function giveSeat(
  store: Store,
  person: { name: string; email: string; phone?: string },
  role: SeatRole,
  orgId?: string,
): Seat {
  const member = findMemberByEmail(store, person.email) ?? createMember(store, person);
  const seat = createSeat(store, { memberId: member.id, role, orgId });
  return findSeat(store, seat.account_id) ?? seat;
}
