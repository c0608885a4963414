/*
 * Describes the two mandate forms as tables and draws each entry as a control. An entry's key is
 * the name of the draft property that it shows and changes, so key and draft must agree.
 * MandateCardFields picks the table by the mandate's type, turns draft values into text for the
 * controls, and turns edited text back into what the draft holds. MandateCardField knows nothing
 * of the draft: it takes a text, gives a text, and chooses the control from the entry alone.
 */
import type { ReplyRecord } from "../../session/requests/replyFields";
import { type FieldOption, SelectField, TextAreaField, TextField } from "../../ui/fields/Field";
import { digitsIn, FigureField } from "../../ui/fields/FigureField";
import { MARKETING_CHANNEL_OPTIONS } from "../records/mandateRecords";
import styles from "./InteractiveMandateCard.module.css";
import type { MandateCardState } from "./useMandateCard";

/**
 * An entry with `options` is drawn as a select whatever its `kind`. The kind otherwise chooses the
 * control, and in a purchase also decides whether the text is stored as a number.
 */
export interface MandateFormField {
  /**
   * An asterisk in a label is plain text and enforces nothing here. What is lacking is learned
   * from state.problem.field after a submission.
   */
  label: string;
  /** "count" is a small number and takes digits only. */
  kind?: "text" | "area" | "AED" | "sqft" | "count" | "places";
  placeholder?: string;
  /** The first stands for an empty field. */
  options?: readonly FieldOption[];
  wide?: boolean;
  /**
   * Gets the prefix "mandate-card-", so "budget-max" is found as "mandate-card-budget-max".
   * Without it the control has no test id.
   */
  testId?: string;
}

/**
 * The options keep the order in which the labels are written, and the first one matters, as it
 * stands for an empty field. Keys that look like whole numbers would break this, since JavaScript
 * lists them before the others; "" isn't one of them and stays first.
 */
