/** One phase of a project's delivery plan. */
export interface BriefMilestone {
  phase: string;
  title: string;
  timeline: string;
  deliverable: string;
  status: string;
  detail: string;
}

/** A project's blueprint, which fills up as the member talks to the Corporate Desk. Other members pass through it. */
export interface CorporateBrief {
  title: string;
  workflow_stage: "discovery" | "requirements" | "confirmation" | "blueprint" | "amendment" | "submitted";
  division: "Dravelin Group" | "Dravelin Engineering" | "Dravelin Investments" | "";
  business_type: string;
  objective: string;
  scope: string;
  jurisdiction: string;
  target_market: string;
  /** Stakeholders or scale. */
  users: string;
  /** How far the member's venture is, not the conversation about it. */
  stage: string;
  timeline: string;
  /** The member's own envelope. */
  budget: string;
  services: string[];
  platforms: string[];
  deliverables: string[];
  confirmed_requirements: string[];
  assumptions: string[];
  unanswered_questions: string[];
  architecture: string;
  feasibility_risks: string;
  /** Preliminary and not binding. */
  indicative_estimate: string;
  obstacles: string;
  recommendation: string;
  milestones: BriefMilestone[];
  /** The fields that the member wrote by hand, which no reply may overwrite unasked. */
  user_edited_fields: string[];
  /** 0 to 100. */
  completeness: number;
}

/** The line that carries a blueprint in a reply, as the model is taught to write it. */
export const BRIEF_SCHEMA =
  '§BRIEF§{"title":"…","workflow_stage":"discovery|requirements|confirmation|blueprint","division":"Dravelin Engineering|Dravelin Group|Dravelin Investments","business_type":"…","objective":"…","scope":"…","jurisdiction":"…","target_market":"…","users":"…","stage":"…","timeline":"…","budget":"…","services":["…"],"platforms":[],"deliverables":["…"],"confirmed_requirements":["…"],"assumptions":["…"],"unanswered_questions":["…"],"architecture":"…","feasibility_risks":"…","indicative_estimate":"…","obstacles":"…","recommendation":"…","milestones":[{"phase":"Discovery","title":"…","timeline":"…","deliverable":"…","status":"pending","detail":"…"}],"completeness":0}';

/** What the model needs of a blueprint: all that it may write there. */
const TOLD_KEYS = [...BRIEF_SCHEMA.matchAll(/"(\w+)":/g)].flatMap(([, key = ""]) =>
  key === "completeness" ? [] : key,
);

const isEmpty = (value: unknown) => value === "" || (Array.isArray(value) && value.length === 0);

/** A blueprint as the model reads it: whole, but for what is empty. */
export function briefJson(brief: Partial<CorporateBrief> | null | undefined): string {
  try {
    const told = Object.entries(brief ?? {}).filter(([, value]) => !isEmpty(value));
    return JSON.stringify(Object.fromEntries(told), TOLD_KEYS);
  } catch {
    return "{}";
  }
}

/** Where the sheet calls a field otherwise. */
const NAMES_ON_SHEET = new Map([
  ["users", "stakeholders"],
  ["unanswered_questions", "open questions"],
]);

/** With these words the member changes a field that they have typed by hand. */
export const wordsToChange = (field: string): string =>
  `Change the ${NAMES_ON_SHEET.get(field) ?? field.replaceAll("_", " ")} to …`;

/** How a reply amends the blueprint that it is shown, whose `user_edited_fields` are those that it can't change. */
export function amendingRules({ user_edited_fields = [] }: Partial<CorporateBrief>): string {
  const rules = `- §BRIEF§ holds only the keys that change; the others stay as they are. Write a list that changes whole, with all its entries; "" or [] empties a key.`;
  const words = user_edited_fields.map((field) => `"${wordsToChange(field)}"`).join(", ");
  return words
    ? `${rules}\n- Some fields were typed by hand, and stay whatever you write. Only the member's own words change them, so give them these: ${words}.`
    : rules;
}

/** What the corporate desk offers, for replies that don't carry the whole knowledge base. */
export const CORPORATE_SERVICES_SUMMARY = `ZORV QENT Corporate Services (delivered with Dravelin AG, Zug & Dravelin International LLC FZ, Dubai):
- Dravelin Engineering: AI Engineering & Consultancy, White-Label Platform Delivery (TOLVA AI for enterprise AI/software, MERANT AI for clinical/healthcare, ORDEL AI for capital markets/treasury/ledger).
- Dravelin Group: Strategic Procurement & Corporate Mandates (commodities, industrial supply, CIF/FOB/DDP), Company Establishment & Structuring (UAE, Switzerland, Delaware, global SPVs), Corporate Infrastructure & Banking Coordination, International Market Entry, Residency & Substance.
- Dravelin Investments: Investment Mandate & Origination, Co-Investment & Structured Capital.`;
