/*
 * Draws the opening tab of a dossier from the record it is given, and keeps no copy of that
 * record. An edit leaves through onSave, and what the tab shows changes when the caller hands down
 * a changed record. Specification fields may turn the typed figure back into the unit the record
 * keeps before it is saved. Land gets a study of its own between the summary and the
 * specifications. That study and the map are separate modules behind lazy wrappers.
 */
import { type ReactNode, useMemo, useState } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import type { AreaUnit } from "../../ui/formats/areaPrices";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { ListingBlock } from "../ListingBlock";
import { dossierFields } from "./dossierFields";
import { isLand, shownRef, surroundingsOf } from "./dossierRecord";
import { InlineEditableSpec } from "./InlineEditableSpec";
import { InlineEditableText } from "./InlineEditableText";
import styles from "./PropertyDossierShell.module.css";
import type { SaveField } from "./useFieldEdit";

const LandOpportunityDossier = lazyView(
  async () => (await import("../../inventory/land/LandOpportunityDossier")).LandOpportunityDossier,
);
const InteractiveMap = lazyView(async () => (await import("../../workspace/map/InteractiveMap")).InteractiveMap);

/**
 * The caller decides what the seat may know and change; nothing here looks at the seat itself.
 */
interface OverviewTabProps {
  record: ReplyRecord;
  unit: AreaUnit;
  /**
   * Also shows the highlights block while it is still empty, so that there is a place to write the
   * first one.
   */
  canEdit: boolean;
  onSave: SaveField;
  /** Who stands behind the property. */
  provenance: ReactNode;
  /** The description as its source gave it; "" for whoever mustn't know the source. */
  sourceText: string;
  /** Where it lies hasn't been released: a map would show everything but that. */
  hidesMap?: boolean;
  /**
   * Drawn last, below the map or where it would have been.
   */
  children?: ReactNode;
}

/**
 * An empty array is truthy, so Boolean alone would show a reader an empty highlights block. Here
 * [] and "" give false, and ["Sea view"] gives true.
 */
const isFilled = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));

/** What a property is, in words and figures that whoever may changes in their place. */
export function OverviewTab({ record, unit, canEdit, onSave, ...props }: OverviewTabProps) {
  const { provenance, sourceText, hidesMap = false, children } = props;
  // Worked out again only for another record object, so switching the unit hands the map the same
  // values as before.
  const surroundings = useMemo(() => surroundingsOf(record), [record]);
  // Spread into the two text fields. The specifications wrap onSave for the unit instead, and
  // REFERENCE is given neither.
  const editing = { canEdit, onSave };
  return (
    <>
      {provenance}
      <ListingBlock heading="CURATED SUMMARY & PROPERTY HIGHLIGHTS">
        <InlineEditableText
          {...editing}
          label="Curated Description"
          fieldKey="curated_description"
          value={record.curated_description || record.description}
          placeholder="No description published for this property yet."
        />
        {canEdit || isFilled(record.property_highlights) ? (
          <InlineEditableText
            {...editing}
            isList
            label="Property Highlights"
            fieldKey="property_highlights"
            value={record.property_highlights ?? []}
            placeholder="Add structured highlights (one per line)..."
          />
        ) : null}
        <SourceText text={sourceText} />
      </ListingBlock>
      {isLand(record) ? (
        <LazyPart>
          <LandOpportunityDossier listing={record} canDecide={canEdit} />
        </LazyPart>
      ) : null}
      <ListingBlock
        heading="PROPERTY SPECIFICATIONS"
        right={<span className={styles.caption}>UNIT: {unit.toUpperCase()}</span>}
      >
        <div className={classNames(styles.fields, canEdit && styles.editable)}>
          <InlineEditableSpec label="REFERENCE" fieldKey="ref" value={shownRef(record)} />
          {dossierFields(record, unit).map(({ toKept, ...field }) => (
            <InlineEditableSpec
              {...field}
              // What was typed by the square foot must not be saved by the square metre.
              key={field.label}
              canEdit={canEdit}
              onSave={(key, typed) => onSave(key, toKept ? toKept(typed) : typed)}
            />
          ))}
        </div>
      </ListingBlock>
      {hidesMap ? null : (
        <ListingBlock heading="SPATIAL LOCATION & CONNECTIVITY">
          <LazyPart>
            <InteractiveMap
              {...surroundings}
              height="40vh"
              fallback={<p className={styles.notice}>Interactive live map available upon active connection.</p>}
            />
          </LazyPart>
        </ListingBlock>
      )}
      {children}
    </>
  );
}

function SourceText({ text }: { text: string }) {
  const [open, setOpen] = useState(false);
  // Comes after useState because hooks must run in the same order on every draw. With no text
  // there is no button either, so a reader isn't told that a source text exists.
  if (!text) return null;
  return (
    <div>
      <WordButton quiet aria-expanded={open} onClick={() => setOpen(!open)}>
        {open ? "▼ HIDE" : "▶ SHOW"} ORIGINAL SOURCE PROVENANCE
      </WordButton>
      {open ? <p className={styles.source}>{text}</p> : null}
    </div>
  );
}
