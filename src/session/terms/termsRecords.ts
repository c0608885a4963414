import { askHouse } from "../requests/askHouse";
import { asList, asRecord, asText, firstText } from "../requests/replyFields";

export interface AgreementClause {
  number: string;
  heading: string;
  body: string;
}

/** The platform agreement written for one kind of seat. A text that the House didn't send is "". */
export interface PlatformTerms {
  terms_id: string;
  title: string;
  version: string;
  role: string;
  summary: string;
  preamble: string;
  parties_note: string;
  clauses: AgreementClause[];
  consent_wording: string;
  authority_wording: string;
  /** The digest that the House pins to this exact text. It goes back unchanged with the acceptance. */
  content_hash: string;
  pdf_url: string;
}

export interface TermsAcceptanceRequest {
  terms_id: string;
  content_hash: string;
  accepted_name: string;
  consent: true;
  authority_confirmed: true;
}

function readClause(value: unknown, position: number): AgreementClause {
  const clause = asRecord(value);
  const number = clause.no ?? clause.num ?? clause.number ?? position + 1;
  return {
    number: String(number),
    heading: firstText(clause, "heading", "title"),
    body: firstText(clause, "body", "text"),
  };
}

/** The agreement in force for the member's seat. Fails where there is none to read: nobody signs an empty page. */
export async function fetchPlatformTerms(signal?: AbortSignal): Promise<PlatformTerms> {
  const otherwise = (status: number) => `Unable to load platform agreement (${status})`;
  const reply = asRecord(await askHouse("/platform-terms/current", { signal, otherwise }));
  const body = asRecord(reply.body_json);
  const terms = {
    terms_id: firstText(reply, "terms_id", "id"),
    title: asText(reply.title),
    version: asText(reply.version),
    role: asText(reply.role),
    summary: asText(reply.summary),
    preamble: asText(body.preamble),
    parties_note: asText(body.parties_note),
    clauses: asList(body.clauses).map(readClause),
    consent_wording:
      asText(body.consent_wording) ||
      "I confirm that I have read, understood, and agree to be bound electronically by these Zorv Qent platform terms.",
    authority_wording:
      asText(body.authority_wording) ||
      "I confirm that I am the authorised holder of this account (or duly authorised representative of my organisation) with full authority to accept these terms.",
    content_hash: asText(reply.content_hash),
    pdf_url: asText(reply.pdf_url),
  };
  const texts = [terms.preamble, ...terms.clauses.flatMap(({ heading, body }) => [heading, body])];
  if (![terms.terms_id, terms.pdf_url, ...texts].some(Boolean)) throw new Error();
  return terms;
}

/** What the agreement calls a seat. The gate and the sign-in screens use words of their own. */
export const SEAT_LABELS: Readonly<Record<string, string>> = {
  agent: "Associate Agent",
  broker: "Partner Brokerage",
  developer: "Developer Partner",
  client: "Private Client",
  investor: "Capital / Limited Partner",
};

export function seatLabel(role: string): string {
  return (Object.hasOwn(SEAT_LABELS, role) && SEAT_LABELS[role]) || role || "Member";
}

/** Partners may ask the Deal Desk for other wording. */
export function isPartnerSeat(role: string): boolean {
  return ["agent", "broker", "developer"].includes(role.toLowerCase());
}
