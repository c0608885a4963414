/**
 * Defines the kinds of commercial property and land, each with the list of fields that describe
 * it, and tells from an asset class whether it is commercial, land or both. Small builders turn
 * short argument lists into field and subtype records; these are gathered in one list and then
 * indexed by key. The form draws its controls from that index, the summary takes its labels from
 * it, and the commercial test looks for asset classes in it. A new entry therefore reaches all
 * three, while the land test keeps a list of names of its own that must be extended by hand.
 */
type FieldType = "number" | "text" | "select" | "date";

/**
 * The form turns each one into a control. "select" and "number" have controls of their own; "text"
 * and "date" share the text field, which is given the type.
 */
export interface SubtypeField {
  /** The record's member that holds the value. */
  key: string;
  /**
   * Shown beside the control. For fields made by the builder below, an ending of space and star
   * also makes the field required: "Plot Area (SQFT) *" does, "Plot Area (SQFT)" does not.
   */
  label: string;
  type: FieldType;
  /**
   * Present only when true; an optional field lacks the member altogether.
   */
  required?: boolean;
  /**
   * The smallest step of a number, as the text the input expects. Where it is missing the form
   * uses "any", so that decimals are not refused.
   */
  step?: string;
  /**
   * An example for an empty control. The select control is not given one, as it begins with its
   * own "— Select —".
   */
  placeholder?: string;
  /**
   * Each text is both what is shown and what is stored. Rewording one leaves records that hold the
   * old text without a matching choice. The form adds the empty choice itself, so it does not
   * belong here.
   */
  options?: readonly string[];
}

export interface CommercialSubtype {
  /**
   * Must be in lower case and unique: asset classes are lowered before they are looked up, and of
   * two entries with the same key the index would keep only the later one.
   */
  key: string;
  /**
   * What the summary shows in place of the key: "retail_shop" reads "Retail Shop".
   */
  label: string;
  /**
   * The asset class tests below do not read this; they go by names. Marking a new kind as land
   * here does not make the land test accept it.
   */
  category: "land" | "commercial";
  description: string;
  /**
   * Controls appear in this order. Within one kind the keys must differ, because each one names
   * both the control and the member of the record that it writes.
   */
  fields: readonly SubtypeField[];
}

/** A required field is marked by the star of its label. */
const field =
  (type: FieldType) =>
  (key: string, label: string, placeholder?: string, step?: string): SubtypeField => ({
    key,
    label,
    type,
    ...(label.endsWith(" *") && { required: true }),
    ...(step && { step }),
    ...(placeholder && { placeholder }),
  });
/**
 * The fourth argument is the step: "0.01" for a floor area ratio, "0.1" for metres and service
 * charges. Without it any decimal is allowed.
 */
const number = field("number");
/**
 * Also used where an answer mixes figures with words or signs, such as a floor level of "Ground,
 * Level 2" or a height of "G+4P+15", which a number field could not hold.
 */
const text = field("text");
const date = field("date");
/**
 * Everything after the label is an option, so there is no room for a placeholder or a step. A star
 * in the label has no effect here, since this does not go through the builder above.
 */
const choice = (key: string, label: string, ...options: string[]): SubtypeField => ({
  key,
  label,
  type: "select",
  options,
});
/**
 * One object shared by the shop, unit, office, warehouse, industrial and showroom kinds, so a
 * change reaches all six. Mixed-use, whole buildings and hospitality store other choices under the
 * same key.
 */
const occupancy = choice("occupancy_status", "Occupancy Status", "Vacant", "Tenanted", "Owner Occupied");

/**
 * The category comes last so that it can be left out; only the two kinds of land pass it.
 */
const subtype = (
  key: string,
  label: string,
  description: string,
  fields: readonly SubtypeField[],
  category: CommercialSubtype["category"] = "commercial",
): CommercialSubtype => ({ key, label, category, description, fields });

