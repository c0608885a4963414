import { createHash } from "node:crypto";
import { PORTAL_LABELS } from "../../../src/shell/portalNames";
import { findMember, findSeat, portalOf, type Seat } from "../../accounts";
import { jsonRecords } from "../../jsonRecords";
import { isoNow, newId, type Store } from "../../store";
import { fileDocument } from "../../vault/documents";
import { type AgreementBody, agreementPdf, type PrintedAgreement, type Signature } from "./agreementPdf";

export interface Terms {
  terms_id: string;
  role: string;
  title: string;
  version: string;
  summary: string;
  /** The text as JSON, exactly as it is served and hashed. */
  body: string;
  content_hash: string;
}

export interface Acceptance {
  id: string;
  account_id: string;
  terms_id: string;
  accepted_name: string;
  accepted_at: string;
  content_hash: string;
}

/** A contract that both sides have signed, the last one last. */
interface ExecutedContract {
  title: string;
  reference: string;
  version: string;
  body: AgreementBody;
  signatures: Signature[];
}

export const executedContracts = jsonRecords<ExecutedContract>("contract");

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

export function agreementTables(store: Store): void {
  store.createTables(`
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
  `);
}

const hashOf = (text: string) => createHash("sha256").update(text).digest("hex");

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
  store.insert("platform_terms", {
    terms_id: `${role}-terms-${version}`,
    role,
    title,
    version,
    summary,
    body: text,
    content_hash: hashOf(text),
    published_at: isoNow(),
  });
}

const CHANGES = "Changes in this version";

/** Publishes the next version of every agreement; its last clause says what has changed. */
export function publishNextVersions(store: Store, change: string): void {
  const roles = store.all<{ role: string }>("select distinct role from platform_terms");
  store.inTransaction(() => {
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

export const acceptanceOf = (store: Store, accountId: string, termsId: string) =>
  store.first<Acceptance>("select * from terms_acceptances where account_id = ? and terms_id = ?", accountId, termsId);

const fileOfAcceptance = "acceptance ";

/**
 * Records that a seat accepts its agreement as it stands now and files its copy; a repeated acceptance keeps the first
 * record.
 */
export function acceptTerms(store: Store, seat: Seat, name: string): Acceptance | undefined {
  const terms = currentTerms(store, seat.role);
  if (!terms) return undefined;
  const known = acceptanceOf(store, seat.account_id, terms.terms_id);
  if (known) return known;
  const { terms_id, title, version, content_hash } = terms;
  const acceptance: Acceptance = {
    id: newId("acceptance"),
    account_id: seat.account_id,
    terms_id,
    accepted_name: name,
    accepted_at: isoNow(),
    content_hash,
  };
  store.inTransaction(() => {
    store.insert("terms_acceptances", acceptance);
    fileDocument(store, seat, {
      file_id: fileOfAcceptance + acceptance.id,
      folder_id: "F-contracts",
      name: `${terms_id}-accepted.pdf`,
      title: `${title}, version ${version}, accepted`,
      mime: "application/pdf",
      size: 0,
      visibility: "private",
      doc_type: "platform_terms",
      doc_status: "executed",
      uploaded_by: "Zorv Qent",
      words: `${title}, version ${version}, accepted by ${name}`,
    });
  });
  return acceptance;
}

/** What a seat has accepted, the newest first, each with its copy in the Vault. */
export function acceptancesOf(store: Store, accountId: string) {
  return store.all<Acceptance & Pick<Terms, "title" | "version"> & { vault_node_id: string | null }>(
    `select terms_acceptances.*, title, version, (select documents.id from documents where file_id = ? || terms_acceptances.id) as vault_node_id
      from terms_acceptances join platform_terms using (terms_id)
      where account_id = ? order by terms_acceptances.rowid desc`,
    fileOfAcceptance,
    accountId,
  );
}

/** Files a contract that everyone has signed in its client's account. */
export function fileContract(
  store: Store,
  accountId: string,
  { title, reference, version, body, signatures }: ExecutedContract,
): void {
  const signatories = signatures.map(({ name, at, seat }) => ({ name, at, seat }));
  executedContracts.create(store, {
    ...{ title, reference, version, body, signatures: signatories },
    account_id: accountId,
  });
}

/** Members' answers to their terms, the newest first. */
export function readTermsAnswers(store: Store): TermsAnswer[] {
  return store.all(`
    select terms_answers.id, kind, text, answered_at, terms_id, members.name, seats.ref from terms_answers
      join seats using (account_id) join members on members.id = seats.member_id order by terms_answers.rowid desc`);
}

export function keepAnswer(store: Store, seat: Seat, kind: TermsAnswer["kind"], termsId: string, text: string): void {
  store.insert("terms_answers", {
    id: newId("answer"),
    account_id: seat.account_id,
    terms_id: termsId,
    kind,
    text,
    answered_at: isoNow(),
  });
}

const seatName = (seat: Seat) => [PORTAL_LABELS[portalOf(seat)], seat.org_name, seat.ref].filter(Boolean).join(" · ");

/** Who signs for a seat in starting data. */
export const signatoryOf = (store: Store, seat: Seat, at: string): Signature => ({
  name: findMember(store, seat.member_id)?.name ?? "",
  at,
  seat: seatName(seat),
});

/** An agreement's PDF, with the evidence appendix when it was signed. */
export const printAgreement = (
  { title, version, content_hash, body }: Pick<Terms, "title" | "version" | "content_hash" | "body">,
  more: Pick<PrintedAgreement, "documentId" | "signatures">,
): Promise<Uint8Array> => agreementPdf({ title, version, contentHash: content_hash, body: JSON.parse(body), ...more });

export const printContract = ({ title, reference, version, body, signatures }: ExecutedContract) =>
  agreementPdf({
    ...{ title, version, body, signatures },
    documentId: reference,
    contentHash: hashOf(JSON.stringify(body)),
  });

export const findAcceptance = (store: Store, id: string) =>
  store.first<Acceptance & Terms>(
    "select * from platform_terms join terms_acceptances using (terms_id) where id = ?",
    id,
  );

/** An accepted agreement with who accepted it, when and for which seat. */
export function printAcceptance(store: Store, record: Acceptance & Terms): Promise<Uint8Array> {
  const seat = findSeat(store, record.account_id);
  const signature = { name: record.accepted_name, at: record.accepted_at, seat: seat ? seatName(seat) : "" };
  return printAgreement(record, { documentId: record.terms_id, signatures: [signature] });
}

/** The bytes of a Vault file that stands for an accepted agreement; undefined for any other. */
export async function acceptedBytes(store: Store, fileId: string): Promise<Buffer | undefined> {
  const id = fileId.startsWith(fileOfAcceptance) ? fileId.slice(fileOfAcceptance.length) : "";
  const record = findAcceptance(store, id);
  return record && Buffer.from(await printAcceptance(store, record));
}
