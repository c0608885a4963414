import { createHash } from "node:crypto";
import type { FastifyInstance, FastifyReply } from "fastify";
import { asRecord, asText } from "../../src/session/replyFields";
import { PORTAL_LABELS } from "../../src/shell/portalNames";
import { findMember, findSeat, portalOf, type Seat } from "../accounts";
import { type AgreementBody, agreementPdf, type Signature } from "../agreements/agreementPdf";
import { Refusal } from "../refusal";
import { endSession, type House, requireSession } from "../sessions";
import { isoNow, newId, type Store } from "../store";

interface Terms {
  terms_id: string;
  role: string;
  title: string;
  version: string;
  summary: string;
  /** The text as JSON, exactly as it is served and hashed. */
  body: string;
  content_hash: string;
}

interface Acceptance {
  id: string;
  account_id: string;
  terms_id: string;
  accepted_name: string;
  accepted_at: string;
  content_hash: string;
}

interface ExecutedContract {
  id: string;
  account_id: string;
  title: string;
  reference: string;
  version: string;
  executed_at: string;
  body: string;
  content_hash: string;
  signatures: string;
}

/** A member's answer to terms they didn't accept as they stood; the Desk reads it. */
export interface TermsAnswer {
  id: string;
  kind: "declined" | "amendment";
  text: string;
  answered_at: string;
  terms_id: string;
  name: string;
  ref: string;
}

function termsTables(store: Store): void {
  store.tables(`
    create table if not exists platform_terms (
      terms_id text primary key, role text not null, title text not null, version text not null, summary text not null,
      body text not null, content_hash text not null, published_at text not null);
    create table if not exists terms_acceptances (
      id text primary key, account_id text not null references seats(account_id),
      terms_id text not null references platform_terms(terms_id), accepted_name text not null,
      accepted_at text not null, content_hash text not null, unique (account_id, terms_id));
    create table if not exists terms_answers (
      id text primary key, account_id text not null references seats(account_id), terms_id text not null,
      kind text not null, text text not null, answered_at text not null);
    create table if not exists executed_contracts (
      id text primary key, account_id text not null references seats(account_id), title text not null,
      reference text not null, version text not null, executed_at text not null, body text not null,
      content_hash text not null, signatures text not null);
  `);
}

const hashOf = (text: string) => createHash("sha256").update(text).digest("hex");
const seatName = (seat: Seat) => [PORTAL_LABELS[portalOf(seat)], seat.org_name, seat.ref].filter(Boolean).join(" · ");

export function currentTerms(store: Store, role: string): Terms | undefined {
  return store.first("select * from platform_terms where role = ? order by rowid desc limit 1", role);
}

/** What is in force for each kind of seat, and how many seats have accepted it. */
export function readCurrentTerms(store: Store): { role: string; version: string; accepted: number }[] {
  return store.all(`
    select role, version, (select count(*) from terms_acceptances where terms_id = platform_terms.terms_id) as accepted
      from platform_terms where rowid in (select max(rowid) from platform_terms group by role) order by rowid`);
}

/** Puts an agreement in force for every seat of a role; each must accept it before its workspace opens again. */
export function publishTerms(
  store: Store,
  { role, title, summary, body }: Pick<Terms, "role" | "title" | "summary"> & { body: AgreementBody },
): void {
  const earlier = store.all("select terms_id from platform_terms where role = ?", role).length;
  const version = `${earlier + 1}.0`;
  const text = JSON.stringify(body);
  store.run(
    `insert into platform_terms (terms_id, role, title, version, summary, body, content_hash, published_at)
      values (?, ?, ?, ?, ?, ?, ?, ?)`,
    `${role}-terms-${version}`,
    role,
    title,
    version,
    summary,
    text,
    hashOf(text),
    isoNow(),
  );
}

const CHANGES = "Changes in this version";