/**
 * The "office" entry must stay, because the form falls back to it for an unknown kind. Keys are
 * shared across kinds on purpose of meaning: "size_sqft" is the built-up area wherever it occurs,
 * and the form copies it to "bua_sqft" on each change. Areas of land use "plot_size_sqft" instead
 * and are not copied.
 */
const SUBTYPES = [
  subtype(
    "commercial_land",
    "Commercial Land",
    "Land on which shops, offices or other business premises may be built",
    [
      number("plot_size_sqft", "Plot Area (SQFT) *", "e.g. 50000"),
      text("title_deed_no", "Title Deed No.", "DLD / ADREC Deed No."),
      text("permitted_use", "Permitted Use", "Commercial / Office / Retail"),
      text("zoning", "Zoning Classification", "e.g. Commercial C-1"),
      number("far", "FAR (Floor Area Ratio)", "e.g. 3.5", "0.01"),
      number("gfa_sqft", "Permitted GFA (SQFT)", "e.g. 175000"),
      text("height_allowance", "Height Allowance", "e.g. G+4P+15"),
      text("permit_no", "Permit Reference No.", "Authority reference"),
      text("permit_authority", "Permit Authority", "DM / DDA / Trakhees"),
      date("permit_expiry", "Permit Expiry Date"),
      text("infrastructure_status", "Infrastructure Status", "DEWA, Road access, Substation ready"),
      number("ask_price", "Asking Price (AED) *", "e.g. 45000000"),
    ],
    "land",
  ),
  subtype(
    "development_plot",
    "Development Plot",
    "A plot with permitted floor area, for a developer to build on",
    [
      number("plot_size_sqft", "Plot Area (SQFT) *", "e.g. 40000"),
      number("gfa_sqft", "Permitted GFA (SQFT) *", "e.g. 160000"),
      number("far", "FAR (Floor Area Ratio)", "e.g. 4.0", "0.01"),
      text("zoning", "Zoning", "e.g. Mixed-Use / Residential"),
      text("permitted_use", "Permitted Use", "e.g. Residential G+2P+12"),
      text("height_allowance", "Height Allowance", "e.g. G+2P+12"),
      text("title_deed_no", "Title Deed No.", "Title Deed No."),
      text("permit_no", "Construction Permit No.", "Permit No."),
      number("construction_cost_per_sqft_aed", "Construction Cost PSF (AED)", "e.g. 650"),
      number("timeline_months", "Timeline (Months)", "e.g. 30"),
      number("target_sale_psf_aed", "Target GDV / Sale PSF (AED)", "e.g. 2400"),
      number("ask_price", "Asking Price (AED) *", "e.g. 80000000"),
    ],
    "land",
  ),
  subtype("retail_shop", "Retail Shop", "A shop, restaurant or other place open to the street or a mall", [
    number("size_sqft", "Unit BUA (SQFT) *", "e.g. 2500"),
    number("frontage_m", "Frontage (Meters)", "e.g. 12.5", "0.1"),
    number("clearance_height_m", "Ceiling Clearance (Meters)", "e.g. 5.5", "0.1"),
    text("permitted_use", "Permitted Retail Use", "General Retail / F&B / Pharmacy / Boutique"),
    choice("fitout_condition", "Fit-out Condition", "Shell & Core", "Fitted", "F&B Fitted", "Turnkey"),
    number("power_capacity_kw", "Power Capacity (kW)", "e.g. 80"),
    choice(
      "grease_trap_provision",
      "Grease Trap / F&B Provision",
      "Yes — Installed",
      "Yes — Provision Only",
      "No / Not Applicable",
    ),
    occupancy,
    number("current_rent_aed", "Current / Target Rent (AED/yr)", "e.g. 450000"),
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 6500000"),
  ]),
  subtype("commercial_unit", "Commercial Unit", "A unit for a practice, an agency or other services", [
    number("size_sqft", "Unit BUA (SQFT) *", "e.g. 1800"),
    number("frontage_m", "Frontage (Meters)", "e.g. 8.0", "0.1"),
    text("permitted_use", "Permitted Commercial Use", "Commercial / Clinic / Financial / Agency"),
    choice("fitout_condition", "Fit-out Condition", "Shell & Core", "Fitted", "Turnkey"),
    text("floor_number", "Floor Level", "e.g. Ground, Level 2"),
    number("parking_bays", "Allocated Parking Bays", "e.g. 3"),
    number("service_charge_psf", "Service Charge PSF (AED)", "e.g. 18.5", "0.1"),
    occupancy,
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 3200000"),
  ]),
  subtype("office", "Office Space", "Office space on one floor or several", [
    number("size_sqft", "Office BUA (SQFT) *", "e.g. 4200"),
    choice(
      "fitout_condition",
      "Fit-out Condition",
      "Shell & Core",
      "Category A",
      "Semi-Fitted",
      "Fully Fitted",
      "Furnished",
    ),
    choice("building_grade", "Building Grade", "Prime", "Grade A", "Grade B"),
    text("floor_number", "Floor Level", "e.g. High Floor / Penthouse Floor"),
    number("parking_bays", "Allocated Parking Bays", "e.g. 8"),
    number("service_charge_psf", "Service Charge PSF (AED)", "e.g. 24", "0.1"),
    occupancy,
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 9500000"),
  ]),
  subtype("warehouse", "Warehouse", "Storage with loading bays and power", [
    number("size_sqft", "Built-up Area / BUA (SQFT) *", "e.g. 15000"),
    number("plot_size_sqft", "Plot Area (SQFT)", "e.g. 25000"),
    number("loading_bays_count", "Loading Bays Count", "e.g. 2"),
    number("clearance_height_m", "Eaves / Clearance Height (Meters)", "e.g. 10", "0.1"),
    number("power_capacity_kw", "Power Capacity (kW) *", "e.g. 150"),
    text("permit_no", "Civil Defence / Industrial Permit No.", "DCD Approval Ref"),
    occupancy,
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 12000000"),
  ]),
  subtype("industrial", "Industrial Unit / Facility", "A factory, a workshop or a light industrial unit", [
    number("size_sqft", "Built-up Area / BUA (SQFT) *", "e.g. 35000"),
    number("plot_size_sqft", "Plot Area (SQFT)", "e.g. 60000"),
    number("loading_bays_count", "Loading Bays / Access Doors", "e.g. 4"),
    number("clearance_height_m", "Clearance Height (Meters)", "e.g. 11.0", "0.1"),
    number("power_capacity_kw", "Connected Power (kW) *", "e.g. 500"),
    text("crane_capacity_tons", "Overhead Crane / Floor Load (Tons)", "e.g. 10T Crane, 50 kN/m²"),
    text("zoning", "Zoning / Industrial Authority", "e.g. JAFZA / DAFZA / DIC Light Industrial"),
    occupancy,
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 28000000"),
  ]),
  subtype("showroom", "Showroom", "Display space with a glass front", [
    number("size_sqft", "Ground BUA (SQFT) *", "e.g. 8500"),
    number("mezzanine_area_sqft", "Mezzanine Area (SQFT)", "e.g. 3000"),
    number("frontage_m", "Glass Frontage (Meters)", "e.g. 25.0", "0.1"),
    choice(
      "road_exposure",
      "Road Exposure",
      "Prime Highway (SZR / SMBR)",
      "Corner High-Street",
      "Internal Main Avenue",
    ),
    number("clearance_height_m", "Clearance Height (Meters)", "e.g. 6.5", "0.1"),
    number("power_capacity_kw", "Power Capacity (kW)", "e.g. 120"),
    number("parking_bays", "Dedicated Customer Parking", "e.g. 15"),
    choice("fitout_condition", "Fit-out Condition", "Shell & Core", "Fitted", "Luxury Turnkey"),
    occupancy,
    number("ask_price", "Asking Price / Rent (AED) *", "e.g. 22000000"),
  ]),
  subtype("mixed_use", "Mixed-Use Property", "One building with homes, offices and shops", [
    number("size_sqft", "Total GFA / BUA (SQFT) *", "e.g. 120000"),
    number("plot_size_sqft", "Plot Area (SQFT)", "e.g. 35000"),
    text("permitted_mix", "Permitted Mix Component", "e.g. Retail 20% / Office 30% / Residential 50%"),
    number("floor_count", "Number of Floors", "e.g. 14"),
    number("total_units", "Total Units Count", "e.g. 96"),
    choice("occupancy_status", "Occupancy Status", "100% Tenanted", "Partially Tenanted", "Vacant", "Under Handover"),
    number("annual_income_aed", "Disclosed Annual Income / NOI (AED)", "e.g. 8400000"),
    number("ask_price", "Asking Price (AED) *", "e.g. 110000000"),
  ]),
  subtype("commercial_building", "Commercial Building", "A whole building let to businesses", [
    number("size_sqft", "Total BUA (SQFT) *", "e.g. 85000"),
    number("plot_size_sqft", "Plot Area (SQFT)", "e.g. 22000"),
    number("floor_count", "Number of Floors", "e.g. 9"),
    choice("fitout_condition", "Fit-out Condition", "Fully Fitted", "Shell & Core", "Semi-Fitted"),
    number("parking_bays", "Total Parking Bays", "e.g. 110"),
    choice(
      "occupancy_status",
      "Occupancy Status",
      "Single Corporate Tenant",
      "Multi-Tenanted",
      "Vacant / Refurbishment Target",
    ),
    number("annual_income_aed", "Disclosed Annual Rent / NOI (AED)", "e.g. 6200000"),
    number("ask_price", "Asking Price (AED) *", "e.g. 75000000"),
  ]),
  subtype("hospitality", "Hospitality / Hotel Asset", "A hotel, a resort or serviced residences", [
    number("room_keys_count", "Room Keys Count *", "e.g. 180"),
    number("size_sqft", "Built-up Area / BUA (SQFT) *", "e.g. 140000"),
    choice(
      "star_rating",
      "Positioning / Star Rating",
      "5-Star Luxury",
      "4-Star Upscale",
      "Boutique Luxury",
      "Serviced Residences",
      "3-Star Midscale",
    ),
    text("operator_status", "Operator / Brand Agreement", "e.g. Unencumbered / International Flag / Vacant on Sale"),
    number("fb_outlets_count", "F&B Outlets Count", "e.g. 3"),
    choice(
      "occupancy_status",
      "Operational Status",
      "Fully Operational",
      "Under Renovation",
      "Newly Handed Over / Unbranded",
    ),
    number("annual_income_aed", "Disclosed Annual RevPAR / EBITDA (AED)", "e.g. 14500000"),
    number("ask_price", "Asking Price (AED) *", "e.g. 210000000"),
  ]),
];

/** The kinds of commercial property and land that the House deals in, each with what describes it. */
export const COMMERCIAL_SUBTYPES: Readonly<Record<string, CommercialSubtype>> = Object.fromEntries(
  SUBTYPES.map((each) => [each.key, each]),
);

/**
 * Evens out case and outer spaces, so "Office " becomes "office"; null and undefined become an
 * empty text. Inner spaces stay, so "Commercial Land" becomes "commercial land" and does not match
 * "commercial_land".
 */
const plain = (assetClass: unknown) =>
  String(assetClass ?? "")
    .trim()
    .toLowerCase();

/** Land for building may count as both; who must choose asks for land first. */
export const isLandAssetClass = (assetClass: unknown): boolean =>
  ["land", "permitted_land", "commercial_land", "development_plot"].includes(plain(assetClass));

/**
 * "commercial" and "retail" are broad classes without an entry in the index, hence their own list.
 * The index also holds the two kinds of land, so "development_plot" is both commercial and land,
 * while "permitted_land" is land only.
 */
export const isCommercialAssetClass = (assetClass: unknown): boolean =>
  ["commercial", "retail"].includes(plain(assetClass)) || Object.hasOwn(COMMERCIAL_SUBTYPES, plain(assetClass));
