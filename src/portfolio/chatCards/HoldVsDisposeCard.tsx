/*
 * Draws the conversation card that sets the wealth from keeping a home against the wealth from
 * selling it now. All values are read through valuesOf and figureIn, so a figure that isn't there
 * shows as 0 rather than as a gap. The button passes a tab and a home to onInitiateDisposal, which
 * opens the book panel unless the caller gives something else.
 */
import type { ReactNode } from "react";
import { firstId, firstText } from "../../session/requests/replyFields";
import { formatPortfolioAed } from "../../ui/formats/moneyText";
import { Card } from "../../ui/panels/Card";
import { WordButton } from "../../ui/primitives/WordButton";
import { openBookPanel } from "../bookPanel";
import { COMPARISON } from "../workspace/workspaceTabs";
import { type BookCardProps, figureIn, valuesOf } from "./cardValues";
import styles from "./chatCards.module.css";

interface HoldVsDisposeCardProps extends BookCardProps {
  /** Takes a tab of the book, and the home that it speaks of, if it is one. */
  onInitiateDisposal?: (tab: string, home?: string) => void;
}

const Strategy = ({ label, wealth, children }: { label: string; wealth: number; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd className={styles.wealth}>{formatPortfolioAed(wealth)}</dd>
    <dd className={styles.note}>{children}</dd>
  </div>
);

/** Keeping a home for some years beside selling it today. */
export function HoldVsDisposeCard({ card, onInitiateDisposal = openBookPanel }: HoldVsDisposeCardProps) {
  const values = valuesOf(card);
  // The id decides where the button leads: with one, the comparison tab gets that id; without one,
  // the lab gets the home's name, or nothing if that is empty too.
  const id = firstId(values, "property_id");
  const home = firstText(values, "asset_name", "title");
  // Uses || and not ??, because figureIn answers 0 for an absent horizon. An absent horizon and a
  // sent 0 both become 5, and the subtitle then says "(5Y Horizon)".
  const years = figureIn(values, "horizon_years") || 5;
  // Also stands in for a missing total_disposal_wealth_aed: if only proceeds of 800 are sent, both
  // the wealth and the note below it say AED 800.
  const proceeds = figureIn(values, "net_disposal_proceeds_aed");
  // A missing or empty recommendation becomes "", and then the whole paragraph is left out,
  // rationale included.
  const advice = String(values.recommendation || "").toUpperCase();
  const rationale = firstText(values, "rationale");
  return (
    <Card title="HOLD VS. CONFIDENTIAL DISPOSAL MATRIX" subtitle={`${home || "Managed Portfolio"} (${years}Y Horizon)`}>
      <dl className={styles.strategies}>
        <Strategy
          label={`STRATEGY: HOLD ${years}Y`}
          wealth={figureIn(values, "total_hold_wealth_aed", "projected_3y_return_aed")}
        >
          Projected Equity + Net Rent
        </Strategy>
        <Strategy
          label="STRATEGY: DISPOSE & REDEPLOY"
          wealth={figureIn(values, "total_disposal_wealth_aed", "net_disposal_proceeds_aed")}
        >
          Net Proceeds Today: {formatPortfolioAed(proceeds).replace(" ", "\u00a0")}
        </Strategy>
      </dl>
      {advice ? (
        <p className={styles.text} dir="auto">
          Advisory Signal: <strong>{advice}</strong>
          {rationale ? ` — ${rationale}` : null}
        </p>
      ) : null}
      <div>
        <WordButton
          // Not every House tells its id.
          onClick={() => (id ? onInitiateDisposal(COMPARISON, id) : onInitiateDisposal("lab", home || undefined))}
        >
          Open Investment Lab & Disposals →
        </WordButton>
      </div>
    </Card>
  );
}
