import { memo, type ReactNode } from "react";
import { asNumber, asRecord, asText, type ReplyRecord } from "../../../session/requests/replyFields";
import { SelectField } from "../../../ui/fields/Field";
import { type PortfolioCurrency, portfolioMoney } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { classNames } from "../../../ui/styles/classNames";
import type { ManagedProperty } from "../../book/managedPropertyRecords";
import { known, nameOf, worthOf } from "../../book/propertyFigures";
import styles from "./lab.module.css";

interface HomeChoiceProps {
  assets: readonly ManagedProperty[];
  chosen: string;
  currency: PortfolioCurrency;
  onChoose: (id: string) => void;
}

/** Not drawn again at every step of a slider: there may be hundreds. */
const HomeChoice = memo(function HomeChoice({ assets, chosen, currency, onChoose }: HomeChoiceProps) {
  return (
    <SelectField
      label="Property"
      labelHidden
      options={assets.map((home) => ({
        value: home.id,
        label: `${nameOf(home)} (${known(worthOf(home), (worth) => portfolioMoney(worth, currency))})`,
      }))}
      value={chosen}
      onChange={({ target }) => onChoose(target.value)}
    />
  );
});

interface StrategyProps {
  title: string;
  rows: readonly (readonly [label: string, value: string])[];
  children?: ReactNode;
}

const Strategy = ({ title, rows, children }: StrategyProps) => (
  <section aria-label={title} className={styles.strategy}>
    <h4>{title}</h4>
    <dl>
      {rows.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
    {children}
  </section>
);

interface MatrixProps {
  assets?: readonly ManagedProperty[];
  /** Stands there until they are read. */
  unread: string;
  home?: ManagedProperty;
  figures?: ReplyRecord;
  isStale: boolean;
  years: number;
  currency: PortfolioCurrency;
  onChoose: (id: string) => void;
  onDispose: (id: string) => void;
}

/** Keeping a home beside having the House sell it today. */
export function HoldOrSellMatrix(props: MatrixProps) {
  const { assets, unread, home, figures, isStale, years, currency, onChoose, onDispose } = props;
  const hold = asRecord(figures?.hold_scenario);
  const sale = asRecord(figures?.disposal_scenario);
  const { recommendation, rationale } = asRecord(figures?.comparison);
  const advice = asText(recommendation).toUpperCase();
  const money = (value: number) => portfolioMoney(value, currency);
  /** What isn't worked out yet is no zero. */
  const gained = (value: unknown) => {
    const amount = asNumber(value) ?? 0;
    return figures ? `${amount >= 0 ? "+" : ""}${money(amount)}` : "—";
  };
  const { mortgage_settlement_aed, agency_fee_with_vat_aed, trustee_noc_fee_aed } = sale;
  const costs = [mortgage_settlement_aed, agency_fee_with_vat_aed, trustee_noc_fee_aed];
  const less = costs.reduce((sum: number, cost) => sum + (asNumber(cost) ?? 0), 0);
  return (
    <Part title="DISPOSAL INTELLIGENCE LAB">
      <div className={styles.matrixHead}>
        <p className={styles.subject}>Hold vs. Confidential House Disposal Matrix</p>
        {home && assets ? (
          <HomeChoice assets={assets} chosen={home.id} currency={currency} onChoose={onChoose} />
        ) : null}
      </div>
      {home ? (
        <div className={classNames(isStale && styles.stale)}>
          {rationale ? (
            <p className={classNames(styles.advice, advice !== "HOLD" && styles.other)}>
              <strong>RECOMMENDATION: {advice}</strong> {asText(rationale)}
            </p>
          ) : null}
          <div className={styles.strategies}>
            <Strategy
              title={`STRATEGY A • ${years}-YEAR ACTIVE HOLD`}
              rows={[
                ["Cumulative Net Cashflow:", gained(hold.accumulated_net_cashflow_aed)],
                [`Terminal Equity (${years}Y):`, gained(hold.terminal_equity_aed)],
                ["Total Projected Wealth:", gained(hold.total_projected_wealth_aed)],
              ]}
            />
            <Strategy
              title="STRATEGY B • CONFIDENTIAL HOUSE DISPOSAL"
              rows={[
                ["Gross Valuation:", known(asNumber(sale.gross_sale_price_aed) || worthOf(home), money)],
                ["Less Debt & Fees:", figures ? `-${money(less)}` : "—"],
                ["Net Liquid Proceeds:", gained(sale.net_disposal_proceeds_aed)],
              ]}
            >
              <PortalButton onClick={() => onDispose(home.id)}>Instruct House Disposal →</PortalButton>
            </Strategy>
          </div>
        </div>
      ) : (
        <p className={styles.subject}>
          {assets ? "Add a managed property to compare Hold vs. Confidential House Disposal returns." : unread}
        </p>
      )}
    </Part>
  );
}
