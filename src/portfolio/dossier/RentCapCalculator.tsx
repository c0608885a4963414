import { useState } from "react";
import { Fact, Facts } from "../../ui/Facts";
import { FigureField } from "../../ui/FigureField";
import { whenReadable } from "../../ui/isReadable";
import { formatPortfolioAed } from "../../ui/moneyText";
import { Part } from "../../ui/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { useEntry } from "../../ui/useEntry";
import styles from "./dossier.module.css";
import { computeRentIncreaseCap, type RentIncreaseCap } from "./rentIncreaseCap";

interface RentCapCalculatorProps {
  /** The rent of the lease, and what the market pays. */
  current?: number;
  benchmark?: number;
}

/** By how much the rent may rise at renewal. Nothing of it leaves the page. */
export function RentCapCalculator({ current, benchmark }: RentCapCalculatorProps) {
  const { entry, field } = useEntry({
    current: String((current && current) || ""),
    benchmark: String((current && benchmark) || ""),
  });
  const [cap, setCap] = useState<RentIncreaseCap>();
  const calculate = () =>
    setCap((before) => computeRentIncreaseCap(Number(entry.current), Number(entry.benchmark)) ?? before);
  return (
    <Part title="RERA DECREE NO. 43 OF 2013 RENEWAL CALCULATOR">
      <p className={styles.note}>
        Official statutory cap on rent increases in the Emirate of Dubai based on official RERA rental index
        comparisons.
      </p>
      <form className={styles.form} noValidate onSubmit={whenReadable(calculate)}>
        <div className={styles.fields}>
          <FigureField label="CURRENT CONTRACT RENT (AED)" {...field("current")} />
          <FigureField label="RERA AVERAGE BENCHMARK (AED)" {...field("benchmark")} />
        </div>
        <PortalButton small type="submit">
          Calculate Cap
        </PortalButton>
      </form>
      <div aria-live="polite">
        {cap ? (
          <>
            <p className={styles.tier}>{cap.decreeTier}</p>
            <Facts>
              <Fact label="ALLOWABLE INCREASE" figure>
                +{cap.allowableIncreasePct}%
              </Fact>
              <Fact label="MAXIMUM PERMITTED NEW RENT" figure>
                <span className={styles.green}>{formatPortfolioAed(cap.maxNewRent)}</span>
              </Fact>
              <Fact label="NET ANNUAL UPSIDE" figure>
                +{formatPortfolioAed(cap.rentDelta)}
              </Fact>
            </Facts>
          </>
        ) : null}
      </div>
    </Part>
  );
}
