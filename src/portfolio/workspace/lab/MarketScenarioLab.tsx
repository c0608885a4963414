import { useState } from "react";
import { useLoaded } from "../../../session/loading/useLoaded";
import { asNumber, asRecord, asText, type ReplyRecord } from "../../../session/requests/replyFields";
import { RangeField } from "../../../ui/fields/RangeField";
import { type PortfolioCurrency, portfolioMoney } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { classNames } from "../../../ui/styles/classNames";
import { KeyFigure, KeyFigures } from "../../book/KeyFigures";
import type { ManagedProperty } from "../../book/managedPropertyRecords";
import { nameOf } from "../../book/propertyFigures";
import { clientRealEstateApi } from "../../book/realEstateApi";
import type { BookActs, BookView } from "../bookView";
import { useFigures } from "../useFigures";
import { districtTape } from "./districtTape";
import { HoldOrSellMatrix } from "./HoldOrSellMatrix";
import styles from "./lab.module.css";

const plus = (value: number) => (value >= 0 ? "+" : "");
const textOf = (value: unknown) => String(value ?? "");

function Tape() {
  const { answer, error, loading, reload } = useLoaded(
    "districts",
    (signal) => clientRealEstateApi.fetchMarketIntelligence(signal),
    { otherwise: "Dubai real estate market intelligence unavailable.", onReturn: true },
  );
  const districts = districtTape(answer ?? {});
  const phase = asText(answer?.market_phase);
  return (
    <Part
      title="DUBAI REAL ESTATE MARKET SCENARIOS & TAPE"
      actions={phase && !error ? <StatusChip tone="gold">{phase}</StatusChip> : null}
    >
      <p className={styles.subject}>Live Macro Tape & Submarket Yield Intelligence</p>
      <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
      {error ? null : districts.length > 0 ? (
        <ul className={styles.tape}>
          {districts.map(({ name, avg_psf, growth_yoy, yield_pct }) => (
            <li key={name}>
              <h4>{name}</h4>
              <p className={styles.figure}>AED {textOf(avg_psf)}/sqft</p>
              <p className={(asNumber(growth_yoy) ?? 0) < 0 ? styles.red : styles.green}>
                {plus(asNumber(growth_yoy) ?? 0)}
                {textOf(growth_yoy)}% YoY
              </p>
              <p>Net Yield: {textOf(yield_pct)}%</p>
            </li>
          ))}
        </ul>
      ) : (
        <p className={styles.subject}>
          {loading ? "Reading the districts…" : "No district intelligence data available currently."}
        </p>
      )}
    </Part>
  );
}

/** What a home would be worth at the end, and bring until then. */
function Projection({ reply, years, currency }: { reply: ReplyRecord; years: number; currency: PortfolioCurrency }) {
  const hold = asRecord(reply.hold_scenario);
  const flatEnd = asNumber(reply.projected_end_valuation) ?? 0;
  const end = asNumber(hold.terminal_property_valuation_aed) ?? flatEnd;
  const growth = end - (asNumber(reply.current_valuation_aed) ?? 0);
  const irr = asNumber(hold.projected_irr_pct);
  const flatIrr = reply.projected_levered_irr;
  const cash = asNumber(hold.accumulated_net_cashflow_aed) ?? asNumber(reply.projected_annual_cashflow) ?? 0;
  const money = (value: number) => portfolioMoney(value, currency);
  return (
    <KeyFigures>
      <KeyFigure
        label={`PROJECTED VALUATION (${years}Y)`}
        leading
        note={
          <span className={growth < 0 ? styles.red : styles.green}>
            {plus(growth)}
            {money(growth)} Growth
          </span>
        }
      >
        {money(end)}
      </KeyFigure>
      <KeyFigure label="PROJECTED LEVERED IRR" note="Compounded Annual">
        {irr === undefined ? (flatIrr ? `${textOf(flatIrr)}%` : "—") : `${irr.toFixed(1)}%`}
      </KeyFigure>
      <KeyFigure label={`CUMULATIVE CASHFLOW (${years}Y)`} note="Post Debt Service">
        {money(cash)}
      </KeyFigure>
      <KeyFigure label="TERMINAL TOTAL WEALTH" note="Equity + Cashflow">
        {money(asNumber(hold.total_projected_wealth_aed) ?? flatEnd)}
      </KeyFigure>
    </KeyFigures>
  );
}

interface MarketScenarioLabProps {
  view: BookView;
  acts: BookActs;
  home?: ManagedProperty;
  onChoose: (id: string) => void;
}

/** What the market does, and what keeping a home would bring against selling it now. */
export function MarketScenarioLab({ view, acts, home, onChoose }: MarketScenarioLabProps) {
  const { assets, unread, currency } = view;
  const [shock, setShock] = useState(0);
  const [growth, setGrowth] = useState(6.5);
  const [years, setYears] = useState(5);
  const request = {
    property_id: home?.id,
    eibor_shock_bps: shock,
    horizon_years: years,
    annual_capital_growth_pct: growth,
  };
  const { figures, isStale, loading, error, reload } = useFigures(
    // Before the book is read there is no telling whose figures they would be.
    { subject: home?.id, choice: assets ? JSON.stringify(request) : null },
    (signal) => clientRealEstateApi.simulateAnalytics(request, signal),
    "Simulation service unavailable.",
  );
  return (
    <>
      <Tape />
      <Part title="PORTFOLIO STRESS LAB • RATE SHOCK & DCF SIMULATION">
        <p className={styles.subject}>EIBOR Benchmark Shock & 10-Year Horizon Stress Testing</p>
        {home ? <p className={styles.home}>{nameOf(home)}</p> : null}
        <div className={styles.controls}>
          <RangeField
            label="EIBOR RATE SHOCK"
            min={-100}
            max={250}
            step={25}
            value={shock}
            text={`${shock > 0 ? "+" : ""}${shock} bps`}
            tone={shock > 0 ? "red" : shock < 0 ? "green" : undefined}
            marks={["-100 bps", "Baseline (0)", "+250 bps"]}
            onChange={setShock}
          />
          <RangeField
            label="ANNUAL CAPITAL GROWTH"
            min={0}
            max={15}
            step={0.5}
            value={growth}
            text={`+${growth}%`}
            tone="green"
            marks={["0% (Flat)", "6.5% (Prime)", "15% (Bull)"]}
            onChange={setGrowth}
          />
          <RangeField
            label="INVESTMENT HORIZON"
            min={1}
            max={10}
            step={1}
            value={years}
            text={`${years} Years`}
            marks={["1 Year", "5 Years", "10 Years"]}
            onChange={setYears}
          />
        </div>
        <div className={styles.outcome}>
          <p role="status" className={styles.running}>
            {loading ? "Running DCF & Rate-Shock Simulation..." : ""}
          </p>
          <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
          {figures ? (
            <div className={classNames(isStale && styles.stale)}>
              <Projection reply={figures} years={years} currency={currency} />
            </div>
          ) : null}
        </div>
      </Part>
      <HoldOrSellMatrix
        assets={assets}
        unread={unread}
        home={home}
        figures={figures}
        isStale={isStale}
        years={years}
        currency={currency}
        onChoose={onChoose}
        onDispose={acts.dispose}
      />
    </>
  );
}
