/** Stands in a contract's text where the House has yet to record a detail. */
export const PENDING_PLACEHOLDER = "[to be provided — pending]";

/** Rows of cell texts; the first row is the header. */
export type ContractTableRows = readonly (readonly string[])[];

export interface ContractParty {
  role?: string;
  name?: string;
  details?: readonly (readonly [label: string, value: string])[];
}

/** A numbered text, or a table. */
export interface ContractParagraph {
  num?: string;
  text?: string;
  rows?: ContractTableRows;
}

export interface ContractClause {
  num?: string;
  heading?: string;
  paras?: readonly ContractParagraph[];
}

export interface ContractSchedule {
  id?: string;
  title?: string;
  intro?: string;
  rows?: ContractTableRows;
  notes?: readonly string[];
}

export interface ContractContent {
  title?: string;
  effective_date_text?: string;
  parties?: readonly ContractParty[];
  recitals?: readonly string[];
  clauses?: readonly ContractClause[];
  schedules?: readonly ContractSchedule[];
}

/** A contract as a portal passes it in. */
export interface ContractRecord {
  id: string;
  title?: string;
  reference?: string;
  version?: string;
  content?: ContractContent;
  /** The digest that the House pins to the content. It goes back unchanged with the acceptance. */
  content_hash?: string;
  consent_wording?: string;
  /** False while the contract can't be accepted yet. */
  acceptable?: boolean;
  status?: string;
  /** "filed", "not_started", or anything else while filing is pending. */
  filing_status?: string;
  documents?: readonly { node_id: string }[];
}

export interface ContractAcceptancePayload {
  contract_id: string;
  content_hash: string;
  consent: true;
  authority: true;
  /** Lets the House recognise a repeated attempt as the same acceptance. */
  idempotency_key: string;
}

/** What the House tells of an accepted contract. */
export type ContractAcceptanceResult = Pick<ContractRecord, "reference" | "version" | "status" | "filing_status">;
