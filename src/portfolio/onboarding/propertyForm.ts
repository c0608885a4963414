import { asNumber, asText, firstGiven, type ReplyRecord } from "../../session/requests/replyFields";

export const PROPERTY_CLASSES = [
  { id: "completed", label: "COMPLETED" },
  { id: "off_plan", label: "OFF-PLAN" },
  { id: "land", label: "LAND" },
] as const;

export const OCCUPANCIES = [
  { value: "tenanted", label: "Tenanted (Rental Income)" },
  { value: "vacant", label: "Vacant" },
  { value: "owner_occupied", label: "Owner Occupied / Private Use" },
];

/** A home as it is typed: all are texts but what is ticked. */
export const NEW_PROPERTY = {
  category: "completed" as string,
  title: "",
  project_name: "",
  area: "",
  unit_number: "",
  bedrooms: "2",
  size_sqft: "1500",
  acquisition_price_aed: "",
  current_valuation_aed: "",
  spv_entity: "",
  acquisition_date: "",
  occupancy_status: "tenanted" as string,
  annual_rent_aed: "",
  developer_name: "",
  construction_progress_pct: "45",
  escrow_bank: "",
  /** Only a document tells it. */
  escrow_account: "",
  anticipated_handover_date: "",
  mortgaged: false as boolean,
  debt_outstanding_aed: "",
  lender_name: "",
  interest_rate_pct: "4.75",
  /** The document in the Vault that it was read from. */
  deed_doc_id: "",
};
export type PropertyEntry = typeof NEW_PROPERTY;

/** What a document tells, by the names that the House may give it. */
const FACTS: Partial<Record<keyof PropertyEntry, readonly string[]>> = {
  title: ["title"],
  project_name: ["project_name", "building_name"],
  area: ["area", "community"],
  unit_number: ["unit_number"],
  size_sqft: ["size_sqft"],
  bedrooms: ["bedrooms"],
  acquisition_price_aed: ["purchase_price_aed"],
  current_valuation_aed: ["valuation_aed"],
  category: ["category"],
  spv_entity: ["spv_entity"],
  developer_name: ["developer"],
  escrow_bank: ["escrow_bank"],
  escrow_account: ["escrow_account"],
};

/** What was read from a document takes the place of what was typed; what it doesn't say leaves the field alone. */
export function factsRead(fields: ReplyRecord): Partial<PropertyEntry> {
  const read = Object.entries(FACTS).map(([name, names]) => [name, firstGiven(fields, ...names)] as const);
  return Object.fromEntries(
    read.filter(([, value]) => value && value !== "0").map(([name, value]) => [name, String(value)]),
  );
}

const figure = (text: string) => asNumber(text) ?? 0;
/** An empty text is left out. */
const maybe = (text: string) => text.trim() || undefined;

/** What the House gets: of the blocks for one class of assets only the chosen one's. */
export function propertyBody(entry: PropertyEntry): ReplyRecord {
  const { category, mortgaged, occupancy_status, deed_doc_id } = entry;
  const [project_name, unit_number, price] = [
    entry.project_name.trim(),
    entry.unit_number.trim(),
    figure(entry.acquisition_price_aed),
  ];
  return {
    category,
    title: entry.title.trim() || `${project_name} ${unit_number}`.trim(),
    project_name,
    area: entry.area.trim(),
    unit_number,
    bedrooms: figure(entry.bedrooms),
    size_sqft: figure(entry.size_sqft),
    acquisition_price_aed: price,
    current_valuation_aed: figure(entry.current_valuation_aed) || price,
    acquisition_date: maybe(entry.acquisition_date),
    spv_entity: maybe(entry.spv_entity),
    deed_doc_id: maybe(deed_doc_id),
    financing: mortgaged
      ? {
          mortgaged,
          debt_outstanding_aed: figure(entry.debt_outstanding_aed),
          lender_name: entry.lender_name.trim(),
          interest_rate_pct: figure(entry.interest_rate_pct),
        }
      : { mortgaged, debt_outstanding_aed: 0, interest_rate_pct: 0 },
    ...(category === "completed" && {
      occupancy_status,
      ...(occupancy_status === "tenanted" && { lease_info: { annual_rent_aed: figure(entry.annual_rent_aed) } }),
    }),
    ...(category === "off_plan" && {
      developer_name: maybe(entry.developer_name),
      escrow_bank: maybe(entry.escrow_bank),
      escrow_account: maybe(entry.escrow_account),
      // Nobody has told it: that is not the same as nothing built.
      construction_progress_pct: asNumber(entry.construction_progress_pct),
      anticipated_handover_date: maybe(entry.anticipated_handover_date),
    }),
  };
}

/** Whether there is anything to call it by. */
export const isNamed = ({ title, project_name }: PropertyEntry) => Boolean(asText(title).trim() || project_name.trim());
