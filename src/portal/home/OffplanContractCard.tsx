/*
 * Lays out one off-plan contract as a card and keeps no state of its own: what it shows comes from
 * the contract, and its two buttons hand a ready-made question to onAsk. The answer of valuationOf
 * steers the gain, the estimate and the note beneath them, so these can't disagree on whether the
 * home is valued. A percentage that couldn't be read arrives as "", and words then stand in its
 * place.
 */
import { isGain, type OffplanContract, percentText, valuationOf } from "../../mandates/records/offplanHoldings";
import { deviceAedText } from "../../ui/formats/moneyText";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import shared from "./home.module.css";
import styles from "./OffplanHoldings.module.css";

interface OffplanContractCardProps {
  contract: OffplanContract;
  /**
   * Optional: without it the buttons are still drawn, and pressing them does nothing.
   */
  onAsk?: (words: string) => void;
}

/**
 * Drops empty texts first, so a missing unit number leaves no dangling dot: "Marina" and "" give
 * "Marina", while "Marina" and "1204" give "Marina · 1204".
 */
const joined = (...texts: string[]) => texts.filter(Boolean).join(" · ");

/**
 * Tests the text and not the number, because "0" is a verified figure and must show as 0% with an
 * empty meter; only "" means not verified, and then there is no meter. The bar's width is held
 * between 0 and 100 while the text stays as written: "104" reads 104% beside a full bar.
 */
function ConstructionProgress({ percent }: { percent: string }) {
  return (
    <div>
      <p className={shared.row}>
        Construction Progress{" "}
        <span className={percent ? shared.figure : shared.note}>{percent ? `${percent}%` : "Not verified"}</span>
      </p>
      {percent ? (
        <span className={shared.meter}>
          <i style={{ width: `${Math.min(100, Math.max(0, Number(percent)))}%` }} />
        </span>
      ) : null}
    </div>
  );
}

/** What is known of one home that is being built for the client. */
export function OffplanContractCard({ contract, onAsk }: OffplanContractCardProps) {
  const { project_name, unit_number, capital_gain_pct: gain, last_valuation_date, next_milestone } = contract;
  // The escrow line hangs on the account, not the bank, and sits inside the milestone block: a
  // contract with no next milestone shows neither.
  const { escrow_bank, escrow_account } = contract;
  const valuation = valuationOf(contract);
  // Compares with undefined, so that a valuation of 0 would still count as one. The gain needs its
  // own check besides, since its text can be "" on a valued home; "0" passes that check and reads
  // "+0%" in green.
  const isValued = valuation !== undefined;
  return (
    <article className={styles.contract} aria-label={joined(project_name, unit_number)}>
      <div>
        <div className={shared.row}>
          <h3>{joined(project_name, unit_number)}</h3>
          {isValued && gain ? (
            <span className={classNames(shared.figure, isGain(gain) ? shared.green : shared.red)}>
              {percentText(gain)}
            </span>
          ) : (
            <span className={shared.note}>Valuation unavailable</span>
          )}
        </div>
        <p className={shared.note}>
          <FactLine>{factLine([contract.community, contract.developer_name])}</FactLine>
        </p>
      </div>
      <div>
        <p className={shared.row}>
          Purchase: <span className={shared.figure}>{deviceAedText(contract.purchase_price_aed)}</span>
        </p>
        <p className={shared.row}>
          Quarterly estimate:{" "}
          <span className={isValued ? classNames(shared.figure, shared.gold) : shared.note}>
            {isValued ? deviceAedText(valuation) : "Unavailable"}
          </span>
        </p>
        <p className={shared.note}>
          {isValued
            ? joined("Based on registered comparables", last_valuation_date)
            : "Insufficient registered comparables for a valuation."}
        </p>
      </div>
      <ConstructionProgress percent={contract.construction_progress_pct} />
      <div>
        {next_milestone ? (
          <>
            <p className={shared.row}>
              <span className={shared.caption}>NEXT MILESTONE</span>
              <span>{next_milestone.due_date ? `Due ${next_milestone.due_date}` : "Construction Notice"}</span>
            </p>
            <p>
              {next_milestone.milestone_name} ({deviceAedText(next_milestone.amount_aed)})
            </p>
            {escrow_account ? (
              <p className={shared.note}>
                Contract escrow: {escrow_bank} {escrow_account}
              </p>
            ) : null}
          </>
        ) : null}
      </div>
      <div className={shared.row}>
        <WordButton
          onClick={() =>
            onAsk?.(
              `Show off-plan quarterly valuation trajectory and exit analysis for ${project_name} (${unit_number}).`,
            )
          }
        >
          VALUATION TRAJECTORY
        </WordButton>
        <WordButton
          onClick={() => onAsk?.(`Review DLD escrow status and milestone schedule for ${project_name} ${unit_number}.`)}
        >
          ESCROW AUDIT
        </WordButton>
      </div>
    </article>
  );
}
