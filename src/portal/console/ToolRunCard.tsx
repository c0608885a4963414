/*
 * Shows one tool run as a card: its status picks the heading and the tone, and buttons to approve
 * or decline stand below the summary only while it waits for approval. The card keeps no state of
 * its own. A click hands the run's id and the verdict to `onDecide`, and the card changes when its
 * host passes a changed run.
 */
import type { ComponentProps } from "react";
import { toPlainHouseText } from "../../ui/formats/plainHouseText";
import { Card } from "../../ui/panels/Card";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./ToolRunCard.module.css";
import { type RunVerdict, type ToolRun, waitsForApproval } from "./toolRuns";

const LABELS: Readonly<Record<string, { label: string; tone: ComponentProps<typeof Card>["tone"] }>> = {
  approval_required: { label: "APPROVAL REQUIRED", tone: "gold" },
  succeeded: { label: "COMPLETED", tone: "green" },
  rejected: { label: "DECLINED", tone: "dim" },
};

interface ToolRunCardProps {
  run: ToolRun;
  /** A decision is on its way to the House, on this run or another. */
  busy: boolean;
  onDecide: (runId: string, verdict: RunVerdict) => void;
}

/** What the House has done for the operator, or would do on their word. */
export function ToolRunCard({ run, busy, onDecide }: ToolRunCardProps) {
  const { run_id, status, summary } = run;
  // `Object.hasOwn` keeps a status such as "constructor" from finding what objects inherit. A
  // status without an entry, say "failed", gives a red card headed FAILED.
  const { label, tone } = (Object.hasOwn(LABELS, status) && LABELS[status]) || {
    label: status.toUpperCase(),
    tone: "red" as const,
  };
  const waits = waitsForApproval(run);
  return (
    <Card as="article" title={label} tone={tone} edge={waits ? "gold" : undefined}>
      <p className={styles.summary}>{toPlainHouseText(summary)}</p>
      {waits ? (
        <footer className={styles.actions}>
          <PortalButton small primary disabled={busy} onClick={() => onDecide(run_id, "approve")}>
            APPROVE
          </PortalButton>
          <WordButton quiet disabled={busy} onClick={() => onDecide(run_id, "reject")}>
            DECLINE
          </WordButton>
        </footer>
      ) : null}
    </Card>
  );
}
