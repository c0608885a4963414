import type { FastifyInstance } from "fastify";
import { INTEREST_OPTIONS } from "../../src/gate/membership/applicationChoices";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/replyFields";
import {
  createMember,
  createOrganisation,
  createSeat,
  findMember,
  findMemberByEmail,
  findOrganisation,
  findSeat,
  issueAccessCode,
  type Seat,
  type SeatRole,
} from "../accounts";
import { gateLink, mailRevealLink } from "../membershipLinks";
import { queueMail } from "../outbox";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { isoNow, newId, type Store } from "../store";
import { makeToken, readToken, spendToken } from "../tokens";

const WEEK = 7 * 24 * 60;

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

const companyNatures: readonly Nature[] = ["brokerage", "developer", "fund", "corporate_client"];
const optionalTexts = [
  "company_name",
  "trade_licence",
  "website",
  "contact_title",
  "country",
  "emirate",
  "phone",
  "markets",
  "budget_range",
  "referral",
  "note",
] as const;

export interface AccessRequest {
  id: string;
  name: string;
  email: string;
  nature: Nature;
  /** "unconfirmed" until the applicant has opened the mailed link; the Desk sees the rest. */
  state: "unconfirmed" | "waiting" | "approved" | "declined";
  /** What else the applicant wrote, by field. */
  details: Record<string, string>;
  interests: string[];
  submitted_at: string;
}

type StoredRequest = Omit<AccessRequest, "details" | "interests"> & { details: string; interests: string };

const readRequest = (row: StoredRequest): AccessRequest => ({
  ...row,
  details: JSON.parse(row.details),
  interests: JSON.parse(row.interests),
});

function findRequest(store: Store, id: string): AccessRequest | undefined {
  const row = store.first<StoredRequest>("select * from access_requests where id = ?", id);
  return row && readRequest(row);
}

/** Everything the Desk may decide on or has decided, newest first. */
export function readAccessRequests(store: Store): AccessRequest[] {
  return store
    .all<StoredRequest>("select * from access_requests where state <> 'unconfirmed' order by rowid desc")
    .map(readRequest);
}

