/*
 * Works out in the browser how far a rent may be raised, from the current rent and a market
 * benchmark. It keeps no state: `renewal` comes in, and each edit or calculation hands a whole new
 * one to `onChange`. `renewalOf` supplies the starting figures from a property, and
 * `computeRentIncreaseCap` does the arithmetic.
 */
import { FigureField } from "../../ui/fields/FigureField";
import { whenReadable } from "../../ui/fields/isReadable";
import { fieldsOf } from "../../ui/fields/useEntry";
import { formatPortfolioAed } from "../../ui/formats/moneyText";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { Fact, Facts } from "../../ui/records/Facts";
import type { ManagedProperty } from "../book/managedPropertyRecords";
import { rentOf } from "../book/propertyFigures";
import styles from "./dossier.module.css";
import { computeRentIncreaseCap, type RentIncreaseCap } from "./rentIncreaseCap";

/** Two rents as they are typed, and what was last worked out from them. */
export interface Renewal {
  current: string;
  benchmark: string;
  /**
   * Absent until a first calculation succeeds. Editing a figure leaves it standing until the next
   * one.
   */
  cap?: RentIncreaseCap;
}

/** What stands there before anything is typed: the rent of the lease, and what the market pays. */
export function renewalOf(property?: ManagedProperty): Renewal {
  // A rent of 0 counts as none and leaves both fields empty, even where a market rent is known.
  // With a rent of 120000 and no market rent the result is "120000" and "".
  const rent = property ? rentOf(property) : 0;
  return { current: rent ? String(rent) : "", benchmark: String((rent && property?.market_rent_aed) || "") };
}

interface RentCapCalculatorProps {
  /** It outlives the tab. */
  renewal: Renewal;
  onChange: (renewal: Renewal) => void;
}

/** By how much the rent may rise at renewal. Nothing of it leaves the page. */
export function RentCapCalculator({ renewal, onChange }: RentCapCalculatorProps) {
  const { current, benchmark, cap } = renewal;
  // Builds on the `renewal` of this render, so call it once per event: a second call would start
  // from the same object and lack the first one's changes.
  const change = (changed: Partial<Renewal>) => onChange({ ...renewal, ...changed });
  const field = fieldsOf({ current, benchmark }, change);
  // A missing or zero figure gives undefined, and the earlier cap is then kept. For 60000 against
  // 100000 the gap is exactly 40 per cent, which is not above 40, so 15 per cent is allowed and
  // the new rent is 69,000.
  const calculate = () => change({ cap: computeRentIncreaseCap(Number(current), Number(benchmark)) ?? cap });
  // The live region is there before any result is, so that screen readers notice when one is put
  // into it.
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
