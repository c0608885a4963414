/*
 * Draws the form in which a client writes a purchase or a disposal, with a plain-language brief
 * above it, documents below and the buttons that send it. It keeps no state of its own: the draft,
 * the brief and the progress of each action come in through the workspace state, and every edit
 * goes back through that state's functions. The mode picks the texts and the fields, and decides
 * which extras appear: picking a held asset belongs to disposals, saving as a draft to purchases.
 */
import { Outcome } from "../../session/actions/Outcome";
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { SelectField, TextAreaField } from "../../ui/fields/Field";
import { isReadable, whenReadable } from "../../ui/fields/isReadable";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { MandateCardField } from "../cards/MandateCardFields";
import { MandateDocuments } from "../records/MandateDocuments";
import { ChipListInput } from "../records/mandateFields";
import { MANDATE_BRIEF_EXAMPLE, type MandateType } from "../records/mandateRecords";
import type { OffplanContract } from "../records/offplanHoldings";
import { COMPOSER_FIELDS } from "./composerFields";
import styles from "./requirements.module.css";
import type { MandateWorkspaceState } from "./useMandateWorkspace";

/**
 * Keyed by mandate type, so that the mode finds its texts directly. A further type would need an
 * entry here.
 */
const texts = {
  purchase: {
    title: "Purchase Mandate Workspace · Source & Acquire an Asset",
    example: MANDATE_BRIEF_EXAMPLE,
    submit: "Confirm & Submit Purchase Mandate",
    tone: "gold",
  },
  disposal: {
    title: "Disposal Mandate Workspace · Sell / Dispose of an Asset",
    example:
      "e.g. Sell my 3-bedroom apartment in Marina Gate 1, Dubai Marina, freehold title deed 10944/2023, asking AED 6.8M within 90 days via off-market placement.",
    submit: "Confirm & Submit Disposal Mandate",
    tone: "amber",
  },
};

/**
 * Gives both the options' values and the selected value, which have to agree for the list to show
 * the chosen asset. The project's name stands in when a contract has no id.
 */
const keyOf = ({ id, project_name }: OffplanContract) => id || project_name;

/** The asset that a sale's form is about, if the client has bought it through the House. */
const assetOf = (draft: object, held: readonly OffplanContract[]) => {
  // The selection is worked out from the draft and not stored, so changing the building or the
  // unit by hand puts the list back to its prompt. Both must match exactly, since one project can
  // hold several of the client's units.
  const { building, unit_no } = asRecord(draft);
  return held.find(({ project_name, unit_number }) => project_name === building && unit_number === unit_no);
};