export function keepAccessRequest(
  store: Store,
  { name, email, nature, state, details = {}, interests = [] }: Omit<AccessRequest, "id" | "submitted_at">,
): string {
  const id = newId("request");
  store.run(
    `insert into access_requests (id, name, email, nature, state, details, interests, submitted_at)
      values (?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    name,
    email,
    nature,
    state,
    JSON.stringify(details),
    JSON.stringify(interests),
    isoNow(),
  );
  return id;
}

/** Moves a request on; refuses when another decision came first. */
function decide(store: Store, id: string, state: "approved" | "declined"): AccessRequest {
  const changed = store.run("update access_requests set state = ? where id = ? and state = 'waiting'", state, id);
  const request = findRequest(store, id);
  if (!request || request.state === "unconfirmed") throw new Refusal(404, "There is no such request.");
  if (!changed) throw new Refusal(409, `This request was already ${request.state}.`);
  return request;
}

/** Gives a person a seat, beside those they may already hold. */
function seatPerson(
  store: Store,
  person: { name: string; email: string; phone?: string },
  role: SeatRole,
  orgId?: string,
): Seat {
  const member = findMemberByEmail(store, person.email) ?? createMember(store, person);
  const seat = createSeat(store, { memberId: member.id, role, orgId });
  return findSeat(store, seat.account_id) ?? seat;
}

/** The organisation that an invitation names: the House wrote it there. */
const organisationToJoin = (store: Store, name: string) =>
  (findOrganisation(store, name) ?? createOrganisation(store, name)).id;

/** The organisation of an applicant: without an invitation to another, always one of their own. */
function organisationOf(store: Store, { joins, company_name }: AccessRequest["details"]): string | undefined {
  if (joins) return organisationToJoin(store, joins);
  return company_name ? createOrganisation(store, company_name).id : undefined;
}

/** Extends a position to an applicant and mails the link to their access code. */
export function approveAccessRequest(store: Store, id: string): void {
  store.inTransaction(() => {
    const { name, email, nature, details } = decide(store, id, "approved");
    const orgId = organisationOf(store, details);
    const seat = seatPerson(store, { name, email, phone: details.phone }, seatRoles[nature], orgId);
    mailRevealLink(store, seat, "membership");
  });
}

export function declineAccessRequest(store: Store, id: string): void {
  decide(store, id, "declined");
}

export interface Invitation {
  name: string;
  email: string;
  nature: Nature;
  /** The organisation they are to join, "" for none. */
  org: string;
  /** A member's introduction: it ends as a request to the Desk, not as a seat. */
  referral: boolean;
  invited_by: string;
  invited_by_org: string;
}

/** Mails an invitation and returns its link. */
export function sendInvitation(store: Store, invitation: Invitation): string {
  const { name, email, referral, invited_by } = invitation;
  const link = gateLink("invite", makeToken(store, "invite", { data: { ...invitation }, minutes: 2 * WEEK }));
  queueMail(store, {
    to: email,
    subject: "An invitation to the House",
    text: `${name ? `${name}, ` : ""}${referral ? `${invited_by || "a member"} has invited you to apply to the House` : "the Desk has extended a position to you"}. The link below works once, for two weeks.`,
    link,
  });
  return link;
}

export const isNature = (value: unknown): value is Nature =>
  typeof value === "string" && Object.hasOwn(seatRoles, value);

/** A trimmed text of one field, refused when it is unreasonably long. */
function fieldText(given: ReplyRecord, field: string, longest = 300): string {
  const text = asText(given[field]).trim();
  if (text.length > longest) throw new Refusal(400, `Please shorten what you entered (at most ${longest} characters).`);
  return text;
}

export function readName(given: ReplyRecord): string {
  const name = fieldText(given, "name");
  if (!name) throw new Refusal(400, "Please enter your full name.");
  return name;
}

export function readEmail(given: ReplyRecord): string {
  const email = fieldText(given, "email").toLowerCase();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(email)) throw new Refusal(400, "Please enter a valid email address.");
  return email;
}

const linkGone = () => new Refusal(410, "This link has already been used or has expired.");

export function membershipRoutes(app: FastifyInstance, { store }: House): void {
  store.tables(`
    create table if not exists access_requests (
      id text primary key, name text not null, email text not null, nature text not null, state text not null,
      details text not null, interests text not null, submitted_at text not null);
  `);

  app.post("/auth/register", async (request) => {
    const given = asRecord(request.body);
    const name = readName(given);
    const email = readEmail(given);
    const { nature } = given;
    if (!isNature(nature)) throw new Refusal(400, "Please choose the nature of your business.");
    const texts = optionalTexts.map(
      (field) => [field, fieldText(given, field, field === "note" ? 5000 : 300)] as const,
    );
    const details = Object.fromEntries(texts.filter(([, text]) => text));
    if (companyNatures.includes(nature) && !details.company_name) {
      throw new Refusal(400, "Company name is required for your nature of business.");
    }
    const interests = INTEREST_OPTIONS.map(({ value }) => value).filter((interest) =>
      asList(given.interests).includes(interest),
    );
    store.inTransaction(() => {
      const id = keepAccessRequest(store, { name, email, nature, state: "unconfirmed", details, interests });
      queueMail(store, {
        to: email,
        subject: "Confirm your request to the House",
        text: `${name}, someone asked the Desk for access in your name from this address. If it was you, confirm it with the link below within a week. If not, ignore this message: nothing will change.`,
        link: gateLink("confirm_request", makeToken(store, "confirm", { subject: id, minutes: WEEK })),
      });
    });
    return {};
  });

  app.get<{ Params: { token: string } }>("/auth/register/confirm/:token", async ({ params }) => {
    const link = readToken(store, "confirm", params.token);
    const request = link && findRequest(store, link.subject);
    if (!request) throw linkGone();
    const { nature, details, submitted_at } = request;
    // The applicant reads them as they stand.
    const interests = INTEREST_OPTIONS.filter(({ value }) => request.interests.includes(value)).map(
      ({ label }) => label,
    );
    return { request: { role: seatRoles[nature], company_name: details.company_name ?? "", interests, submitted_at } };
  });

  app.post<{ Params: { token: string } }>("/auth/register/confirm/:token", async ({ params }) => {
    store.inTransaction(() => {
      const link = spendToken(store, "confirm", params.token);
      if (!link) throw linkGone();
      store.run("update access_requests set state = 'waiting' where id = ? and state = 'unconfirmed'", link.subject);
    });
    return {};
  });

  app.get<{ Params: { token: string } }>("/membership/reveal/:token/info", async ({ params }) => {
    const link = readToken(store, "reveal", params.token);
    const seat = link && findSeat(store, link.subject);
    if (!seat) throw linkGone();
    const name = findMember(store, seat.member_id)?.name ?? "";
    return { kind: link.data.kind, name, role: seat.role, expires: link.expires_at };
  });

  app.post<{ Params: { token: string } }>("/membership/reveal/:token/claim", async ({ params }) =>
    store.inTransaction(() => {
      const link = spendToken(store, "reveal", params.token);
      const seat = link && findSeat(store, link.subject);
      if (!seat) throw linkGone();
      return { name: findMember(store, seat.member_id)?.name ?? "", code: issueAccessCode(store, seat.account_id) };
    }),
  );

  app.get<{ Params: { token: string } }>("/membership/invite/:token", async ({ params }) => {
    const link = readToken<Invitation>(store, "invite", params.token);
    if (!link) throw linkGone();
    const { name, referral, invited_by, invited_by_org, org } = link.data;
    return { name, referral, invited_by, invited_by_org, org };
  });

  app.post<{ Params: { token: string } }>("/membership/invite/:token/accept", async ({ params, body }) => {
    const given = asRecord(body);
    const name = readName(given);
    const phone = fieldText(given, "phone");
    const company = fieldText(given, "company_name");
    return store.inTransaction(() => {
      const link = spendToken<Invitation>(store, "invite", params.token);
      if (!link) throw linkGone();
      const { email, nature, org, referral, invited_by } = link.data;
      if (referral) {
        const details = Object.fromEntries(
          Object.entries({ joins: org, company_name: company, phone, referral: invited_by }).filter(([, text]) => text),
        );
        keepAccessRequest(store, { name, email, nature, state: "waiting", details, interests: [] });
        return { name, pending: true };
      }
      const joined = org ? organisationToJoin(store, org) : undefined;
      const seat = seatPerson(store, { name, email, phone }, seatRoles[nature], joined);
      return { name, pending: false, code: issueAccessCode(store, seat.account_id) };
    });
  });
}
