/*
 * Shows one operation receipt as a card whose content follows from its status. The receipt's
 * values are turned into labelled texts, and for a proposal they are put into reading order with
 * the largest budget set apart. Confirm and Cancel appear just while approval is required, and
 * they only report the verdict: the parent carries it out and passes back `busy`, `error` and the
 * new receipt.
 */
import type { ReplyRecord } from "../../session/requests/replyFields";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Card, CardSource } from "../../ui/panels/Card";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { CardFields } from "../cards/CardFields";
import { fieldLabel, formatCardFieldValue } from "../cards/cardText";
import { valueText } from "../splitView/panelContext";
import styles from "./ChatCapabilityPanel.module.css";
import type { OperationReceipt } from "./operationReceipts";

const RECEIPT_FIELD_LABELS = new Map([
  ["id", "Record ID"],
  ["ts", "Created"],
  ["cls", "Property type"],
  ["kind", "Request type"],
  ["brief", "Brief"],
  ["detail", "Details"],
  ["subject", "Subject"],
  ["areas", "Areas"],
  ["budget_max", "Maximum budget (AED)"],
  ["status", "Status"],
]);
/** Known anyway, or of no use to the member. */
const LEFT_OUT = ["entity_type", "client_ref", "investor_id"];

/**
 * Compared with field names to pick the amount that a proposal shows as its leading figure, ahead
 * of the other fields.
 */
const MOST = "budget_max";
/** What a proposal is about, before everything else; the member's own sentence comes last. */
const FIRST = ["areas", "cls"];
const LAST = ["brief", "detail"];

type Field = readonly [name: string, label: string, text: string];

/**
 * Lower ranks come first: "areas" is 0, "cls" 1, any other field 2, "brief" and "detail" 3. A
 * proposal given as brief, budget_max, cls, areas is thus read as areas, cls, budget_max, brief.
 * Equal ranks keep their given order, because the sort is stable.
 */
const rankOf = ([name]: Field) => (FIRST.includes(name) ? FIRST.indexOf(name) : LAST.includes(name) ? 3 : 2);

/** "property" is recorded where nobody named a type. */
const isAnyType = (name: string, value: unknown) => name === "cls" && value === "property";

/**
 * Empty values and empty lists are dropped before anything is labelled, so no label stands without
 * a text. A name missing from the map above gets its label from `fieldLabel`.
 */
const fieldsOf = (given: ReplyRecord): Field[] =>
  Object.entries(given)
    .filter(([name, value]) => !["", "[]"].includes(valueText(value)) && !LEFT_OUT.includes(name))
    .filter(([name, value]) => !isAnyType(name, value))
    .map(([name, value]) => [
      name,
      RECEIPT_FIELD_LABELS.get(name) ?? fieldLabel(name),
      formatCardFieldValue(name, value),
    ]);

/**
 * Needs an entry for each status a receipt can have: the panel destructures the pair it finds
 * here, which would throw on a missing one. `as const` keeps the tones as literal types.
 */
const states = {
  succeeded: ["Recorded", "green"],
  approval_required: ["Review before submitting", "gold"],
  rejected: ["Cancelled", "dim"],
  running: ["Processing", "gold"],
  failed: ["Action failed", "red"],
  refused: ["Action failed", "red"],
} as const;

interface ChatCapabilityPanelProps {
  operation?: OperationReceipt;
  /** A decision is on its way. */
  busy: boolean;
  error: string;
  onDecide: (verdict: "confirm" | "reject") => void;
  /**
   * Without it the record is still named, but no button leads to it.
   */
  onOpenRecord?: () => void;
}

/** The receipt of one operation: for review, and later as proof of what became of it. */
export function ChatCapabilityPanel({ operation, busy, error, onDecide, onOpenRecord }: ChatCapabilityPanelProps) {
  // Has to stand before the early return, since React needs the same hooks in every render; hence
  // the `?.` for a missing operation. The element it refers to has `tabIndex={-1}`, so a script
  // can focus it though the Tab key passes it by.
  const place = useFocusKept<HTMLDivElement>(operation?.status);
  if (!operation) {
    return (
      <p role="status" className={styles.none}>
        No action selected.
      </p>
    );
  }
  const { id, status, summary, record } = operation;
  const [state, tone] = states[status];
  const isProposed = status === "approval_required";
  // A record takes precedence over the arguments: once something is recorded, the card shows what
  // was stored and not what was asked for.
  const known = fieldsOf(record ?? operation.arguments ?? {});
  const fields = isProposed ? known.toSorted((one, other) => rankOf(one) - rankOf(other)) : known;
  // The very tuple found here is compared by identity when the remaining fields are listed, so the
  // amount isn't shown twice. When it is undefined, that filter removes nothing.
  const amount = isProposed ? fields.find(([name]) => name === MOST) : undefined;

  return (
    <div ref={place} tabIndex={-1} className={styles.place}>
      <Card title={<span aria-live="polite">{state}</span>} tone={tone} edge={tone} aria-label="Chat action">
        {summary ? <p className={styles.summary}>{summary}</p> : null}
        {amount ? (
          <Facts className={styles.amount}>
            <Fact figure leading label={amount[1]}>
              {amount[2]}
            </Fact>
          </Facts>
        ) : null}
        <CardFields fields={fields.filter((field) => field !== amount)} />
        {/* Once the answer to a decision was lost, nobody here knows. */}
        {isProposed && !busy && !error ? (
          <p className={styles.note}>Review these details. No business record has been created.</p>
        ) : null}
        <ErrorStrip>{error}</ErrorStrip>
        {isProposed ? (
          <div className={styles.actions}>
            <PortalButton primary disabled={busy} onClick={() => onDecide("confirm")}>
              {busy ? "Checking…" : "Confirm"}
            </PortalButton>
            <WordButton quiet disabled={busy} onClick={() => onDecide("reject")}>
              Cancel
            </WordButton>
          </div>
        ) : null}
        {record ? (
          <div className={styles.actions}>
            <p className={styles.note}>
              Recorded as {record.id}. Status: {record.status}.
            </p>
            {onOpenRecord ? <WordButton onClick={onOpenRecord}>Open workflow</WordButton> : null}
          </div>
        ) : null}
        <CardSource>Operation {id}</CardSource>
      </Card>
    </div>
  );
}
