/** The House sources an asset that the member wants, or sells one that they hold. */
export type MandateType = "purchase" | "disposal";

/** The House's operation that records a mandate of each type. */
export const MANDATE_OPERATIONS = {
  purchase: "client.mandate.create",
  disposal: "client.disposals.submit",
} as const satisfies Record<MandateType, string>;

/** What a member wants to buy. Money is in whole AED, sizes are in square feet. */
export interface PurchaseRequirement {
  /** "apartment", "villa", "townhouse", "penthouse", "land", "commercial", or "" for any. */
  property_type: string;
  /** "either", "ready" or "offplan". */
  tenure: string;
  /** Communities, in the member's order. */
  areas: string[];
  budget_min: number | null;
  budget_max: number | null;
  /** 0 is a studio. */
  beds_min: number | null;
  beds_max: number | null;
  size_min: number | null;
  size_max: number | null;
  /** As the member says it: "Immediate", "Q4 2027". */
  completion_by: string;
  payment_plan_pref: string;
  /** "cash", "mortgage" or "". */
  funding: string;
  /** "occupancy", "investment" or "". */
  purpose: string;
  /** "yield", "appreciation", "either", or "" for a balance. */
  objective: string;
  urgency: string;
  view_pref: string;
  floor_pref: string;
  developers: string[];
  projects: string[];
  hard_constraints: string[];
  preferences: string[];
  /** Wishes for view, floor and layout. */
  specifications_summary: string;
  /** The member's conditions and instructions. */
  sourcing_conditions: string;
  /** The words that the draft came from. */
  draft_source: string;
}

/** The asset that a member sells, and on which terms. All are texts, and figures are digits alone. */
export interface DisposalMandate {
  /** "residential", "villa", "townhouse", "penthouse", "land" or "commercial". */
  asset_class: string;
  community: string;
  /** The building, project, sub-community or frond. */
  building: string;
  unit_no: string;
  plot_no: string;
  beds: string;
  baths: string;
  size_sqft: string;
  /** How it is held: "Sole Freehold", through a company, with a mortgage. */
  ownership_details: string;
  /** As printed on the deed. */
  title_deed_ref: string;
  asking_price_aed: string;
  /** What the member expects it to be worth, or the least they would take. */
  expectation_aed: string;
  disposal_timeline: string;
  /** One of `MARKETING_CHANNEL_OPTIONS`. */
  marketing_preferences: string;
  /** Instructions for marketing, occupancy and viewings. */
  notes: string;
  /** The title deed in the vault. */
  deed_node_id: string;
}

/** The draft of each type. */
export interface MandateDrafts {
  purchase: PurchaseRequirement;
  disposal: DisposalMandate;
}

/** How a property may be marketed. Each is its own label. */
export const MARKETING_CHANNEL_OPTIONS = [
  "Off-Market Private Placement",
  "Discreet Qualified Buyer Network",
  "Curated Zorv Qent Book Campaign",
] as const;

/** How a mandate stands, as its status chip shows it. */
export const MANDATE_LIFECYCLE: Readonly<Record<string, { label: string; tone: string }>> = {
  draft: { label: "DRAFT", tone: "gold" },
  active: { label: "ACTIVE", tone: "green" },
  paused: { label: "PAUSED", tone: "amber" },
  fulfilled: { label: "FULFILLED", tone: "green" },
  expired: { label: "EXPIRED", tone: "dim" },
  withdrawn: { label: "WITHDRAWN", tone: "dim" },
};

/** The tone of each status that the House gives a disposal; any other is dim. */
export const DISPOSAL_STATUS_TONES: Readonly<Record<string, string>> = {
  submitted: "gold",
  verified: "gold",
  figure_issued: "amber",
  mandate_sent: "blue",
  listed: "green",
  delisted: "dim",
  declined: "red",
  withdrawn: "dim",
};

/** Stands in an empty brief. */
export const MANDATE_BRIEF_EXAMPLE =
  "e.g. I want a two-bedroom apartment in Dubai Marina or Business Bay, under AED 3 million, preferably completing within 18 months with a strong payment plan.";
