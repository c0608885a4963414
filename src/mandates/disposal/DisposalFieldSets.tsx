/*
 * Draws the inputs of the disposal form, which differ between homes, land and commercial property.
 * The exported component turns the entry's asset class into one of three field sets and hands its
 * own props on to it. No values are held here: an input is wired by spreading what `field(name)`
 * returns, and the commercial set also reports changes through `onChange`. The three sets share
 * names such as `community` and `title_deed_ref`, which `withAssetClass` leaves as they are when
 * the class changes.
 */
import { COMMERCIAL_SUBTYPES } from "../../listings/subtypes/commercialSubtypes";
import { DynamicPropertyFormFields } from "../../listings/subtypes/DynamicPropertyFormFields";
import { SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import type { fieldsOf } from "../../ui/fields/useEntry";
import { optionsOf } from "../cards/MandateCardFields";
import styles from "./DisposalForm.module.css";
import { type DisposalEntry, fieldSetOf } from "./disposalIntake";

interface FieldSetProps {
  entry: DisposalEntry;
  field: ReturnType<typeof fieldsOf<DisposalEntry>>;
  /**
   * Takes only the values that changed. The commercial set needs it for its dynamic fields; homes
   * and land work through `field` alone.
   */
  onChange: (changed: Partial<DisposalEntry>) => void;
}

/** What the class of asset asks for. */
export function DisposalFieldSets(props: FieldSetProps) {
  // These components are declared at module level, so they stay the same between renders. Going
  // from villa to townhouse keeps `ResidentialFields` mounted with its inputs, while going to land
  // mounts another set.
  const Fields = { residential: ResidentialFields, land: LandFields, commercial: CommercialFields };
  const Shown = Fields[fieldSetOf(props.entry.asset_class)];
  return (
    <div className={styles.fields}>
      <Shown {...props} />
    </div>
  );
}

/**
 * Three stored values under words that suit the asset: `tenanted` reads "Tenanted" for a home and
 * "Leased" for a plot. The empty key stands for no answer yet.
 */
const tenancy = (vacant: string, tenanted: string, owner_occupied: string) =>
  optionsOf({ "": "—", vacant, tenanted, owner_occupied });

/**
 * Homes and land share this one. The commercial set leaves it out, because its price is kept in
 * `ask_price`, which `disposalBody` sends as `expectation_aed` too.
 */
const Expectation = ({ field }: Pick<FieldSetProps, "field">) => (
  <FigureField
    label="Your expectation (AED, optional)"
    placeholder="The House issues its own figure"
    {...field("expectation_aed")}
  />
);

function ResidentialFields({ entry: { asset_class }, field }: FieldSetProps) {
  // Changes only the label and the example; either way the text goes into `building`. A penthouse
  // gets the wording of an apartment.
  const isHouse = asset_class === "villa" || asset_class === "townhouse";
  return (
    <>
      <TextField label="Community" placeholder="e.g. Dubai Marina" {...field("community")} />
      <TextField
        label={isHouse ? "Sub-community / Frond / Project" : "Building / project"}
        placeholder={isHouse ? "e.g. Frond G or Sidra 2" : "e.g. Marina Gate T2"}
        {...field("building")}
      />
      <TextField label="Unit number" placeholder="e.g. 1807" {...field("unit_no")} />
      <TextField
        label="Title deed reference (optional if attached)"
        placeholder="As on the deed (or leave blank)"
        {...field("title_deed_ref")}
      />
      <TextField label="Bedrooms (optional)" inputMode="numeric" placeholder="Number of bedrooms" {...field("beds")} />
      <TextField label="Bathrooms (optional)" inputMode="decimal" placeholder="e.g. 2.5" {...field("baths")} />
      <FigureField label="Size in sqft (optional)" unit="sqft" placeholder="Built-up area" {...field("size_sqft")} />
      <SelectField label="Tenancy" options={tenancy("Vacant", "Tenanted", "Owner-occupied")} {...field("tenancy")} />
      <Expectation field={field} />
    </>
  );
}

const ZONING = optionsOf({
  "": "—",
  residential: "Residential",
  commercial: "Commercial",
  mixed_use: "Mixed-use",
  hospitality: "Hospitality",
  industrial: "Industrial",
});

/**
 * A plot is told by `plot_no` in place of `unit_no`. Its area goes into `size_sqft` and its status
 * into `tenancy`, the names that a home uses as well.
 */
function LandFields({ field }: FieldSetProps) {
  return (
    <>
      <TextField label="Community / Master Development" placeholder="e.g. Dubai Hills Estate" {...field("community")} />
      <TextField label="Sub-community / Project (optional)" placeholder="e.g. Emerald Hills" {...field("building")} />
      <TextField label="Plot / Parcel Number" placeholder="e.g. Plot 412-B or JVC14BMRP001" {...field("plot_no")} />
      <TextField
        label="Title deed / Mulkiya reference (optional if attached)"
        placeholder="As on the deed (or leave blank)"
        {...field("title_deed_ref")}
      />
      <FigureField label="Plot Area in sqft" unit="sqft" placeholder="Total land area" {...field("size_sqft")} />
      <FigureField
        label="Allowed GFA in sqft (optional)"
        unit="sqft"
        placeholder="Gross floor area"
        {...field("gfa_sqft")}
      />
      <TextField
        label="FAR (Floor Area Ratio, optional)"
        inputMode="decimal"
        placeholder="e.g. 3.5"
        {...field("far")}
      />
      <SelectField label="Permitted Zoning / Use" options={ZONING} {...field("zoning")} />
      <TextField label="Height Allowance (optional)" placeholder="e.g. G+4P+25 or G+1" {...field("height_allowance")} />
      <SelectField
        label="Plot Status"
        options={tenancy("Vacant / cleared", "Leased", "Owner-held")}
        {...field("tenancy")}
      />
      <div className={styles.wide}>
        <Expectation field={field} />
      </div>
    </>
  );
}

/**
 * The value is the subtype's own key, by which `disposalBody` looks up the fields to send. There
 * is no empty choice, since `withAssetClass` and `firstEntry` put in "office" where no kind is
 * given.
 */
const KINDS = Object.values(COMMERCIAL_SUBTYPES).map(({ key, label }) => ({ value: key, label }));

/**
 * The chosen subtype is passed down with the entry, so picking another one changes what the
 * dynamic fields are drawn for.
 */
function CommercialFields({ entry, field, onChange }: FieldSetProps) {
  return (
    <>
      <div className={styles.wide}>
        <SelectField
          label="Commercial Asset Subtype *"
          options={KINDS}
          data-testid="disposal-commercial-subtype"
          {...field("commercial_subtype")}
        />
      </div>
      <TextField
        label="Community / Commercial District"
        placeholder="e.g. Business Bay, DIFC"
        {...field("community")}
      />
      <TextField label="Building / Tower / Complex" placeholder="e.g. Prime Tower, Bay Square" {...field("building")} />
      <TextField label="Unit / Office / Retail No." placeholder="e.g. Unit 1204" {...field("unit_no")} />
      <TextField
        label="Title deed / Trade license reference"
        placeholder="Deed / License number"
        {...field("title_deed_ref")}
      />
      <div className={styles.wide}>
        <DynamicPropertyFormFields value={{ ...entry }} subtype={entry.commercial_subtype} onChange={onChange} />
      </div>
    </>
  );
}