/** Where a client writes a mandate; the conversation's card shows the same. */
export function MandateComposer({ mode, state }: { mode: MandateType; state: MandateWorkspaceState }) {
  // Both buttons of the form wait for the same three things: the draft is ready, nothing is being
  // submitted and no document is being uploaded. A mandate therefore can't be sent from here
  // halfway through an upload.
  const { structuring, uploading, submitting, ready, savedAs, held } = state;
  const text = texts[mode];
  const asset = assetOf(state.draft, held);
  const isPurchase = mode === "purchase";
  return (
    <Part
      title={text.title}
      actions={
        <span className={styles.synced}>
          <StatusChip plain tone={text.tone}>
            SYNCED WITH CONCIERGE CHAT
          </StatusChip>
        </span>
      }
    >
      <div className={styles.brief}>
        <TextAreaField
          label="Optional plain-language brief — auto-populate structured fields below"
          rows={2}
          placeholder={text.example}
          value={state.brief}
          onChange={({ target }) => state.setBrief(target.value)}
        />
        <div className={styles.line}>
          <PortalButton small disabled={!state.canStructure} onClick={state.structure}>
            {structuring.busy ? "Structuring…" : "Draft with the Desk"}
          </PortalButton>
          {!isPurchase && held.length > 0 ? (
            <SelectField
              label="Populate from held portfolio asset"
              labelHidden
              value={asset ? keyOf(asset) : ""}
              options={[
                { value: "", label: "Prefill from Held Portfolio Asset…" },
                ...held.map((each) => ({
                  value: keyOf(each),
                  label: [each.project_name, each.unit_number && `· Unit ${each.unit_number}`]
                    .filter(Boolean)
                    .join(" "),
                })),
              ]}
              onChange={({ target }) => {
                // The prompt's empty value normally finds no contract, and then the draft stays as
                // it is.
                const chosen = held.find((each) => keyOf(each) === target.value);
                if (chosen) state.prefill(chosen);
              }}
            />
          ) : null}
        </div>
        <Outcome told={structuring.told} />
      </div>

      <form noValidate onSubmit={whenReadable(() => state.submit())}>
        <ComposerFields mode={mode} draft={{ ...state.draft }} onChange={state.change} />
        <MandateDocuments
          state={{ ...state, uploading: uploading.busy }}
          title="Supporting Vault Documentation"
          testId="workspace"
        />
        <Outcome told={uploading.told} />
        <Outcome told={submitting.told} />
        <div className={styles.line}>
          <PortalButton
            primary
            type="submit"
            disabled={!ready || submitting.busy || uploading.busy}
            data-testid={`workspace-submit-${mode}-btn`}
          >
            {submitting.busy ? "Submitting…" : text.submit}
          </PortalButton>
          {isPurchase ? (
            <PortalButton
              disabled={!ready || submitting.busy || uploading.busy}
              onClick={({ currentTarget: { form } }) => {
                // This button has its own click handler and doesn't pass through the form's
                // onSubmit, so it has to check the fields itself. The argument false is what sets
                // saving a draft apart from submitting.
                if (form && isReadable(form)) state.submit(false);
              }}
            >
              Save as Draft
            </PortalButton>
          ) : null}
          {savedAs && isPurchase ? (
            <span role="status" className={styles.saved}>
              Draft saved as {savedAs}
            </span>
          ) : null}
        </div>
      </form>
    </Part>
  );
}

/**
 * The draft is a loose record because the fields are looked up by name, for either type of
 * mandate.
 */
interface ComposerFieldsProps {
  mode: MandateType;
  draft: ReplyRecord;
  /**
   * Gets only the member that changed, such as { beds_min: 2 }, not the whole draft; the receiver
   * has to merge it.
   */
  onChange: (draft: ReplyRecord) => void;
}

/**
 * Draws one input for each entry of COMPOSER_FIELDS for the mode, in the order of that table. The
 * entry's name is also the draft's member that it reads and writes, so the two have to be spelled
 * alike. Places are edited as a list, and anything but an array is shown as an empty one; all
 * other kinds are edited as text.
 */
function ComposerFields({ mode, draft, onChange }: ComposerFieldsProps) {
  return (
    <div className={styles.fields}>
      {Object.entries(COMPOSER_FIELDS[mode]).map(([name, field]) => {
        // In a purchase "3000000" becomes the number 3000000, and a cleared field becomes null,
        // because Number("") would make it 0 and, for bedrooms, a studio. A typed "0" is a text
        // that isn't empty, so it stays 0. A disposal keeps "900000" as it was typed. A field
        // without a kind is plain text.
        const isFigure = ["AED", "sqft", "count"].includes(field.kind ?? "");
        return (
          <div key={name} className={field.wide ? styles.wide : undefined}>
            {field.kind === "places" ? (
              <ChipListInput
                label={field.label}
                placeholder={field.placeholder}
                values={Array.isArray(draft[name]) ? draft[name] : []}
                onChange={(areas) => onChange({ [name]: areas })}
              />
            ) : (
              <MandateCardField
                field={field}
                value={String(draft[name] ?? "")}
                // A purchase has its figures as numbers, a disposal as digits.
                onChange={(text) =>
                  onChange({ [name]: mode === "purchase" && isFigure ? (text ? Number(text) : null) : text })
                }
              />
            )}
          </div>
        );
      })}
    </div>
  );
}