/** Publishes the next version of every agreement; its last clause says what has changed. */
export function publishNextVersions(store: Store, change: string): void {
  const roles = store.all<{ role: string }>("select distinct role from platform_terms");
  store.atOnce(() => {
    for (const { role } of roles) {
      const terms = currentTerms(store, role);
      if (!terms) continue;
      const body: AgreementBody = JSON.parse(terms.body);
      const clauses = body.clauses.filter(({ heading }) => heading !== CHANGES);
      const standing = `This version takes the place of version ${terms.version} on the day you accept it.`;
      clauses.push({
        no: String(clauses.length + 1),
        heading: CHANGES,
        body: [change, standing].filter(Boolean).join(" "),
      });
      publishTerms(store, { ...terms, body: { ...body, clauses } });
    }
  });
}

const acceptanceOf = (store: Store, accountId: string, termsId: string) =>
  store.first<Acceptance>("select * from terms_acceptances where account_id = ? and terms_id = ?", accountId, termsId);

/** Records that a seat accepts its agreement as it stands now; a repeated acceptance keeps the first record. */
export function acceptTerms(store: Store, seat: Seat, name: string, at = isoNow()): Acceptance | undefined {
  const terms = currentTerms(store, seat.role);
  if (!terms) return undefined;
  store.run(
    `insert or ignore into terms_acceptances (id, account_id, terms_id, accepted_name, accepted_at, content_hash)
      values (?, ?, ?, ?, ?, ?)`,
    newId("acceptance"),
    seat.account_id,
    terms.terms_id,
    name,
    at,
    terms.content_hash,
  );
  return acceptanceOf(store, seat.account_id, terms.terms_id);
}