export const optionsOf = (labels: Record<string, string>): FieldOption[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/**
 * The order of the entries is their order on the card. `areas` is a list in the draft, so it goes
 * through locationText and changePlaces instead of being shown directly. `tenure` has no ""
 * option: an empty one is shown as "either".
 */
const purchaseFields: Record<string, MandateFormField> = {
  property_type: {
    label: "Asset Type",
    testId: "asset-type",
    options: optionsOf({
      "": "Any Residential / Commercial / Land",
      apartment: "Apartment",
      villa: "Villa",
      townhouse: "Townhouse",
      penthouse: "Penthouse",
      land: "Land / Development Plot",
      commercial: "Commercial Asset",
    }),
  },
  tenure: {
    label: "Stage / Tenure",
    options: optionsOf({ either: "Ready or Off-Plan", ready: "Ready / Completed", offplan: "Off-Plan Allocation" }),
  },
  areas: {
    label: "Preferred Locations / Communities *",
    kind: "places",
    placeholder: "e.g. Palm Jumeirah, Dubai Hills, Downtown Dubai",
    wide: true,
    testId: "locations",
  },
  budget_min: { label: "Budget Min (AED)", kind: "AED", placeholder: "Optional floor" },
  budget_max: {
    label: "Budget Max (AED) *",
    kind: "AED",
    placeholder: "e.g. 15,000,000",
    testId: "budget-max",
  },
  beds_min: { label: "Min Bedrooms", kind: "count", placeholder: "e.g. 4" },
  size_min: { label: "Min Size (sqft)", kind: "sqft", placeholder: "e.g. 4,500" },
  completion_by: { label: "Handover Timeline", placeholder: "Immediate / Q4 2027", testId: "timeline" },
  funding: {
    label: "Financing / Payment",
    testId: "financing",
    options: optionsOf({ "": "Cash or Financing", cash: "Cash Buyer", mortgage: "Bank / Private Financing" }),
  },
  payment_plan_pref: {
    label: "Payment Plan & Specifications",
    placeholder: "e.g. 60/40 construction-linked, sea view, private pool, Vastu",
    wide: true,
  },
  sourcing_conditions: {
    label: "Sourcing Conditions & Instructions",
    kind: "area",
    placeholder: "Escrow requirements, off-market developer allocations, target yield, or must-haves…",
    wide: true,
    testId: "conditions",
  },
};

/**
 * Figures stay strings in this draft, unlike in a purchase. `asset_class` has no "" option, so an
 * empty one is shown as the first. The marketing channels use one string as both value and label,
 * so the draft holds the very words that the member sees.
 */
const disposalFields: Record<string, MandateFormField> = {
  asset_class: {
    label: "Asset Class",
    testId: "asset-class",
    options: optionsOf({
      residential: "Apartment / Residence",
      villa: "Villa",
      townhouse: "Townhouse",
      penthouse: "Penthouse",
      land: "Land / Development Plot",
      commercial: "Commercial / Office",
    }),
  },
  community: { label: "Location / Community *", placeholder: "e.g. Dubai Hills Estate", testId: "community" },
  building: {
    label: "Building / Sub-Community",
    placeholder: "e.g. Parkways / Marina Gate",
    testId: "building",
  },
  unit_no: { label: "Unit / Plot No.", placeholder: "Unit or Plot ref" },
  beds: { label: "Bedrooms", kind: "count", placeholder: "Number of bedrooms" },
  size_sqft: { label: "Built-Up / Plot Size (sqft)", kind: "sqft", placeholder: "Built-up area" },
  asking_price_aed: {
    label: "Asking Price (AED)",
    kind: "AED",
    placeholder: "Target asking price",
    testId: "asking-price",
  },
  expectation_aed: {
    label: "Valuation Expectation (AED)",
    kind: "AED",
    placeholder: "Reserve / valuation guide",
  },
  ownership_details: {
    label: "Ownership Details",
    placeholder: "e.g. Sole Freehold / SPV / Mortgage-free",
    testId: "ownership",
  },
  title_deed_ref: {
    label: "Title Deed Reference *",
    placeholder: "Deed ref (or attach Vault deed)",
    testId: "deed",
  },
  disposal_timeline: {
    label: "Preferred Disposal Timeline",
    placeholder: "e.g. Within 60 days / Q2 2027",
    testId: "disposal-timeline",
  },
  marketing_preferences: {
    label: "Marketing Channel",
    testId: "marketing",
    options: MARKETING_CHANNEL_OPTIONS.map((channel) => ({ value: channel, label: channel })),
  },
  notes: {
    label: "Marketing & Viewing Instructions",
    kind: "area",
    placeholder: "Tenancy / vacant-on-transfer details, NDA requirements, viewing notice…",
    wide: true,
  },
};

/** The form of a mandate card. */
export function MandateCardFields({ state }: { state: MandateCardState }) {
  const isPurchase = state.type === "purchase";
  // A shallow copy with a looser type, so that a field can be looked up by a name from the table.
  // Writing to it wouldn't reach the store; changes go through state.change.
  const draft: ReplyRecord = { ...state.draft };
  // Null and undefined are shown as an empty field, but 0 as "0", because ?? replaces only the
  // first two. The mark of a lacking field goes with the next edit of any field, when the hook
  // clears the problem.
  return (
    <div className={styles.fields}>
      {Object.entries(isPurchase ? purchaseFields : disposalFields).map(([name, field]) => (
        <div key={name} className={field.wide ? styles.wide : undefined}>
          <MandateCardField
            field={field}
            value={field.kind === "places" ? state.locationText : String(draft[name] ?? "")}
            isLacking={state.problem.field === name}
            onChange={(text) => {
              // The raw text goes to the hook, which parses it into areas and also keeps it as
              // typed. Otherwise a trailing comma would vanish while the member is still writing
              // the next place.
              if (field.kind === "places") state.changePlaces(text);
              // A purchase has its figures as numbers, a disposal as digits.
              else if (isPurchase && ["AED", "sqft", "count"].includes(field.kind ?? "")) {
                // "15000000" is stored as 15000000 and an emptied field as null, for Number("")
                // would give 0 and make a blank look like an entered figure. The text must come
                // without separators, as "15,000,000" would give NaN.
                state.change({ [name]: text ? Number(text) : null });
              } else state.change({ [name]: text });
            }}
          />
        </div>
      ))}
    </div>
  );
}

interface MandateCardFieldProps {
  field: MandateFormField;
  value: string;
  isLacking?: boolean;
  /**
   * Receives the whole new text of the field, not the event. Turning it into a number or a list of
   * places is left to the caller.
   */
  onChange: (text: string) => void;
}

/** One field of a mandate, in the card and in the panel alike. */
export function MandateCardField({ field, value, isLacking, onChange }: MandateCardFieldProps) {
  const { label, kind = "text", placeholder } = field;
  // Shared by all the controls below. `aria-invalid` is undefined rather than false when nothing
  // is lacking, so the attribute is left out.
  const control = {
    label,
    placeholder,
    "aria-invalid": isLacking || undefined,
    "data-testid": field.testId && `mandate-card-${field.testId}`,
  };
  if (field.options) {
    // An empty value counts as known, as the first option stands for it. A property_type of
    // "duplex" is not in the table, so it is added at the end with itself as label; the table
    // stays unchanged because a new array is built.
    const isKnown = !value || field.options.some((option) => option.value === value);
    // Showing the first option for an empty value writes nothing to the draft: onChange runs only
    // when the member picks another.
    return (
      <SelectField
        {...control}
        // What another has written is shown, for it is sent as well.
        options={isKnown ? field.options : [...field.options, { value, label: value }]}
        value={value || field.options[0]?.value}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  }
  // These two kinds double as the unit, so a further kind of figure has to be a unit that
  // FigureField accepts.
  if (kind === "AED" || kind === "sqft") {
    return (
      <FigureField
        {...control}
        unit={kind}
        className={styles.figure}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  }
  if (kind === "area") {
    return <TextAreaField {...control} rows={2} value={value} onChange={({ target }) => onChange(target.value)} />;
  }
  // The numeric inputMode only suggests a keypad and doesn't restrict typing or pasting, so the
  // text is put through digitsIn on each change. "text" and "places" share the other control,
  // where dir="auto" lets the browser take the writing direction from the text, as for Arabic
  // names.
  return kind === "count" ? (
    <TextField
      {...control}
      inputMode="numeric"
      className={styles.figure}
      value={value}
      onChange={({ target }) => onChange(digitsIn(target.value))}
    />
  ) : (
    <TextField {...control} dir="auto" value={value} onChange={({ target }) => onChange(target.value)} />
  );
}
