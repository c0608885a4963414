/*
 * Draws one holding as a list item in two layers. The outer one is always in the list, carries the
 * hidden state and decides when the contents are worth drawing; the inner one holds the figures
 * and buttons. Both are memoized, so hiding or showing a card needn't draw its contents again.
 * That holds only while the property and the acts keep their identity: a new acts object on each
 * render would redraw every card.
 */
import { memo, useRef } from "react";
import {
  deviceFigure,
  formatPortfolioPercent,
  type PortfolioCurrency,
  portfolioMoney,
} from "../../../ui/formats/moneyText";
import { useDrawnInTime } from "../../../ui/lists/useDrawnInTime";
import { WordButton } from "../../../ui/primitives/WordButton";
import { Fact, Facts } from "../../../ui/records/Facts";
import type { ManagedProperty } from "../../book/managedPropertyRecords";
import {
  classText,
  debtOf,
  equityOf,
  grossYieldOf,
  known,
  loanToValueOf,
  nameOf,
  progressText,
  worthOf,
} from "../../book/propertyFigures";
import type { BookActs } from "../bookView";
import styles from "./assets.module.css";

interface AssetCardProps {
  property: ManagedProperty;
  currency: PortfolioCurrency;
  acts: Pick<BookActs, "openDossier" | "refreshValuation" | "dispose">;
  /** It isn't among those that are looked for. */
  hidden: boolean;
  /** Drawn at once, not when it comes near. */
  first: boolean;
}

/** One holding at a glance. */
export const AssetCard = memo(function AssetCard({ property, currency, acts, hidden, first }: AssetCardProps) {
  // Sits on the list item, not on the contents, because the item must be there to be watched
  // before the contents are.
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, first);
  return (
    <li ref={frame} className={styles.asset} hidden={hidden}>
      {isDrawn ? <AssetFace property={property} currency={currency} acts={acts} /> : null}
    </li>
  );
});

/**
 * Takes neither of the two props that change with a search, so typing leaves it alone.
 */
const AssetFace = memo(function AssetFace({ property, currency, acts }: Omit<AssetCardProps, "first" | "hidden">) {
  const { id, category, unit_number, area, size_sqft, spv_entity } = property;
  // Decides the third figure: a home still being built shows its progress, any other its gross
  // yield.
  const isOffplan = category === "off_plan";
  // Without debt a loan-to-value ratio would say nothing, so the card reads "Unleveraged" instead.
  const debt = debtOf(property);
  // Also names the article and the refresh button, whose visible text is the same on each card and
  // wouldn't tell a screen reader which holding it refreshes.
  const name = nameOf(property);
  // Binds the currency, so that it can be handed on as a formatter that takes just the value.
  const money = (value: number) => portfolioMoney(value, currency);
  return (
    <article aria-label={name}>
      <header className={styles.kind}>
        <span className={isOffplan ? styles.green : styles.gold}>{classText(property)}</span>
        {spv_entity ? <span>{spv_entity}</span> : null}
      </header>
      <h4>{name}</h4>
      <p className={styles.note}>
        {unit_number ? `Unit ${unit_number} • ` : ""}
        {area || "Dubai"}
        {size_sqft ? ` • ${deviceFigure(size_sqft)} sq ft` : ""}
      </p>
      <Facts className={styles.figures}>
        <Fact label="VALUATION" figure leading>
          {known(worthOf(property), money)}
        </Fact>
        <Fact label="NET EQUITY" figure>
          {known(equityOf(property), money)}
        </Fact>
        <Fact label={isOffplan ? "CONSTRUCTION" : "GROSS YIELD"} figure>
          {isOffplan ? progressText(property) : known(grossYieldOf(property), formatPortfolioPercent)}
        </Fact>
        <Fact label="FINANCING" figure>
          {debt > 0 ? `LTV ${known(loanToValueOf(property), formatPortfolioPercent)}` : "Unleveraged"}
        </Fact>
      </Facts>
      <div className={styles.ways}>
        <WordButton
          quiet
          sign="again"
          title="Refresh DLD Registered Valuation"
          aria-label={`Refresh DLD Registered Valuation of ${name}`}
          onClick={() => acts.refreshValuation(id)}
        >
          DLD
        </WordButton>
        <WordButton quiet title="Instruct Confidential Disposal through Zorv Qent" onClick={() => acts.dispose(id)}>
          Sell / Dispose
        </WordButton>
        <WordButton onClick={() => acts.openDossier(id)}>Open Dossier →</WordButton>
      </div>
    </article>
  );
});
