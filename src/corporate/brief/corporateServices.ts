/*
 * Turns whatever names a service, be it a slug, a label or free words, into the text shown on
 * screen. The input is first normalised to a key and looked up in the label table; several keys
 * share one label, so different slugs can end in the same text. What the table doesn't know is
 * either shown as written or, if it looks like a slug, split into capitalised words. The catalog
 * is a separate list whose wording differs in places from the table's labels.
 */
import { plainText } from "../../chat/directives/payloadFields";
import { isEllipsis, withoutInternalNames } from "./briefValues";

/** What each service is called on screen, by the names under which catalogs and models know it. */
export const CORPORATE_SERVICE_LABELS: Readonly<Record<string, string>> = {
  flagship_core: "AI Engineering & Consultancy",
  ai_systems: "AI Engineering & Consultancy",
  ai_engineering: "AI Engineering & Consultancy",
  ai_consultancy: "AI Engineering & Consultancy",
  veyra_flash: "Veyra Flash Market & Orderflow Desk",
  market_event_orderflow: "Market, Event & Orderflow Desk",
  veyra_md: "Veyra MD Longevity & Medical Dossier Office",
  longevity_medical_dossier: "Longevity & Medical Dossier Office",
  tolva: "Tolva Zero-Training Memory Vault",
  tolva_vault: "Tolva Zero-Training Memory Vault",
  sovereign_memory_vault: "Sovereign Memory & Zero-Training Vault",
  tolva_x: "Tolva X Venture & Portfolio Engineering",
  venture_build_portfolio: "Venture Build & Portfolio Engineering",
  family_office_ma: "Family Office & M&A Architecture",
  family_office: "Family Office & M&A Architecture",
  global_procurement_credit: "Global Procurement & Private Credit",
  global_procurement: "Global Procurement & Private Credit",
  private_credit: "Global Procurement & Private Credit",
  white_label: "White-Label Platform Delivery",
  whitelabel: "White-Label Platform Delivery",
  sourcing: "Strategic Procurement & Corporate Mandates",
  procurement: "Strategic Procurement & Corporate Mandates",
  strategic_procurement: "Strategic Procurement & Corporate Mandates",
  corporate_mandates: "Strategic Procurement & Corporate Mandates",
  business_establishment: "Company Establishment & Structuring",
  establishment: "Company Establishment & Structuring",
  company_formation: "Company Establishment & Structuring",
  corporate_structuring: "Company Establishment & Structuring",
  corporate_infrastructure: "Corporate Infrastructure & Banking Coordination",
  infrastructure: "Corporate Infrastructure & Banking Coordination",
  market_entry: "International Market Entry & Licensing",
  residency_tax: "Residency, Visa & Substance Coordination",
  residency: "Residency, Visa & Substance Coordination",
  investments: "Investment Mandate & Origination",
  investment_project: "Investment Mandate & Origination",
  investment_mandate: "Investment Mandate & Origination",
  dravelin_global: "Dravelin Group",
  dravelin_group: "Dravelin Group",
  dravelin_engineering: "Dravelin Engineering",
  dravelin_ai: "Dravelin Engineering",
  dravelin_investments: "Dravelin Investments",
};

/** The services that a member can choose from for their project. */
export const CORPORATE_SERVICE_CATALOG: readonly string[] = [
  "Market, Event & Orderflow Desk (Veyra Flash)",
  "Longevity & Medical Dossier Office (Veyra MD)",
  "Sovereign Memory & Zero-Training Vault (Tolva)",
  "Venture Build & Portfolio Engineering (Tolva X)",
  "Family Office & M&A Architecture",
  "Global Procurement & Private Credit",
  "AI Engineering & Consultancy",
  "White-Label Platform Delivery",
  "Strategic Procurement & Corporate Mandates",
  "Company Establishment & Structuring",
  "Corporate Infrastructure & Banking Coordination",
  "International Market Entry & Licensing",
  "Investment Mandate & Origination",
];

/** The words that stay in capitals when a slug is turned into words. */
export const CORPORATE_ACRONYMS: ReadonlySet<string> = new Set(
  "AI MD UAE KYC AML ERP CRM API RAG FX NDA LLC AG FZ ISO SOC EOI SPV RFQ RFP CIF FOB DDP UK DIFC ADGM M&A G10".split(
    " ",
  ),
);

/**
 * The acronym set is written in capitals, so the piece is raised before the lookup: "kyc" stays
 * "KYC", while "review" becomes "Review".
 */
function wordOfSlug(piece: string): string {
  const capitals = piece.toUpperCase();
  return CORPORATE_ACRONYMS.has(capitals) ? capitals : capitals.slice(0, 1) + piece.slice(1).toLowerCase();
}

/** What a service is called on screen, given its slug, its label or a member's own words. */
export function formatCorporateServiceLabel(service: unknown): string {
  const text = plainText(service).trim();
  if (isEllipsis(text)) return "";
  // Spaces and hyphens become underscores before other signs are dropped, so "White label" and
  // "ai-systems" reach the keys white_label and ai_systems. In the other order the hyphen would be
  // lost and "ai-systems" would become "aisystems".
  const key = text
    .toLowerCase()
    .replace(/[\s-]+/g, "_")
    .replace(/[^a-z0-9_]/g, "");
  // The own-property check keeps inherited members out: for "constructor" a plain lookup would
  // find a function of Object.prototype and return it as the label.
  const label = Object.hasOwn(CORPORATE_SERVICE_LABELS, key) && CORPORATE_SERVICE_LABELS[key];
  if (label) return label;
  const shown = withoutInternalNames(text);
  // Text without an underscore stays as written unless it is a single run of lower-case letters,
  // digits and hyphens. So "Bespoke advisory" and finished labels pass unchanged, and so does
  // empty text, while "constructor" and "kyc-aml_review" go on to be split.
  if (!shown.includes("_") && !/^[a-z0-9-]+$/.test(shown)) return shown;
  // Leading or doubled separators leave empty pieces, which are filtered out so that they don't
  // become stray spaces.
  return shown
    .split(/[_\s-]+/)
    .filter(Boolean)
    .map(wordOfSlug)
    .join(" ");
}
