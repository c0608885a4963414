/*
 * Draws the form for a mandate's terms, with one set of fields for a purchase and another for a
 * disposal. It keeps no state: each field shows its edit if there is one and the recorded value
 * otherwise, and a change goes up as an object with that one field for the parent to merge.
 */
import { asList } from "../../session/requests/replyFields";
import { whenReadable } from "../../ui/fields/isReadable";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { AedField, ChipListInput, TextField } from "../records/mandateFields";
import type { MandateType } from "../records/mandateRecords";
import styles from "./dossier.module.css";
import type { MandateDetail, MandateEdits } from "./mandateDetail";

interface MandateDossierEditorProps {
  type: MandateType;
  detail: MandateDetail;
  /** What was changed and not yet saved. */
  edits: MandateEdits;
  /**
   * Gets just the field that changed, not the whole set of edits.
   */
  onChange: (edits: MandateEdits) => void;
  onSave: () => void;
  /**
   * Disables the save button alone; the fields can still be typed in during a save.
   */
  busy: boolean;
}

/** Where a client changes the terms of a mandate that is on record. */
export function MandateDossierEditor({ type, detail, edits, onChange, onSave, busy }: MandateDossierEditorProps) {
  // An edit of "" must count as an edit, which ?? allows and || wouldn't. With 5000000 on record
  // and an edit of "", the field stays empty.
  const termOf = (name: string) => edits[name] ?? detail.record[name];
  const text = (label: string, name: string) => (
    <TextField label={label} value={String(termOf(name) ?? "")} onChange={(value) => onChange({ [name]: value })} />
  );
  // A cleared amount goes up as "" because a null would fall through in termOf and bring the
  // recorded amount back.
  const amount = (label: string, name: string) => (
    <AedField
      label={label}
      value={termOf(name) as number | string | null}
      // An amount that was taken out isn't the one on record.
      onChange={(value) => onChange({ [name]: value ?? "" })}
    />
  );
  // The browser's own checks are off, so submitting goes by whenReadable before onSave. Changed
  // areas go up as a whole new list.
  return (
    <Part title="Edit Mandate Criteria & Financial Terms">
      <form className={styles.form} noValidate onSubmit={whenReadable(onSave)}>
        {type === "purchase" ? (
          <>
            <div className={styles.fields}>
              {amount("Budget · Minimum", "budget_min")}
              {amount("Budget · Maximum", "budget_max")}
              {text("Handover Timeline", "completion_by")}
              {text("Payment Plan Preference", "payment_plan_pref")}
            </div>
            <ChipListInput
              label="Preferred Locations"
              values={asList(termOf("areas")).map(String)}
              onChange={(areas) => onChange({ areas })}
            />
            {text("Sourcing Conditions & Instructions", "sourcing_conditions")}
          </>
        ) : (
          <>
            <div className={styles.fields}>
              {amount("Asking Price (AED)", "asking_price_aed")}
              {amount("Valuation Expectation (AED)", "expectation_aed")}
              {text("Ownership Details", "ownership_details")}
              {text("Disposal Timeline", "disposal_timeline")}
              {text("Marketing Preferences", "marketing_preferences")}
            </div>
            {text("Marketing & Viewing Instructions", "notes")}
          </>
        )}
        <div>
          <PortalButton primary small type="submit" disabled={busy}>
            {busy ? "Saving…" : type === "purchase" ? "Save Mandate Updates" : "Save Disposal Updates"}
          </PortalButton>
        </div>
      </form>
    </Part>
  );
}