/** Files a contract that both sides have signed. */
export function fileContract(
  store: Store,
  seat: Seat,
  contract: Pick<ExecutedContract, "title" | "reference" | "version"> & {
    body: AgreementBody;
    signatures: Signature[];
  },
): void {
  const text = JSON.stringify(contract.body);
  store.run(
    `insert into executed_contracts
      (id, account_id, title, reference, version, executed_at, body, content_hash, signatures)
      values (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    newId("contract"),
    seat.account_id,
    contract.title,
    contract.reference,
    contract.version,
    contract.signatures.at(-1)?.at ?? isoNow(),
    text,
    hashOf(text),
    JSON.stringify(contract.signatures),
  );
}

/** Newest first. */
export function readTermsAnswers(store: Store): TermsAnswer[] {
  return store.all(`
    select terms_answers.id, kind, text, answered_at, terms_id, members.name, seats.ref from terms_answers
      join seats using (account_id) join members on members.id = seats.member_id order by terms_answers.rowid desc`);
}

function keepAnswer(store: Store, seat: Seat, kind: TermsAnswer["kind"], termsId: string, text: string): void {
  store.run(
    "insert into terms_answers (id, account_id, terms_id, kind, text, answered_at) values (?, ?, ?, ?, ?, ?)",
    newId("answer"),
    seat.account_id,
    termsId,
    kind,
    text,
    isoNow(),
  );
}

function sendPdf(reply: FastifyReply, name: string, file: Uint8Array): FastifyReply {
  return reply
    .type("application/pdf")
    .header("Content-Disposition", `inline; filename="${name}.pdf"`)
    .send(Buffer.from(file));
}

const printed = (agreement: Pick<Terms, "title" | "version" | "body" | "content_hash">) => ({
  title: agreement.title,
  version: agreement.version,
  contentHash: agreement.content_hash,
  body: JSON.parse(agreement.body) as AgreementBody,
});

const pathTo = (...steps: string[]) => `/platform-terms/${steps.map(encodeURIComponent).join("/")}/pdf`;

export function termsRoutes(app: FastifyInstance, house: House): void {
  const { store } = house;
  termsTables(store);

  house.termsRequired = (accountId) => {
    const terms = currentTerms(store, findSeat(store, accountId)?.role ?? "");
    return terms !== undefined && !acceptanceOf(store, accountId, terms.terms_id);
  };

  app.get("/platform-terms/current", async (request) => {
    const { seat } = requireSession(house, request);
    const terms = currentTerms(store, seat.role);
    if (!terms) throw new Refusal(404, "No platform terms apply to your seat.");
    const { body, ...rest } = terms;
    return { ...rest, body_json: JSON.parse(body), pdf_url: pathTo(terms.terms_id) };
  });

  app.get<{ Params: { id: string } }>("/platform-terms/:id/pdf", async (request, reply) => {
    const { seat } = requireSession(house, request);
    const { id } = request.params;
    const terms = store.first<Terms>("select * from platform_terms where terms_id = ? and role = ?", id, seat.role);
    if (!terms) throw new Refusal(404, "That agreement is not on file for your seat.");
    return sendPdf(reply, terms.terms_id, await agreementPdf({ ...printed(terms), documentId: terms.terms_id }));
  });

  app.post("/platform-terms/accept", async (request) => {
    const { seat } = requireSession(house, request);
    const given = asRecord(request.body);
    const name = asText(given.accepted_name).trim();
    const terms = currentTerms(store, seat.role);
    if (!terms || given.terms_id !== terms.terms_id || given.content_hash !== terms.content_hash) {
      throw new Refusal(409, "The platform agreement has changed. Please read the current version.");
    }
    if (given.consent !== true || given.authority_confirmed !== true || name.length < 2 || name.length > 200) {
      throw new Refusal(400, "Please confirm both declarations and enter your full legal name.");
    }
    return acceptTerms(store, seat, name);
  });

  app.post("/platform-terms/request-amendment", async (request) => {
    const { seat } = requireSession(house, request);
    const given = asRecord(request.body);
    const text = asText(given.requested_changes).trim();
    if (text.length < 10) {
      throw new Refusal(400, "Please describe the requested amendment (at least 10 characters).");
    }
    keepAnswer(store, seat, "amendment", asText(given.terms_id), text);
    return {};
  });

  app.post("/platform-terms/decline", async (request) => {
    const { seat, session } = requireSession(house, request);
    const given = asRecord(request.body);
    keepAnswer(store, seat, "declined", asText(given.terms_id), asText(given.reason).trim());
    endSession(store, session.id);
    return {};
  });

  app.get("/platform-terms/history", async (request) => {
    const { seat } = requireSession(house, request);
    const accepted = store.all<Acceptance & Pick<Terms, "title" | "version">>(
      `select terms_acceptances.*, title, version from terms_acceptances join platform_terms using (terms_id)
        where account_id = ? order by terms_acceptances.rowid desc`,
      seat.account_id,
    );
    const contracts = store.all<Omit<ExecutedContract, "body" | "signatures">>(
      `select id, title, reference, version, executed_at from executed_contracts
        where account_id = ? order by executed_at desc`,
      seat.account_id,
    );
    return {
      accepted_platform_terms: accepted.map(({ account_id: _, ...record }) => ({
        ...record,
        pdf_url: pathTo("accepted", record.id),
      })),
      executed_contracts: contracts.map((record) => ({
        ...record,
        status: "executed",
        pdf_url: pathTo("contracts", record.id),
      })),
    };
  });

  app.get<{ Params: { id: string } }>("/platform-terms/accepted/:id/pdf", async (request, reply) => {
    const { seat } = requireSession(house, request);
    const record = store.first<Acceptance & Terms>(
      `select * from platform_terms join terms_acceptances using (terms_id) where id = ? and account_id = ?`,
      request.params.id,
      seat.account_id,
    );
    if (!record) throw new Refusal(404, "That agreement is not on file for your seat.");
    const signature = { name: record.accepted_name, at: record.accepted_at, seat: seatName(seat) };
    const file = await agreementPdf({ ...printed(record), documentId: record.terms_id, signatures: [signature] });
    return sendPdf(reply, `${record.terms_id}-accepted`, file);
  });

  app.get<{ Params: { id: string } }>("/platform-terms/contracts/:id/pdf", async (request, reply) => {
    const { seat } = requireSession(house, request);
    const contract = store.first<ExecutedContract>(
      "select * from executed_contracts where id = ? and account_id = ?",
      request.params.id,
      seat.account_id,
    );
    if (!contract) throw new Refusal(404, "That contract is not on file for your seat.");
    const signatures: Signature[] = JSON.parse(contract.signatures);
    const file = await agreementPdf({ ...printed(contract), documentId: contract.reference, signatures });
    return sendPdf(reply, contract.reference, file);
  });
}

/** Who signs for a seat in starting data. */
export const signatoryOf = (store: Store, seat: Seat, at: string): Signature => ({
  name: findMember(store, seat.member_id)?.name ?? "",
  at,
  seat: seatName(seat),
});
