/*
 * Lays out what is known of a document: rows of facts, what was read out of it, and the records it
 * is linked to. One metadata record feeds all three; a part with nothing to tell is left out,
 * except the links, which then say so. The code keeps no state and fetches nothing: a press on a
 * link goes out through the caller's handler.
 */
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { classNames } from "../../ui/styles/classNames";
import styles from "./DocumentMetadataPanel.module.css";
import {
  documentStatusTone,
  formatDocDate,
  formatDocumentSize,
  isVoid,
  relationshipLabel,
  titleWords,
} from "./documentFormat";
import type { DocumentIntel, DocumentMeta, DocumentRelationship } from "./documentRecords";

export type OpenRelated = (kind: string, id: string, relationship: DocumentRelationship) => void;

interface DocumentPanelProps {
  meta: DocumentMeta | undefined;
  onOpenRelated?: OpenRelated;
}

/** What the House knows about a document besides its content. */
export function DocumentMetadataPanel({ meta, onOpenRelated }: DocumentPanelProps) {
  if (!meta) return null;
  const { title, name, doc_type = "", doc_status = "", uploaded_by, source, effective_date, expiry_date, size } = meta;
  const tone = documentStatusTone(doc_status);
  // Empty values drop out at the end, so a missing status, which becomes "", leaves no row. The
  // label serves as the key and picks out the status for its colour, so labels must stay unique
  // and "Status" must match the test below.
  const rows = [
    ["Title", title || name],
    ["File", name],
    ["Type", titleWords(doc_type)],
    ["Status", doc_status.toUpperCase()],
    ["Uploaded by", uploaded_by],
    ["Source", source],
    ["Updated", formatDocDate(meta.updatedAt || meta.updated_at)],
    ["Effective", formatDocDate(effective_date)],
    ["Expiry", formatDocDate(expiry_date)],
    ["Size", formatDocumentSize(size)],
  ].filter(([, value]) => value);
  return (
    <div className={styles.panel}>
      <dl className={styles.rows}>
        {rows.map(([label, value]) => (
          <div key={label}>
            <dt>
              <SpacedLabel>{label}</SpacedLabel>
            </dt>
            <dd
              className={
                label === "Status"
                  ? classNames(tone !== "gold" && styles[tone], isVoid(doc_status) && styles.void)
                  : undefined
              }
            >
              {value}
            </dd>
          </div>
        ))}
      </dl>
      <DocumentIntelligenceCard intel={meta.intel} />
      <section>
        <SpacedLabel>Linked records</SpacedLabel>
        <DocumentRelationshipPanel meta={meta} onOpenRelated={onOpenRelated} />
      </section>
    </div>
  );
}

const MOST_ENTITIES = 8;
const URGENCY_TONES: Readonly<Record<string, string>> = { high: "red", medium: "amber" };

/**
 * The first match wins, anywhere in the word: "property_value" is gold although "value" alone
 * would be dim, "due_date" is dim, and "person" is muted.
 */
function entityTone(type: string): string {
  if (/client|customer|investor|deal|broker|property|ref/i.test(type)) return "gold";
  return /amount|money|value|date|term/i.test(type) ? "dim" : "muted";
}

/** What the House read out of the document. */
export function DocumentIntelligenceCard({ intel }: { intel: DocumentIntel | undefined }) {
  const { summary, urgency, entities = [], risk_flags = [], error } = intel ?? {};
  // An error hides the whole card, even if a summary came with it. Without one, a single filled
  // part is enough to show it.
  if (!intel || error || !(summary || urgency || entities.length || risk_flags.length)) return null;
  // Lower case lets "High" find its tone. The lookup below takes own keys only, so a word such as
  // "constructor" falls back to "dim", as an unlisted level does.
  const level = (urgency ?? "").toLowerCase();
  return (
    <section className={styles.intel}>
      <SpacedLabel>Intelligence</SpacedLabel>
      {summary ? <p>{summary}</p> : null}
      {urgency ? (
        <p className={styles[Object.hasOwn(URGENCY_TONES, level) ? (URGENCY_TONES[level] ?? "dim") : "dim"]}>
          Urgency — {urgency.toUpperCase()}
        </p>
      ) : null}
      <div className={styles.entities}>
        {entities.slice(0, MOST_ENTITIES).map(({ type, name }) => (
          <span key={`${type} ${name}`} title={type}>
            <StatusChip tone={entityTone(type)}>
              {type.toUpperCase()} · {name}
            </StatusChip>
          </span>
        ))}
      </div>
      {risk_flags.map(({ severity, description }) => (
        <p key={description} className={styles.red}>
          {severity || "risk"}: {description}
        </p>
      ))}
    </section>
  );
}

/** The records that a document is linked to. */
export function DocumentRelationshipPanel({ meta, onOpenRelated }: DocumentPanelProps) {
  // Missing metadata counts as no links here, whereas the panel above renders nothing without it.
  const relationships = meta?.relationships ?? [];
  if (relationships.length === 0) return <p className={styles.none}>No linked records</p>;
  return (
    <ul className={styles.links}>
      {relationships.map((relationship) => {
        const { rel, target_kind, target_id } = relationship;
        const line = (
          <>
            <span className={onOpenRelated && styles.gold}>{relationshipLabel(relationship)}</span> · {target_id}
          </>
        );
        // The key joins all three parts because one record may be linked in several ways. Without
        // a handler the line stays plain text, so nothing looks pressable that leads nowhere.
        return (
          <li key={`${rel} ${target_kind} ${target_id}`}>
            {onOpenRelated ? (
              <button type="button" onClick={() => onOpenRelated(target_kind, target_id, relationship)}>
                {line}
              </button>
            ) : (
              line
            )}
          </li>
        );
      })}
    </ul>
  );
}
