/*
 * Describes the composer's fields as plain data, one table for buying and one for selling. A key
 * names the value in the mandate's record, while the label is what the member reads. Renaming a
 * key therefore changes the data, and rewording a label changes the screen and the tests that find
 * a field by it. `COMPOSER_FIELDS` joins both tables, so that the mandate type alone picks the
 * right one.
 */
import { type MandateFormField, optionsOf } from "../cards/MandateCardFields";
import { MARKETING_CHANNEL_OPTIONS, type MandateType } from "../records/mandateRecords";

/**
 * The keys are plain strings, so the compiler doesn't notice a misspelt field name.
 */
type Fields = Readonly<Record<string, MandateFormField>>;

/**
 * A minimum and a maximum are two separate entries, and nothing here ties them together. The star
 * in a label is text alone: no entry has a member that marks it as required. A value has meaning
 * only with its field, as `either` is "Ready or Off-Plan" for `tenure` but "Yield & Appreciation"
 * for `objective`. `completion_by` has neither a kind nor options, so that "Q4 2027" and "Within
 * 18 months" both fit.
 */
const purchase: Fields = {
  property_type: {
    label: "Asset Type",
    options: optionsOf({
      "": "Any Residential / Commercial / Land",
      apartment: "Apartment",
      villa: "Villa",
      townhouse: "Townhouse",
      penthouse: "Penthouse",
      land: "Construction / Development Land Plot",
      commercial: "Commercial / Building",
    }),
  },
  tenure: {
    label: "Stage / Tenure",
    options: optionsOf({ either: "Ready or Off-Plan", ready: "Ready / Completed", offplan: "Off-Plan Allocation" }),
  },
  budget_min: { label: "Budget · Minimum", kind: "AED" },
  budget_max: { label: "Budget · Maximum *", kind: "AED" },
  areas: {
    label: "Preferred Locations / Communities *",
    kind: "places",
    placeholder: "Add a community (e.g. Palm Jumeirah, Dubai Hills)…",
    wide: true,
  },
  beds_min: { label: "Bedrooms · Min", kind: "count" },
  beds_max: { label: "Bedrooms · Max", kind: "count" },
  size_min: { label: "Size · Min sqft", kind: "sqft" },
  size_max: { label: "Size · Max sqft", kind: "sqft" },
  completion_by: { label: "Handover / Completion Timeline", placeholder: "Immediate · Q4 2027 · Within 18 months" },
  funding: {
    label: "Financing Preference",
    options: optionsOf({ "": "Cash or Financing", cash: "Cash", mortgage: "Mortgage / Private Credit" }),
  },
  payment_plan_pref: {
    label: "Payment Plan Preference",
    placeholder: "e.g. 60/40 milestone-linked or post-handover",
  },
  purpose: {
    label: "Acquisition Purpose",
    options: optionsOf({
      "": "Not specified",
      occupancy: "Principal / Family Residence",
      investment: "Capital & Yield Investment",
    }),
  },
  objective: {
    label: "Primary Objective",
    options: optionsOf({
      "": "Balanced",
      yield: "Net Rental Yield",
      appreciation: "Capital Appreciation",
      either: "Yield & Appreciation",
    }),
  },
  specifications_summary: {
    label: "Specifications (View / Floor / Layout)",
    placeholder: "Full sea view, high floor, private lift…",
  },
  sourcing_conditions: {
    label: "Sourcing Conditions & Must-Have Terms",
    placeholder: "Direct developer escrow only, off-market trophy plots, minimum net yield…",
    wide: true,
  },
};

/**
 * An asset that exists has one size and one number of bedrooms, so `size_sqft` and `beds` stand
 * where a purchase has a range. The choices differ too: a flat is `residential` here but
 * `apartment` in a purchase, so values can't be carried across as they are. The key `land` also
 * counts in `mandateLabel`, which then prefers the plot number to the unit. A marketing channel is
 * its own value and label, so rewording one changes what is recorded.
 */
const disposal: Fields = {
  asset_class: {
    label: "Asset Class",
    options: optionsOf({
      residential: "Residential Apartment",
      villa: "Villa",
      townhouse: "Townhouse",
      penthouse: "Penthouse",
      land: "Development Land / Plot",
      commercial: "Commercial / Office / Retail",
    }),
  },
  community: { label: "Location / Community *", placeholder: "e.g. Palm Jumeirah, Dubai Marina" },
  building: { label: "Building / Sub-Community / Frond", placeholder: "e.g. One Palm / Frond G" },
  unit_no: { label: "Unit or Plot Number", placeholder: "Unit or Plot ref" },
  beds: { label: "Bedrooms", kind: "count", placeholder: "Number of bedrooms" },
  size_sqft: { label: "Built-Up / Plot Size (sqft)", kind: "sqft", placeholder: "Built-up area" },
  ownership_details: { label: "Ownership Details", placeholder: "Sole Freehold / DIFC SPV / Mortgage status" },
  title_deed_ref: {
    label: "Title Deed / Oqood Reference *",
    placeholder: "As on deed (or attach Vault deed below)",
  },
  asking_price_aed: { label: "Asking Price", kind: "AED" },
  expectation_aed: { label: "Valuation Expectation / Reserve", kind: "AED" },
  disposal_timeline: {
    label: "Preferred Disposal Timeline",
    placeholder: "Immediate · Within 60 days · Q2 2027",
  },
  marketing_preferences: {
    label: "Marketing Preferences",
    options: MARKETING_CHANNEL_OPTIONS.map((channel) => ({ value: channel, label: channel })),
  },
  notes: {
    label: "Marketing & Occupancy Instructions",
    placeholder: "Vacant on transfer, tenanted yield details, NDA prior to viewing…",
    wide: true,
  },
};

/**
 * The `Record` over `MandateType` makes a new type fail to compile until it has a table here. The
 * names of the two constants serve as the keys, so they have to equal the values of that type.
 */
export const COMPOSER_FIELDS: Readonly<Record<MandateType, Fields>> = { purchase, disposal };
