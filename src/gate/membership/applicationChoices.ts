import type { FieldOption } from "../../ui/fields/Field";

export const BUSINESS_NATURES: readonly FieldOption[] = [
  { value: "private_investor", label: "Private Investor" },
  { value: "family_office", label: "Family Office" },
  { value: "fund", label: "Fund / Institutional" },
  { value: "brokerage", label: "Brokerage" },
  { value: "developer", label: "Developer" },
  { value: "corporate_client", label: "Corporate Client" },
];

/** The natures that apply in a company's name. */
const companyNatures = ["brokerage", "developer", "fund", "corporate_client"];

export const isCompanyNature = (nature: string) => companyNatures.includes(nature);

/** The nature that an address asks for, or the default when it names none of ours. */
export const presetNature = (asked: string) =>
  BUSINESS_NATURES.some(({ value }) => value === asked) ? asked : "private_investor";

export const INTEREST_OPTIONS: readonly FieldOption[] = [
  { value: "residential", label: "Residential" },
  { value: "commercial", label: "Commercial" },
  { value: "off-plan", label: "Off-Plan" },
  { value: "ready", label: "Ready" },
  { value: "investment", label: "Investment" },
  { value: "corporate-services", label: "Corporate Services" },
];

export const BUDGET_RANGES = [
  "Under AED 2M",
  "AED 2M – 10M",
  "AED 10M – 50M",
  "AED 50M – 250M",
  "Above AED 250M",
  "Not applicable",
] as const;

/** What an applicant reads after applying and after confirming. */
export const REQUEST_RECEIVED_TEXT =
  "Thank you. If this request can be taken forward, the Desk will contact you at the address provided.";
