/*
 * Collects the details of one property in a dialog and creates its record. All sections edit a
 * single entry that starts as `NEW_PROPERTY`, and its category, occupancy and mortgage flag decide
 * which sections and fields are drawn. A deed can be uploaded to fill in the entry: it goes to the
 * vault first, and what is read from it is then merged in. Submitting checks for a name, creates
 * the record, reports the name to the parent and closes the dialog.
 */
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { ownVisibility } from "../../session/firmPrivacy";
import { Dialog } from "../../ui/dialogs/Dialog";
import { Choice } from "../../ui/fields/Choice";
import { CheckField, NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { FileButton } from "../../ui/fields/FileButton";
import { whenReadable } from "../../ui/fields/isReadable";
import { useEntry } from "../../ui/fields/useEntry";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { sendToVault } from "../../vault/upload/sendToVault";
import { tellBookChanged } from "../book/managedBook";
import { clientRealEstateApi } from "../book/realEstateApi";
import styles from "./onboarding.module.css";
import { factsRead, isNamed, NEW_PROPERTY, OCCUPANCIES, PROPERTY_CLASSES, propertyBody } from "./propertyForm";

/**
 * Taken from `useEntry`, so the field names used in the sections below are checked against
 * `NEW_PROPERTY`.
 */
type Field = ReturnType<typeof useEntry<typeof NEW_PROPERTY>>["field"];

/**
 * Stands outside the category conditions, so these fields are shown for every class of property.
 */
const Home = ({ field }: { field: Field }) => (
  <div className={styles.fields}>
    <TextField
      label="PROPERTY TITLE / NICKNAME"
      required
      autoComplete="off"
      placeholder="e.g. Palm Jumeirah Signature Villa"
      {...field("title")}
    />
    <TextField
      label="PROJECT / BUILDING NAME"
      autoComplete="off"
      placeholder="e.g. Il Primo, Downtown Dubai"
      {...field("project_name")}
    />
    <TextField label="AREA / COMMUNITY" autoComplete="off" placeholder="e.g. Downtown Dubai" {...field("area")} />
    <TextField label="UNIT NUMBER / SUITE" autoComplete="off" placeholder="e.g. 4201" {...field("unit_number")} />
    <NumberField label="BEDROOMS / TYPE" inputMode="numeric" min={0} max={20} step={1} {...field("bedrooms")} />
    <FigureField label="SIZE (BUA SQ FT)" unit="sqft" fils {...field("size_sqft")} />
    <FigureField label="ACQUISITION PRICE (AED)" placeholder="AED" {...field("acquisition_price_aed")} />
    <FigureField label="CURRENT VALUATION (AED)" placeholder="AED" {...field("current_valuation_aed")} />
    <TextField
      label="SPV / HOLDING ENTITY NAME"
      autoComplete="off"
      placeholder="e.g. Zorv Real Estate Ltd (DIFC)"
      {...field("spv_entity")}
    />
    <TextField label="ACQUISITION DATE" type="date" {...field("acquisition_date")} />
  </div>
);

/**
 * The rent is asked for only when the home is let. Switching to another status hides the field but
 * does not itself clear what was typed.
 */
const Occupancy = ({ field, isLet }: { field: Field; isLet: boolean }) => (
  <Part title="OCCUPANCY & EJARI TENANCY">
    <div className={styles.fields}>
      <SelectField label="OCCUPANCY STATUS" options={OCCUPANCIES} {...field("occupancy_status")} />
      {isLet ? (
        <FigureField label="ANNUAL CONTRACT RENT (AED)" placeholder="e.g. 280000" {...field("annual_rent_aed")} />
      ) : null}
    </div>
  </Part>
);

/**
 * Drawn only for the "off_plan" category, in the place where a completed property shows its
 * occupancy.
 */
const Construction = ({ field }: { field: Field }) => (
  <Part title="OFF-PLAN & ESCROW MONITORING">
    <div className={styles.fields}>
      <TextField
        label="DEVELOPER NAME"
        autoComplete="off"
        placeholder="e.g. Emaar, Meraas, Omniyat"
        {...field("developer_name")}
      />
      <NumberField
        label="CONSTRUCTION PROGRESS (%)"
        inputMode="numeric"
        min={0}
        max={100}
        step={1}
        {...field("construction_progress_pct")}
      />
      <TextField label="ESCROW BANK" autoComplete="off" placeholder="e.g. Emirates NBD" {...field("escrow_bank")} />
      <TextField label="ANTICIPATED HANDOVER" type="date" {...field("anticipated_handover_date")} />
    </div>
  </Part>
);

/**
 * The checkbox is always drawn, because it is what brings up the debt fields. Unticking it hides
 * them without clearing their values here.
 */
const Financing = ({ field, mortgaged }: { field: Field; mortgaged: boolean }) => (
  <Part title="FINANCING & DEBT COVENANT">
    <CheckField label="Mortgaged / Bank Facility Active" {...field("mortgaged")} />
    {mortgaged ? (
      <div className={styles.fields}>
        <FigureField label="OUTSTANDING DEBT (AED)" placeholder="AED" {...field("debt_outstanding_aed")} />
        <TextField label="LENDER / BANK" autoComplete="off" placeholder="e.g. FAB, ADCB" {...field("lender_name")} />
        <NumberField label="INTEREST RATE (%)" min={0} max={100} step={0.01} {...field("interest_rate_pct")} />
      </div>
    ) : null}
  </Part>
);

/** Takes one home into the book, typed or read from its deed. */
export function AddPropertyModal({ onClose, onAdded }: { onClose: () => void; onAdded: (name: string) => void }) {
  const { entry, field, change } = useEntry(NEW_PROPERTY);
  // Reading a deed and creating the record are separate actions, each with its own busy flag and
  // its own message beside the part it belongs to.
  const reading = useAction();
  const creation = useAction();

  // Clears the message of an earlier attempt to create, so that it does not stand beside the news
  // of the upload.
  const uploadDeedAndExtract = (file: File) => {
    creation.clear();
    reading.run(async () => {
      // The vault has to come first: the id it returns is both linked to the property and needed
      // for the extraction.
      const { id } = await sendToVault(file, {
        visibility: await ownVisibility(),
        otherwise: () => "Document upload failed.",
        unconfirmed: "Document was not registered in Vault.",
      });
      // It belongs to the home also when nothing can be read from it.
      change({ deed_doc_id: id });
      // Merged into the entry in a second step. If the extraction fails, this is skipped, but the
      // link to the uploaded document set just before remains, and the other fields keep what they
      // held.
      change(factsRead(await clientRealEstateApi.extractFromVault(id)));
      return "Document parsed and property fields auto-filled successfully.";
    }, "Failed to extract property details from PDF.");
  };
  // Mirrors the upload: the message about the deed is cleared before creation begins.
  const submitNewProperty = () => {
    reading.clear();
    creation.run(async () => {
      // Thrown inside `run` so that it is reported in the same place as a failed request, and
      // before `createProperty`, so nothing is sent without a name.
      if (!isNamed(entry)) throw new Error("Property Title or Project Name is required.");
      // Awaited before the parent is told. If it rejects, the dialog stays open with everything
      // typed still in it.
      await readAgainAfter(() => clientRealEstateApi.createProperty(propertyBody(entry)), tellBookChanged);
      // A title of mere spaces counts as empty, so " " with the project "Il Primo" reports "Il
      // Primo".
      onAdded(entry.title.trim() || entry.project_name.trim());
      onClose();
      // No success text is returned, as the dialog has just been asked to close and the parent
      // already has the name.
      return undefined;
    }, "Failed to create property record.");
  };
  // These three steer the layout: "completed" brings up occupancy, "off_plan" brings up
  // construction, and any other category shows neither.
  const { category, occupancy_status, mortgaged } = entry;
  // `unsaved` compares by identity, not by content: an entry that is a new object counts as
  // unsaved even if its values equal the starting ones. `NEW_PROPERTY` must therefore be handed to
  // `useEntry` itself, not as a copy, or an untouched form would count as changed.
  return (
    <Dialog
      label="Add Property to Managed Portfolio"
      overline="ASSET ONBOARDING"
      width={720}
      flush
      holds
      unsaved={entry !== NEW_PROPERTY}
      onClose={onClose}
    >
      <form onSubmit={whenReadable(submitNewProperty)}>
        <Part title="1-Click Extract from Title Deed, Oqood, or SPA">
          <p className={styles.note}>Upload official deed document to auto-populate asset details and link to Vault.</p>
          <FileButton
            className={styles.extract}
            accept=".pdf,image/*"
            busy={reading.busy}
            onFile={uploadDeedAndExtract}
          >
            {reading.busy ? "Extracting..." : "Upload & Extract PDF"}
          </FileButton>
          <Outcome told={reading.told} />
        </Part>
        <Part title="ASSET CLASSIFICATION">
          <Choice
            label="Asset classification"
            choices={PROPERTY_CLASSES}
            chosen={category}
            onChoose={(chosen) => change({ category: chosen })}
          />
          <Home field={field} />
        </Part>
        {category === "completed" ? <Occupancy field={field} isLet={occupancy_status === "tenanted"} /> : null}
        {category === "off_plan" ? <Construction field={field} /> : null}
        <Financing field={field} mortgaged={mortgaged} />
        <Part>
          <Outcome told={creation.told} />
          <div className={styles.ways}>
            <WordButton quiet disabled={creation.busy} onClick={onClose}>
              Cancel
            </WordButton>
            <PortalButton primary type="submit" disabled={creation.busy}>
              {creation.busy ? "Registering..." : "Add to Asset Book"}
            </PortalButton>
          </div>
        </Part>
      </form>
    </Dialog>
  );
}
